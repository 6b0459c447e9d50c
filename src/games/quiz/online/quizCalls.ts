import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { InvalidResponseError, isRefusal } from '#/core/net/request/apiErrors'
import { type Failure, failureOf } from '#/core/net/request/failure'
import { QUEUE_TIMEOUT_MS } from '#/games/platform/lobby/queue'
import { type GameMatch, parseMatch } from '#/games/platform/match/gameMatch'
import { giveUp } from '#/games/platform/match/giveUp'
import { actionPath } from '#/games/platform/match/matchCalls'
import { wireId } from '#/games/platform/wireId'
import { fieldsOf, numberOf, textOf } from '#/lib/readFields'
import { pause, SECOND } from '#/lib/time'

const MAX_READ_MS = 10 * SECOND
/** After this time, an answer is sent again, because the question may soon be over. */
const LATE_MS = 3.5 * SECOND

interface QuizQueue {
  /** `matched`, `waiting`, or another status of the server. */
  status: string
  /** The match, once an opponent was found. */
  match: GameMatch | null
  /** When the search ends; 0 if the server didn't say. */
  until: number
}

const parseQueue = (reply: unknown): QuizQueue => {
  const { status, data, until } = fieldsOf(reply)
  return { status: textOf(status) ?? '', match: parseMatch(data), until: numberOf(until) ?? 0 }
}

interface QuizPlace extends QuizQueue {
  ok: true
  /** Other users are being invited. */
  calling: boolean
}

/** Why no search begins. `cup_refused`: the user can't play in this cup, for a reason other than not having entered it. */
export type QuizError = Failure | 'bank_empty' | 'cup_not_entered' | 'cup_refused'

function quizErrorOf(error: unknown): QuizError {
  const code = isRefusal(error) ? error.code : undefined
  if (code === 'bank_empty' || code === 'cup_not_entered') return code
  return code?.startsWith('cup_') ? 'cup_refused' : failureOf(error)
}

/** Searches for an opponent. */
export async function enqueueQuiz(cupId?: string | null): Promise<QuizPlace | { ok: false; why: QuizError }> {
  try {
    const options = { method: 'POST', json: { cup_id: cupId ?? null }, fireAndForget: true, timeout: QUEUE_TIMEOUT_MS } as const
    const reply = await apiRequest('/games/quiz/queue', options)
    return { ok: true, ...parseQueue(reply), calling: fieldsOf(reply).calling === true }
  } catch (error) {
    return { ok: false, why: quizErrorOf(error) }
  }
}

/** Null if the server refuses. Throws if there was no answer. */
export const pollQuizQueue = (): Promise<QuizQueue | null> =>
  apiRequest('/games/quiz/queue', { reads: [], timeout: QUEUE_TIMEOUT_MS }).then(parseQueue, (error: unknown) => {
    if (isRefusal(error)) return null
    throw error
  })

/** Neither this request nor the next one is retried, because a late retry could end a newer search. */
export async function leaveQuizQueue(): Promise<void> {
  await apiRequest('/games/quiz/queue', { method: 'DELETE', fireAndForget: true }).catch(() => {})
}

/** Keeps the user's place in the queue when they leave the lobby. Resolves to whether the server has confirmed it. */
export const parkQuizQueue = (): Promise<boolean> =>
  apiRequest('/games/quiz/queue/park', { method: 'POST', fireAndForget: true }).then(
    () => true,
    () => false,
  )

/** An action whose response was lost isn't done twice. */
const sendQuizAction = (matchId: number, action: string, json?: object, once: true | string = true): Promise<unknown> =>
  apiRequest(`/games/quiz/matches/${wireId(matchId)}/${action}`, {
    method: 'POST',
    changes: ['games'],
    json,
    once,
    isValidResponse: hasFields,
  })
const dataOf = (reply: unknown): unknown => fieldsOf(reply).data

/**
 * Reads the current question. Each attempt is a new request, because a repeated response would contain a question whose time is already up.
 */
export async function fetchQuizRound(matchId: number): Promise<unknown> {
  const options = { method: 'POST', fireAndForget: true, timeout: MAX_READ_MS } as const
  const reply = await apiRequest(`/games/quiz/matches/${wireId(matchId)}/next`, options)
  if (!hasFields(reply)) throw new InvalidResponseError('the reply holds no question')
  return dataOf(reply)
}

/**
 * `choice`: its index, or a negative code for no answer. `away`: the user left the page during the question. The first request goes on beside
 * the second, because the connection may only be slow.
 */
export async function sendQuizAnswer(matchId: number, round: number, choice: number, away: boolean): Promise<unknown> {
  const send = () => sendQuizAction(matchId, 'answer', { round, choice, away, advance: true })
  const first = send()
  const isLate = await Promise.race([first.then(() => false), pause(LATE_MS).then(() => true)])
  return dataOf(await (isLate ? Promise.any([first, send()]) : first))
}

/** Returns the effect of the lifeline and the new balances. The same lifeline for the next question is another operation. */
export async function sendQuizLifeline(matchId: number, round: number, id: string): Promise<unknown> {
  return dataOf(await sendQuizAction(matchId, 'lifeline', { id, advance: true }, `lifeline ${matchId} ${round} ${id}`))
}

/** The response says whether `both` players are ready. */
export const sendQuizReady = (matchId: number) => sendQuizAction(matchId, 'ready')
export const quitQuiz = (matchId: number, isLoss = true) =>
  giveUp(actionPath('quiz', matchId, 'quit'), async () => dataOf(await sendQuizAction(matchId, 'quit')), isLoss)
