import { expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { storeTokens } from '#/core/session/tokens'
import { gamesState } from './hub/hubStore'
import { useHubList } from './sampleGames'

const FirstMatch = () =>
  useHubList('active')
    ?.slice(0, 1)
    .map(({ opponent, expiresAt }) => `${opponent.name} ${expiresAt}`) ?? 'unknown'

function ListLengths() {
  const lists = [useHubList('active'), useHubList('rooms'), useHubList('nearby'), useHubList('history')]
  return lists.map((list) => list?.length ?? '?').join(' ')
}

test('after a change of language, the sample games run on with translated names', async () => {
  onTestFinished(() => setLocale('fa'))
  setLocale('en')
  const { container } = await render(<FirstMatch />)
  await expect.element(page.getByText(/^[A-Z][a-z]+ \d+$/)).toBeVisible()
  const [, expiresAt] = container.textContent!.split(' ')
  setLocale('fa')
  await expect.element(page.getByText(new RegExp(`^[آ-ی]+ ${expiresAt}$`))).toBeVisible()
})

test('samples are shown without an account, and never with one', async () => {
  await render(<ListLengths />)
  await expect.element(page.getByText('4 6 5 0')).toBeVisible()
  await storeTokens({ token: 'x' })
  await expect.element(page.getByText('? ? ? ?')).toBeVisible()
  gamesState().set({ rooms: [{ id: '1', game: 'chess', players: [] }] })
  await expect.element(page.getByText('? 1 ? ?')).toBeVisible()
})
