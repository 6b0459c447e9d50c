import { Failure, type Here } from '../route'
import { areApart } from '../town/bonds'
import { userCard } from '../town/card'
import { scheduleEvent } from '../town/life'
import type { User, World } from '../world'
import { forgetMatch, type Match, matchById, openMatch } from './matches'
import { rulesOf } from './rules'

export interface Room {
  id: number
  game: string
  code: string
  cup: string | null
  private: boolean
  /** The host comes first. */
  players: number[]
  state: 'open' | 'started' | 'closed'
  match: number | null
  expiresAt: number
}

const OPEN_MS = 20 * 60_000

const allRooms = (world: World) => world.dataOf('rooms', () => new Map<number, Room>())
export const placesAt = ({ game, players }: Room) => rulesOf(game).seats(game).length - players.length
/** For a user whom a player has blocked, or who has blocked one, the table is full. */
export const hasPlaceFor = (world: World, room: Room, user: User): boolean =>
  room.state === 'open' && placesAt(room) > 0 && !room.players.some((id) => areApart(world, { id }, user))

export function roomCard({ world, realtime }: Here, room: Room, viewer?: User) {
  const { id, game, code, state, match: matchId, players, expiresAt } = room
  const match = matchId === null ? null : matchById({ world, realtime }, matchId)
  const userOf = (seat: number) => match?.seats.find((player) => player.seat === seat)?.user ?? null
  return {
    id,
    game,
    state,
    private: room.private,
    host_id: players[0] ?? null,
    match_id: matchId,
    code: world.chooseForm(code, Number(code)),
    expires_at: expiresAt,
    players: players.flatMap((player) => {
      const user = world.users.get(player)
      return user ? { user: userCard(world, user, viewer) } : []
    }),
    live: match && state === 'started' ? { started_at: match.startedAt, ...rulesOf(game).tableView?.(match.board, userOf) } : null,
  }
}

/** A public table is announced to everyone, a private one only to its players. */
function tellRoom(here: Here, room: Room): void {
  const news = { room: roomCard(here, room) }
  if (!room.private) here.realtime.publish('private-channel', 'room.changed', news)
  else for (const id of room.players) here.realtime.sendToUser({ id }, 'room.changed', news)
}

/** Closes a table whose time is up or whose match is over. */
function closeIfOver(here: Here, room: Room): Room {
  const isOver =
    room.state === 'started' ? matchById(here, room.match).state !== 'playing' : room.state === 'open' && room.expiresAt < Date.now()
  if (isOver) room.state = 'closed'
  return room
}

export const roomsOf = (here: Here): Room[] => [...allRooms(here.world).values()].map((room) => closeIfOver(here, room)).reverse()

export function roomById(here: Here, id: unknown): Room {
  const room = allRooms(here.world).get(Number(id))
  if (!room) throw new Failure(404, 'not_found')
  return closeIfOver(here, room)
}

export function openRoom(here: Here, host: User, game: string, options: { isPrivate?: boolean; cup?: string | null } = {}): Room {
  const id = here.world.nextId()
  const room: Room = {
    id,
    game,
    cup: options.cup ?? null,
    private: options.isPrivate ?? false,
    players: [host.id],
    state: 'open',
    match: null,
    code: String(100_000 + ((id * 7919) % 900_000)),
    expiresAt: Date.now() + OPEN_MS,
  }
  allRooms(here.world).set(id, room)
  tellRoom(here, room)
  if (!host.ways && !room.private) scheduleEvent(here.world, 'rooms.opened', 7, { room: id })
  return room
}

/** The computer plays the empty seats. */
export function startRoom(here: Here, room: Room): Match {
  const players = room.players.flatMap((id) => here.world.users.get(id) ?? [])
  const match = openMatch(here, room.game, players, room.cup, room.code)
  Object.assign(room, { state: 'started', match: match.id })
  tellRoom(here, room)
  return match
}

export function takeSeat(here: Here, room: Room, user: User): Match | null {
  if (room.players.includes(user.id)) return room.match === null ? null : matchById(here, room.match)
  if (room.state === 'closed') throw new Failure(410, 'room_closed')
  if (!hasPlaceFor(here.world, room, user)) throw new Failure(409, 'room_full')
  room.players.push(user.id)
  if (placesAt(room) === 0) return startRoom(here, room)
  tellRoom(here, room)
  if (!room.private) scheduleEvent(here.world, 'rooms.opened', 7, { room: room.id })
  return null
}

/** When the host leaves, another player takes over, or the table closes. */
export function giveUpSeat(here: Here, room: Room, user: User): void {
  if (room.state !== 'open' || !room.players.includes(user.id)) return
  room.players = room.players.filter((id) => id !== user.id)
  if (!room.players.length) room.state = 'closed'
  tellRoom(here, room)
}

/** Deletes a table that nobody will request again. */
export function deleteRoom({ world }: Pick<Here, 'world'>, { id, match }: Room): void {
  allRooms(world).delete(id)
  if (match !== null) forgetMatch(world, match)
}

export function reactInRoom({ realtime }: Here, room: Room, user: User, emoji: unknown): void {
  for (const id of room.players) realtime.sendToUser({ id }, 'room.reaction', { room_id: room.id, user_id: user.id, emoji: String(emoji) })
}
