import { expect, test } from 'vitest'
import { audienceOf, QUESTION_BANK } from './questionBank'

test('every question is usable: it has four different choices in both languages, and most people know the right one', () => {
  const faults = QUESTION_BANK.filter(({ id, text, choices, answer }) => {
    const shares = audienceOf(id)
    const isComplete = (['fa', 'en'] as const).every(
      (locale) => text[locale] && new Set(choices.map((choice) => choice[locale])).size === 4,
    )
    const isKnown = !shares || (shares.reduce((sum, share) => sum + share) === 100 && Math.max(...shares) === shares[answer])
    return !isComplete || !isKnown
  })
  expect(faults).toEqual([])
  expect(new Set(QUESTION_BANK.map(({ text }) => text.en)).size).toBe(QUESTION_BANK.length)
})
