import { QUESTION_MS } from '#/core/rules/quizTiming'
import { DAY } from '#/lib/time'
import { questionById } from './questionCache'

export const QUESTIONS = 6
/** The time that the lifeline adds to a question. */
export const LIFELINE_TIME_MS = 10_000

/** In the order of their buttons. `cap`: how often each can be used in a match. */
export const LIFELINES = [
  { id: 'time', price: 20, cap: 1 },
  { id: 'cut2', price: 30, cap: 2 },
  { id: 'solve', price: 30, cap: 1 },
  { id: 'skip', price: 25, cap: 1 },
  { id: 'poll', price: 40, cap: 1 },
] as const
export type Lifeline = (typeof LIFELINES)[number]
export type LifelineId = Lifeline['id']

export function lifelineById(id: string): Lifeline {
  const found = LIFELINES.find((lifeline) => lifeline.id === id)
  if (!found) throw new Error(`unknown lifeline: ${id}`)
  return found
}

export type Outcome = 'win' | 'lose' | 'draw'

/** The rewards of a match without a server. */
export const QUIZ_COINS: Record<Outcome, number> = { win: 25, draw: 12, lose: 5 }
export const QUIZ_XP: Record<Outcome, number> = { win: 60, draw: 30, lose: 15 }

/** Negative choices are codes for no answer, and never right. */
export function isRightChoice(questionId: string, choice: number): boolean {
  return choice >= 0 && choice === questionById(questionId).answer
}

export interface Tally {
  correct: number
  /** How many of these a lifeline has answered. */
  assisted: number
  ms: number
}

export function tallyRun(
  questionIds: readonly string[],
  answers: readonly ({ choice: number; ms: number; ok?: boolean } | null | undefined)[],
  assisted: readonly boolean[] = [],
): Tally {
  const tally = { correct: 0, assisted: 0, ms: 0 }
  for (const [k, id] of questionIds.entries()) {
    const answer = answers[k]
    tally.ms += answer?.ms ?? QUESTION_MS
    if (!answer || !(answer.ok ?? isRightChoice(id, answer.choice))) continue
    tally.correct++
    if (assisted[k]) tally.assisted++
  }
  return tally
}

/** An answer with help counts half. */
export const quizScore = ({ correct, assisted }: Pick<Tally, 'correct' | 'assisted'>): number => correct - 0.5 * assisted

export function quizOutcome(mine: Tally, theirs: Tally): Outcome {
  const lead = quizScore(mine) - quizScore(theirs)
  return lead === 0 ? 'draw' : lead > 0 ? 'win' : 'lose'
}

const WEEK_MS = 7 * DAY

interface Week {
  weekWins: number
  weekStart: number
}

/** The wins in the current period of seven days. */
export const weekWinsOf = ({ weekWins, weekStart }: Week, now: number): number => (now - weekStart > WEEK_MS ? 0 : weekWins)

/** Counts a finished match. The first match after a period has ended starts a new one. */
export const rollWeek = (week: Week, won: boolean, now: number): Week => ({
  weekStart: now - week.weekStart > WEEK_MS ? now : week.weekStart,
  weekWins: weekWinsOf(week, now) + Number(won),
})
