import { retryUntilSuccess } from '#/core/net/connection/retry'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { ApiError, InvalidResponseError, isRefusal } from '#/core/net/request/apiErrors'
import { type Failure, failureOf, isTemporary } from '#/core/net/request/failure'
import { socketRequest } from '#/core/realtime/requests'
import { perUserMemory } from '#/core/storage/persistedStore'
import { newId } from '#/lib/newId'
import { fieldsOf } from '#/lib/readFields'
import { SECOND } from '#/lib/time'
import { refreshGamesHub } from '../hub/refreshHub'
import { absorbRoom, isLeaving, markRoomClosed, parseRoom, queuedLeaves, type RoomWire, releaseSeat } from '../hub/rooms'
import { type GameMatch, parseMatch } from '../match/gameMatch'
import { userChannel } from '../match/transport'
import { withTimeout } from '../match/withTimeout'
import { wireId } from '../wireId'

/** Stores the table from a response. Throws if there is none. */
function storeRoom(response: unknown): RoomWire {
  const room = parseRoom(fieldsOf(response).data)
  if (!room) throw new InvalidResponseError('the reply holds no table')
  absorbRoom(room)
  return room
}

/** Without a table, `room` is undefined, for callers that don't need the reason. */
type NoRoom = { ok: false; why: Failure; room?: undefined }
export type RoomOutcome = { ok: true; room: RoomWire } | NoRoom

async function requestRoom(request: () => Promise<unknown>): Promise<{ ok: true; room: RoomWire; response: unknown } | NoRoom> {
  try {
    const response = await request()
    return { ok: true, room: storeRoom(response), response }
  } catch (error) {
    return { ok: false, why: failureOf(error) }
  }
}

/**
 * A request for a new table that got no response. Repeating it returns the same table, unless the user has left that since. `wish`: the
 * data of the request.
 */
const mine = perUserMemory(() => ({ unheard: null as { idempotencyKey: string; wish: string } | null }))

export async function createRoom(game: string, cupId?: string | null, isPrivate = false): Promise<RoomOutcome> {
  const json = { game, cup_id: cupId ?? null, ...(isPrivate && { private: true }) }
  const memory = mine()
  const wish = JSON.stringify(json)
  const idempotencyKey = memory.unheard?.wish === wish ? memory.unheard.idempotencyKey : newId()
  // The user may give up this table while it is being created, and the next one is a new operation.
  memory.unheard = null
  const call = { method: 'POST', changes: ['games'], json, once: true, idempotencyKey, isValidResponse: hasFields } as const
  const made = await requestRoom(() => apiRequest('/games/rooms', call))
  if (!made.ok && isTemporary(made.why)) memory.unheard = { idempotencyKey, wish }
  return made
}

const readRoom = (id: number | string): Promise<unknown> => apiRequest(`/games/rooms/${wireId(id)}`, { reads: ['games'] })

export async function fetchRoom(id: number | string): Promise<RoomOutcome> {
  const found = await requestRoom(() => readRoom(id))
  if (!found.ok && found.why === 'refused') markRoomClosed(id)
  return found
}

type RoomAccess = 'sit' | 'watch' | 'seated' | 'gone'
const ACCESS: RoomAccess[] = ['sit', 'watch', 'seated']

/** Finds a table by its code, which may come from a link, and what the user can do there. */
export async function findRoomByCode(code: string): Promise<{ ok: true; room: RoomWire; can: RoomAccess } | NoRoom> {
  const found = await requestRoom(() => apiRequest(`/games/rooms/code/${encodeURIComponent(code.trim())}`, { reads: ['games'] }))
  return found.ok ? { ok: true, room: found.room, can: ACCESS.find((can) => can === fieldsOf(found.response).can) ?? 'gone' } : found
}

export type JoinOutcome = { ok: true; room: RoomWire; match: GameMatch | null } | { ok: false; why: 'full' | 'closed' | Failure }

const MAX_LEAVING_MS = 5 * SECOND

/** Joins a table. The match begins when the last seat is taken. */
export async function joinRoom(id: number | string): Promise<JoinOutcome> {
  try {
    // If the user is just leaving this table, that has to finish first.
    await withTimeout(queuedLeaves.cancel({ id }), MAX_LEAVING_MS).catch(() => {})
    const response = await apiRequest(`/games/rooms/${wireId(id)}/join`, {
      method: 'POST',
      changes: ['games'],
      isValidResponse: hasFields,
    })
    return { ok: true, room: storeRoom(response), match: parseMatch(fieldsOf(response).match) }
  } catch (error) {
    if (error instanceof ApiError && error.code === 'room_full') return { ok: false, why: 'full' }
    if (error instanceof ApiError && error.status === 410) return { ok: false, why: 'closed' }
    void refreshGamesHub.runAgain()
    return { ok: false, why: failureOf(error) }
  }
}

/** The user's seat is free at once, and the server is told as soon as possible. */
export async function leaveRoom(id: number | string): Promise<void> {
  const queued = queuedLeaves.enqueue({ id })
  releaseSeat(id)
  mine().unheard = null
  if ((await queued).refusal) void refreshGamesHub.runAgain()
}

/** Leaves a table, unless its match has begun. Resolves to whether the user has lost a seat. */
export async function leaveIfOpen(id: number): Promise<boolean> {
  let isLeft = false
  await retryUntilSuccess(async () => {
    const room = await readRoom(id).then(storeRoom, (error: unknown) => {
      // The table no longer exists.
      if (isRefusal(error)) return null
      throw error
    })
    if (room?.state !== 'open' || isLeaving(id)) return
    isLeft = true
    void leaveRoom(id)
  })
  return isLeft
}

/** Only over the socket, because a reaction that arrives late is useless. */
export const sendRoomReaction = (id: number, emoji: string): Promise<unknown> =>
  socketRequest(userChannel(), { room_id: id, action: 'room_react', emoji })
