import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { useWordsCheck } from '#/core/rules/useWordsCheck'
import { BlockedWordsNote } from './BlockedWordsNote'

function Name({ text }: { text: string }) {
  return <BlockedWordsNote check={useWordsCheck(text, 'name')} message="words.blocked.name" />
}

test('marks the forbidden words and shows nothing for other texts', async () => {
  setLocale('en')
  const text = 'Sara 09123456789 or @sarafar'
  const { rerender, container } = await render(<Name text={text} />)
  await expect.element(page.getByRole('status')).toHaveTextContent('Everyone sees this name')
  expect([...container.querySelectorAll('mark')].map((mark) => mark.textContent)).toEqual(['09123456789', '@sarafar'])
  await expect.element(page.getByRole('status')).toHaveTextContent(text)

  await rerender(<Name text="Sara" />)
  await expect.element(page.getByRole('status')).not.toBeInTheDocument()
})
