import { noteDeadline, serverMsUntil, serverNow } from '#/core/clock/serverClock'
import { isRefusal } from '#/core/net/request/apiErrors'
import { QUESTION_MS } from '#/core/rules/quizTiming'
import { clamp } from '#/lib/clamp'
import { orElse } from '#/lib/rethrowBug'
import { fetchQuizRound } from '../online/quizCalls'
import { applyRound, parseRound, type QuizMatch, withUnknownResult } from '../rules/quizMatch'
import { LIFELINE_TIME_MS, QUESTIONS } from '../rules/quizRules'
import { finish } from './results'
import { findPlayingMatch, useQuizData } from './state'

const { getState: get, setState: set } = useQuizData

const ASK_AGAIN_MS = 1500
/** Stands for a response that didn't arrive. */
export const LOST = Symbol('no reply')

export function beginPlay(): void {
  const { match } = get()
  if (!match) return
  const { id } = match
  if (id === null) {
    set({ phase: 'playing', match: { ...match, endsAt: serverNow() + QUESTION_MS } })
    return
  }
  set({ phase: 'playing', begun: id })
  void fetchRound(id)
}

/**
 * Reads the user's current question, with retries, because the match continues even while the server can't be reached. If there are no more
 * questions, only the result is missing. `unheard`: it isn't known whether the last answer counts.
 */
export async function fetchRound(id: number, unheard = false): Promise<void> {
  const reply = await fetchQuizRound(id).catch((error: unknown) => (isRefusal(error) ? null : orElse(LOST)(error)))
  const now = findPlayingMatch(id)
  if (!now) return
  if (reply === LOST && !now.result) {
    setTimeout(() => findPlayingMatch(id) && void fetchRound(id, unheard), ASK_AGAIN_MS)
    return
  }
  // If the same question is still open, `applyRound` removes the answer.
  const match = unheard ? withUnknownResult(now) : now
  const round = parseRound(reply)
  if (round) noteDeadline(round.endsAt, QUESTION_MS)
  set({ match: round ? applyRound({ ...match, usedThisRound: {} }, round) : match })
  if (!round) finish()
}

export function markAway(): void {
  const { match, phase } = get()
  if (!match || phase !== 'playing' || match.revealing || match.away[match.round]) return
  set({ match: { ...match, away: match.away.map((away, k) => away || k === match.round) } })
}

export function nextRound(): void {
  const { match } = get()
  if (!match || match.round + 1 >= QUESTIONS) return
  const { id, next, round } = match
  const clear = { ...match, usedThisRound: {} }
  if (next?.round === round + 1) set({ match: applyRound(clear, next) })
  else if (id !== null) void fetchRound(id)
  else set({ match: { ...clear, round: round + 1, endsAt: serverNow() + QUESTION_MS, revealing: false, hidden: [], poll: null } })
}

function timeUsed({ endsAt, usedThisRound }: QuizMatch): number {
  const given = QUESTION_MS + (usedThisRound.time ?? 0) * LIFELINE_TIME_MS
  return clamp(Math.round(given - serverMsUntil(endsAt)), 0, QUESTION_MS)
}

export const withOwnAnswer = (match: QuizMatch, choice: number): QuizMatch => ({
  ...match,
  mine: match.mine.with(match.round, { choice, ms: timeUsed(match) }),
})
