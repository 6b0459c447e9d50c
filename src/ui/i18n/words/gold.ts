/*
 * Holds the single word for Gold, in both languages.
 */
import type { Words } from '../words'

export const gold = {
  'gold.word': { fa: 'طلایی', en: 'Gold' },
} satisfies Words<'gold'>
