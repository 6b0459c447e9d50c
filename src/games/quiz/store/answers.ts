/*
 * Records the user's choice in the shared store and settles it, at once in a match without a
 * server, otherwise through a request whose reply brings the right answer.
 */
import { sendQuizAnswer } from '../online/quizCalls'
import { applyAnswerReply, type QuizMatch } from '../rules/quizMatch'
import { isLifelinePending } from './lifelines'
import { fetchRound, withOwnAnswer } from './rounds'
import { findPlayingMatch, useQuizData } from './state'

const { getState: get, setState: set } = useQuizData

export function answer(choice: number): void {
  const { match } = get()
  if (!match || match.revealing || isLifelinePending(match, choice)) return
  const { id, round, questionIds, mine } = match
  if (id === null) set({ match: { ...withOwnAnswer(match, choice), revealing: true } })
  else if (questionIds[round] && !mine[round]) {
    // Stored before sending, so a second tap finds the round answered and is ignored.
    set({ match: withOwnAnswer(match, choice) })
    void sendAnswer(id, match, choice)
  }
}

async function sendAnswer(id: number, { round, away }: QuizMatch, choice: number): Promise<void> {
  const sentAt = performance.now()
  const reply = await sendQuizAnswer(id, round, choice, away[round]!).catch(() => null)
  const match = findPlayingMatch(id)
  // The match may have ended or moved on during the request; a late reply must not overwrite that
  // state.
  if (match?.round !== round) return
  const after = applyAnswerReply(match, reply, performance.now() - sentAt)
  if (after) set({ match: after })
  else await fetchRound(id, true)
}
