import { isAnswered, NO_ANSWER, type PipMark, type QuizMatch, type TheirAnswer } from '../rules/quizMatch'
import { isRightChoice } from '../rules/quizRules'

export const hitsIn = (pips: readonly PipMark[]): number => pips.filter((pip) => pip === 'hit').length

/** The results of the user's answers that have been revealed so far. */
export const myPips = ({ questionIds, mine, round, revealing }: QuizMatch): PipMark[] =>
  mine.map((answer, k) => {
    if (k > round || (k === round && !revealing)) return 'open'
    return answer ? markOf(questionIds[k]!, answer) : 'miss'
  })

/** The result of an answer; `done` while the result is unknown. */
export function markOf(questionId: string, answer: TheirAnswer): PipMark {
  const { choice, ok = choice < NO_ANSWER ? undefined : isRightChoice(questionId, choice) } = answer
  if (!isAnswered(answer)) return 'open'
  if (choice === NO_ANSWER) return 'miss'
  return ok === undefined ? 'done' : ok ? 'hit' : 'wrong'
}

/** The opponent's results before the current question. `peek`: also the current one. */
export const theirPips = ({ questionIds, opponentRun, round, revealing }: QuizMatch, peek: boolean): PipMark[] =>
  opponentRun.map((answer, k) => (k < round || (k === round && (peek || revealing)) ? markOf(questionIds[k]!, answer) : 'open'))
