import type { Bilingual } from '#/core/i18n/locale'

export interface QuizQuestion {
  id: string
  category: Bilingual
  text: Bilingual
  choices: [Bilingual, Bilingual, Bilingual, Bilingual]
  /** The index of the right choice; −1 until the server has revealed it. */
  answer: number
  /** The author. Without an id, there is no profile to open. */
  author?: { id: number | null; name: string } | null
}

type Pair = readonly [fa: string, en: string]
const toBilingual = ([fa, en]: Pair): Bilingual => ({ fa, en })

export const makeQuizQuestion = (
  id: string,
  category: Pair,
  text: Pair,
  [a, b, c, d]: readonly [Pair, Pair, Pair, Pair],
  answer: number,
): QuizQuestion => ({
  id,
  category: toBilingual(category),
  text: toBilingual(text),
  choices: [toBilingual(a), toBilingual(b), toBilingual(c), toBilingual(d)],
  answer,
})

interface AnswerStats {
  /** How many people have answered. */
  count: number
  /** How many people chose each answer, in percent. */
  shares: readonly [number, number, number, number]
}

/** How people have answered the built-in questions, for the poll lifeline. The questions that are missing here have too few answers. */
export const ANSWER_STATS: Readonly<Record<string, AnswerStats>> = {
  q1: { count: 4120, shares: [71, 12, 9, 8] },
  q2: { count: 3880, shares: [6, 84, 7, 3] },
  q3: { count: 2940, shares: [11, 9, 74, 6] },
  q5: { count: 1760, shares: [18, 63, 12, 7] },
  q7: { count: 2310, shares: [21, 14, 55, 10] },
  q8: { count: 1490, shares: [58, 19, 15, 8] },
  q11: { count: 980, shares: [34, 22, 36, 8] },
  q12: { count: 1205, shares: [9, 27, 55, 9] },
  q14: { count: 2670, shares: [24, 61, 8, 7] },
  q15: { count: 1340, shares: [66, 17, 11, 6] },
  q17: { count: 3050, shares: [7, 13, 72, 8] },
  q18: { count: 1615, shares: [12, 57, 22, 9] },
}
