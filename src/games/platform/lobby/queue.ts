import { apiRequest } from '#/core/net/apiClient'
import { fieldsOf } from '#/lib/readFields'
import { gameOf } from '../games'
import { type GameMatch, readMatch } from '../match/gameMatch'

const queueOf = (game: string) => `/games/${gameOf(game)?.calls ?? game}/queue`

/** Looks for an opponent, and keeps the person's place with every call. `wish`: the match that is wanted. Null: nobody has come yet. */
export async function askQueue(game: string, wish?: object): Promise<GameMatch | null> {
  const { status, data } = fieldsOf(await apiRequest(queueOf(game), { method: 'POST', json: wish, mayBeLost: true }))
  return status === 'matched' ? readMatch({ game, ...fieldsOf(data) }) : null
}

/** The place of who asks no more is free soon in any case. Asked for again, this could end their next search. */
export async function leaveQueue(game: string): Promise<void> {
  await apiRequest(queueOf(game), { method: 'DELETE', mayBeLost: true }).catch(() => {})
}
