import { apiRequest, type Deed, isRefusal, isTold, newDeed } from '#/core/net/apiClient'
import { fromServer } from '#/core/net/withoutAccount'
import { type GameMatch, readMatch } from '#/games/platform/match/gameMatch'
import { giveUp } from '#/games/platform/match/giveUp'
import { callOf } from '#/games/platform/match/matchCalls'
import { wireId } from '#/games/platform/wireId'
import { fieldsOf, numberOf, textOf } from '#/lib/readFields'

interface QuizQueue {
  /** `matched`, `waiting`, or another word of the server's. */
  status: string
  /** The quiz, once an opponent was found. */
  match: GameMatch | null
  /** Until when the search runs; 0 when that isn't told. */
  until: number
}

const queueIn = (reply: unknown): QuizQueue => {
  const { status, data, until } = fieldsOf(reply)
  return { status: textOf(status) ?? '', match: readMatch(data), until: numberOf(until) ?? 0 }
}

interface QuizPlace extends QuizQueue {
  /** Others are being asked to come. */
  calling: boolean
  /** The server's word for why the person may not look. */
  refused?: string
}

/** Looks for an opponent. Null: there is no way to the server. */
export function enqueueQuiz(cupId?: string | null): Promise<QuizPlace | null> {
  const ask = async () => {
    const reply = await apiRequest('/games/quiz/queue', { method: 'POST', json: { cup_id: cupId ?? null }, mayBeLost: true })
    return { ...queueIn(reply), calling: fieldsOf(reply).calling === true }
  }
  return fromServer<QuizPlace | null>(null, ask, (error) =>
    isRefusal(error) ? { ...queueIn(null), calling: false, refused: error.code ?? 'other' } : null,
  )
}

export const pollQuizQueue = (): Promise<QuizQueue | null> => apiRequest('/games/quiz/queue').then(queueIn, () => null)

/** Told but once, and so is the next: asked for again, either could end a search that has begun since. */
export async function leaveQuizQueue(): Promise<void> {
  await apiRequest('/games/quiz/queue', { method: 'DELETE', mayBeLost: true }).catch(() => {})
}

/** Keeps the place in the queue for somebody who leaves the lobby. */
export async function parkQuizQueue(): Promise<void> {
  await apiRequest('/games/quiz/queue/park', { method: 'POST', mayBeLost: true }).catch(() => {})
}

/** A call that was answered but not heard is not done twice. */
const play = (matchId: number, action: string, json?: object, once: 'ever' | Deed = 'ever'): Promise<unknown> =>
  apiRequest(`/games/quiz/matches/${wireId(matchId)}/${action}`, { method: 'POST', json, once, isAnswer: isTold })
const dataOf = (reply: unknown): unknown => fieldsOf(reply).data

export const fetchQuizRound = async (matchId: number) => dataOf(await play(matchId, 'next'))

/** `choice`: its index, or a negative code for no answer. `away`: the page was left meanwhile. */
export const sendQuizAnswer = async (matchId: number, round: number, choice: number, away: boolean) =>
  dataOf(await play(matchId, 'answer', { round, choice, away, advance: true }))

let asked = { question: '', deed: newDeed() }

/** What it does, and the balances after it. The same help at the next question is another deed. */
export async function sendQuizLifeline(matchId: number, round: number, id: string): Promise<unknown> {
  const question = `${matchId} ${round}`
  if (asked.question !== question) asked = { question, deed: newDeed() }
  return dataOf(await play(matchId, 'lifeline', { id, advance: true }, asked.deed))
}

/** The reply tells whether `both` are ready. */
export const sendQuizReady = (matchId: number) => play(matchId, 'ready')
export const quitQuiz = (matchId: number) => giveUp(callOf('quiz', matchId, 'quit'), async () => dataOf(await play(matchId, 'quit')))
