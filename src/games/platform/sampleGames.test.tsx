import { expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { useSampleGames } from './sampleGames'

const FirstMatch = () =>
  useSampleGames()
    .matches.slice(0, 1)
    .map(({ opponent, expiresAt }) => `${opponent.name} ${expiresAt}`)

test('after a change of language, the sample games run on with translated names', async () => {
  onTestFinished(() => setLocale('fa'))
  setLocale('en')
  const { container } = await render(<FirstMatch />)
  await expect.element(page.getByText(/^[A-Z][a-z]+ \d+$/)).toBeVisible()
  const [, expiresAt] = container.textContent!.split(' ')
  setLocale('fa')
  await expect.element(page.getByText(new RegExp(`^[آ-ی]+ ${expiresAt}$`))).toBeVisible()
})
