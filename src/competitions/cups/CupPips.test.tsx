/*
 * Checks the text of a pip with and without the optional details of a quiz match.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { CupPips } from './CupPips'
import type { Cup, CupEntry } from './cup'

test('a match without details is described by its points alone', async () => {
  setLocale('en')
  const match = { id: '1', at: 1, won: true, points: 80, flags: [] }
  // Both matches have 80 points and differ only in their id and in `correct`, so any difference in
  // the text comes from that detail.
  const entry: CupEntry = { cupId: '1', joinedAt: 1, state: 'active', matches: [match, { ...match, id: '2', correct: 4 }] }
  await render(<CupPips cup={{ game: 'quiz', counted: 0 } as Cup} entry={entry} />)
  const [plain, detailed] = page.getByRole('listitem').elements()
  expect(plain).not.toHaveTextContent('right')
  expect(detailed).toHaveTextContent('4 of 6 right')
})
