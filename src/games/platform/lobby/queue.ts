import { apiRequest } from '#/core/net/request/apiClient'
import { fieldsOf } from '#/lib/readFields'
import { SECOND } from '#/lib/time'
import { gameOf } from '../games'
import { type GameMatch, parseMatch } from '../match/gameMatch'

const queueOf = (game: string) => `/games/${gameOf(game)?.calls ?? game}/queue`

/** The search stands still until a lost request ends. On a slow connection, a response may take eight seconds. */
export const QUEUE_TIMEOUT_MS = 10 * SECOND

/** Searches for an opponent. Each call also keeps the user's place in the queue. `wish`: the wanted match. Null: no opponent yet. */
export async function joinQueue(game: string, wish?: object): Promise<GameMatch | null> {
  const options = { method: 'POST', json: wish, fireAndForget: true, timeout: QUEUE_TIMEOUT_MS } as const
  const { status, data } = fieldsOf(await apiRequest(queueOf(game), options))
  return status === 'matched' ? parseMatch({ game, ...fieldsOf(data) }) : null
}

/** Not retried: without further requests the place is soon freed anyway, and a late retry could end the user's next search. */
export async function leaveQueue(game: string): Promise<void> {
  await apiRequest(queueOf(game), { method: 'DELETE', fireAndForget: true }).catch(() => {})
}
