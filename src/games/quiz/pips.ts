import { isAnswered, NO_ANSWER, type PipMark, type QuizMatch, type TheirAnswer } from './quizMatch'
import { isRightChoice } from './quizRules'

export const hitsIn = (pips: readonly PipMark[]): number => pips.filter((pip) => pip === 'hit').length

/** How the person's answers have gone, as far as they have been revealed. */
export const myPips = ({ questionIds, mine, round, revealing }: QuizMatch): PipMark[] =>
  mine.map((answer, k) => {
    if (k > round || (k === round && !revealing)) return 'open'
    if (!answer || answer.choice < 0) return 'miss'
    return (answer.ok ?? isRightChoice(questionIds[k]!, answer.choice)) ? 'hit' : 'wrong'
  })

/** How an answer of theirs went; `done` as long as nobody has told. */
export function markOf(questionId: string, answer: TheirAnswer): PipMark {
  const { choice, ok = choice < NO_ANSWER ? undefined : isRightChoice(questionId, choice) } = answer
  if (!isAnswered(answer)) return 'open'
  if (choice === NO_ANSWER) return 'miss'
  return ok === undefined ? 'done' : ok ? 'hit' : 'wrong'
}

/** The other's, up to the question that is open. `peek`: that one too. */
export const theirPips = ({ questionIds, opponentRun, round, revealing }: QuizMatch, peek: boolean): PipMark[] =>
  opponentRun.map((answer, k) => (k < round || (k === round && (peek || revealing)) ? markOf(questionIds[k]!, answer) : 'open'))
