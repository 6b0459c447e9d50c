import { serverNow } from '#/core/clock/serverClock'
import type { TextKey } from '#/core/i18n/translate'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { useSessionStore } from '#/core/session/sessionStore'
import { perUserMemory } from '#/core/storage/persistedStore'
import { fieldsOf, idOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { isBlocked } from '#/people/blocked'
import type { ApiUser, Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { seatsFor } from '../gameCatalogue'
import { type AnyGameId, gameIdOf } from '../games'
import { type GameRoom, keepRowPositions } from '../tables'
import { wireId } from '../wireId'
import { gamesState } from './hubStore'

/** A table in the server's format. */
export interface RoomWire {
  id: number
  game: string
  /** Friends find the table by this code. */
  code: string
  host_id: number
  state: 'open' | 'started' | 'closed'
  private: boolean
  match_id: number | null
  expires_at: number
  players: { user: ApiUser }[]
  /** Only for ludo tables with a running match. */
  live?: { started_at: number; pawns: number; home: { user_id: number; n: number }[] } | null
}

/** Tables that the user has left. */
export const queuedLeaves = queuedWrite<{ id: number | string }>('table.leave', {
  changes: ['games'],
  dedupeKey: ({ id }) => id,
  call: ({ id }) => ({ path: `/games/rooms/${wireId(id)}/leave` }),
  onSuccess: (_, response) => {
    const room = parseRoom(fieldsOf(response).data)
    if (room) absorbRoom(room)
  },
  onRefused: null,
})

/** Whether the user has left a table, and the server doesn't know yet. */
export const isLeaving = (id: number | string): boolean => queuedLeaves.pending().some(({ data }) => String(data.id) === String(id))

const STATES = ['open', 'started', 'closed'] as const

/** Null if the value isn't a table. A user who has left is removed from it, even if the server doesn't know yet. */
export function parseRoom(value: unknown): RoomWire | null {
  const room = fieldsOf(value)
  const [id, game] = [numberOf(room.id), textOf(room.game)]
  if (id === null || !game) return null
  const live = fieldsOf(room.live)
  const parsed: RoomWire = {
    id,
    game: gameIdOf(game),
    code: idOf(room.code) ?? '',
    host_id: numberOf(room.host_id) ?? 0,
    state: STATES.find((state) => state === room.state) ?? 'closed',
    private: room.private === true,
    match_id: numberOf(room.match_id),
    expires_at: numberOf(room.expires_at) ?? 0,
    players: optionalList<RoomWire['players'][number]>(room.players, 'object').filter(({ user }) => numberOf(user?.id) !== null),
    live: room.live
      ? {
          started_at: numberOf(live.started_at) ?? 0,
          pawns: numberOf(live.pawns) ?? 4,
          home: optionalList<{ user_id: number; n: number }>(live.home, 'object'),
        }
      : null,
  }
  return isLeaving(id) ? withoutMe(parsed) : parsed
}
export const parseRooms = (list: unknown[]): RoomWire[] => list.map(parseRoom).filter((room) => room !== null)

const myId = (): number | null => {
  const id = Number(useSessionStore.getState().userId)
  return Number.isFinite(id) && id > 0 ? id : null
}
const hasSeat = ({ players }: Pick<RoomWire, 'players'>, id: number | null) => players.some(({ user }) => user.id === id)

function withoutMe(room: RoomWire): RoomWire {
  if (room.state !== 'open') return room
  const players = room.players.filter(({ user }) => user.id !== myId())
  return { ...room, players, state: players.length ? 'open' : 'closed' }
}

export function toGameRoom({ id, game, players, state, match_id, live }: RoomWire): GameRoom {
  return {
    id: String(id),
    game,
    players: players.map(({ user }) => toPersonCached(user)).filter((person): person is Person => person !== null),
    mine: hasSeat({ players }, myId()),
    playing: state === 'started' && match_id !== null,
    ...(match_id !== null && { matchId: match_id }),
    ...(live && {
      live: {
        startedAt: live.started_at,
        pawns: live.pawns,
        home: Object.fromEntries(live.home.map(({ user_id, n }) => [user_id, n])),
      },
    }),
  }
}

function shownRooms(rooms: readonly RoomWire[]) {
  const waitsAt = (room: RoomWire) => room.state === 'open' && hasSeat(room, myId())
  const publicGames = rooms.flatMap((room) => (!room.private && waitsAt(room) ? room.game : []))
  // A user who waits for strangers may also have a private table, which a friend can join by its code. While nobody has come, the two would
  // look the same, but strangers find only the public one.
  const isSpare = (room: RoomWire) => room.private && room.players.length < 2 && waitsAt(room) && publicGames.includes(room.game)
  return keepRowPositions(gamesState().rooms ?? [], rooms.filter((room) => !isSpare(room)).map(toGameRoom))
}

/** When the phone last heard of each table itself, as `performance.now()`. */
const heardAt = perUserMemory(() => new Map<RoomWire['id'], number>())

/**
 * The store's changes after a list from the server. It may be older than an event about a table, or than the table itself. The list may
 * omit private tables, so they stay until they close. It may also be cut, so the user's own table stays.
 */
export function roomsFrom(received: RoomWire[], requestedAt: number) {
  const isNewer = ({ id }: RoomWire) => heardAt().get(id)! > requestedAt
  const list = received.map((room) => {
    const known = gamesState().roomsWire[room.id]
    return known && isNewer(room) ? known : room
  })
  const listed = new Set(list.map(({ id }) => id))
  const shouldKeepRoom = (room: RoomWire) =>
    room.private ? room.state !== 'closed' : room.state === 'open' && (isNewer(room) || hasSeat(room, myId()))
  const kept = Object.values(gamesState().roomsWire).filter((room) => shouldKeepRoom(room) && !listed.has(room.id))
  const roomsWire: Record<string, RoomWire> = Object.fromEntries([...kept, ...list].map((room) => [String(room.id), room]))
  // The user's own matches aren't offered for watching. They are in their own list.
  const isPlayedByMe = (room: RoomWire) => room.state === 'started' && hasSeat(room, myId())
  return {
    rooms: shownRooms([...kept.filter(isShown), ...list.filter((room) => room.state !== 'closed' && !isPlayedByMe(room))]),
    roomsWire,
  }
}

/** The user can join the table or watch its match. Private tables are shown only to their players. */
function isShown(room: RoomWire): boolean {
  if (room.private && !hasSeat(room, myId())) return false
  if (room.state === 'open') return room.expires_at > serverNow()
  return room.state === 'started' && room.match_id !== null && room.game !== 'quiz' && !hasSeat(room, myId())
}

/** Stores the server's data about one table. */
export function absorbRoom(room: RoomWire): void {
  heardAt().set(room.id, performance.now())
  const { roomsWire: before, set } = gamesState()
  const roomsWire: Record<string, RoomWire> = { ...before, [room.id]: room }
  set({ roomsWire, rooms: shownRooms(Object.values(roomsWire).filter(isShown)) })
}

/** Frees the user's seat at once, before the server has responded. */
export function releaseSeat(roomId: number | string): void {
  const room = gamesState().roomsWire[roomId]
  if (room) absorbRoom(withoutMe(room))
}

/** The server no longer knows the table. */
export function markRoomClosed(roomId: number | string): void {
  const room = gamesState().roomsWire[roomId]
  if (room) absorbRoom({ ...room, state: 'closed' })
}

/** Why the user can't join a table. For a user who has blocked one of its players, the server says that it is full. */
export const fullTableText = ({ players }: RoomWire): TextKey =>
  players.some(({ user }) => isBlocked(user.id)) ? 'game.room.hasBlocked' : 'game.room.full'

const tablesOfMine = (state: RoomWire['state']): RoomWire[] => {
  const ownId = myId()
  return ownId === null ? [] : Object.values(gamesState().roomsWire).filter((room) => room.state === state && hasSeat(room, ownId))
}

/** Tables where the user is waiting for others. */
export const openTablesOfMine = (): RoomWire[] => tablesOfMine('open')

/** Tables of a game that the user can join, the oldest first. */
export const tablesToJoin = (game: AnyGameId): RoomWire[] =>
  Object.values(gamesState().roomsWire)
    .filter((room) => room.game === game && room.state === 'open' && isShown(room) && !hasSeat(room, myId()))
    .filter(({ players }) => players.length < seatsFor(game))
    .sort((a, b) => a.id - b.id)

/** The user's tables whose match has begun. */
export const startedTablesOfMine = () =>
  tablesOfMine('started').filter((room): room is RoomWire & { match_id: number } => room.match_id !== null)
