import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { InvalidResponseError } from '#/core/net/request/apiErrors'
import { absorbRoom, parseRoom, type RoomWire } from '#/games/platform/hub/rooms'
import { leaveQueue } from '#/games/platform/lobby/queue'
import { type GameMatch, parseMatch } from '#/games/platform/match/gameMatch'
import { setMatchAway } from '#/games/platform/match/matchCalls'
import { sendMatchAction } from '#/games/platform/match/transport'
import { wireId } from '#/games/platform/wireId'
import { fieldsOf, textOf } from '#/lib/readFields'
import { findPost } from '#/posts/loadPost'
import type { ApiPost, Post } from '#/posts/post'

export {
  stashMatch as holdPendingMatch,
  stashMatch as setFootballPreload,
  takeStashedMatch as takePendingMatch,
} from '#/games/platform/match/stashedMatch'

export const setChessAway = (id: number, away = true): Promise<void> => setMatchAway('chess', id, away)
export const setLudoAway = (id: number, away = true, out?: boolean): Promise<void> => setMatchAway('monch', id, away, out)
export const setNardAway = (id: number, away: boolean): Promise<void> => setMatchAway('nard', id, away)

export const leaveChessQueue = (): Promise<void> => leaveQueue('chess')
export const leaveFootballQueue = (): Promise<void> => leaveQueue('football')
export const leaveNardQueue = (): Promise<void> => leaveQueue('nard')
export const leaveYahtzeeQueue = (): Promise<void> => leaveQueue('yahtzee')

/** Searches for an opponent. The response contains the match when the status is `matched`. */
export async function joinYahtzeeQueue(): Promise<{ status: string; match: GameMatch | null }> {
  const { status, data } = fieldsOf(await apiRequest('/games/yahtzee/queue', { method: 'POST', fireAndForget: true }))
  return { status: textOf(status) ?? '', match: parseMatch(data) }
}

/** Sends a reaction without the socket. Never fails. */
export async function postMatchReaction(id: number, emoji: string): Promise<void> {
  await apiRequest(`/games/matches/${wireId(id)}/react`, { method: 'POST', json: { emoji }, fireAndForget: true }).catch(() => {})
}

/** Reads a table again. */
export async function syncRoom(id: number): Promise<RoomWire> {
  const reply = await sendMatchAction({ room_id: id, action: 'room_sync' }, () => apiRequest(`/games/rooms/${wireId(id)}`))
  const room = parseRoom(fieldsOf(reply).data)
  if (!room) throw new InvalidResponseError('the reply holds no table')
  absorbRoom(room)
  return room
}

/** The post as the server sends it; null if the request fails for any reason. */
export async function fetchPost(id: number): Promise<ApiPost | null> {
  const { data } = fieldsOf(await apiRequest(`/posts/${id}`).catch(() => null))
  return hasFields(data) ? (data as unknown as ApiPost) : null
}

/** Like `findPost`, but also null without a response. */
export const loadPost = (id: number): Promise<Post | null> => findPost(id).catch(() => null)

/** Whether a request was aborted for a newer one, so that no error should show. */
export const isAbortError = (error: unknown): boolean => error instanceof Error && error.name === 'AbortError'
