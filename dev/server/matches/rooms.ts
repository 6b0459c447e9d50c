import { Failure, type Here } from '../route'
import { actorOf, isNotifiedOf, notifyUser } from '../routes/notifications'
import { areApart, canSeePlayers, usersOf } from '../town/bonds'
import { userCard } from '../town/card'
import { scheduleEvent } from '../town/life'
import type { User, World } from '../world'
import { areAllBack, botSeatIn, forgetMatch, isPlaying, type Match, matchById, openMatch, replaceBot } from './matches'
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
  /** When the last player sat down. */
  joinedAt: number
  /** The settings of the match. Default: those that the host has when it begins. */
  settings?: Record<string, unknown>
}

const OPEN_MS = 20 * 60_000
/** Friends at a private table wait this long for the next one. Then the computer takes the free seats. */
const FRIEND_MS = 60_000

const allRooms = (world: World) => world.dataOf('rooms', () => new Map<number, Room>())
export const placesAt = ({ game, players }: Room) => rulesOf(game).seats(game).length - players.length
/** Whether a friend can still join the match of a private table, in place of the computer. Somebody has to be there. */
function hasBot(here: Here, room: Room): boolean {
  if (!room.private || room.state !== 'started') return false
  const match = matchById(here, room.match)
  return botSeatIn(match) !== undefined && room.players.some((id) => isPlaying(match, id))
}
/** For a user whom a player has blocked, or who has blocked one, the table is full. */
export const hasPlaceFor = (here: Here, room: Room, user: User): boolean =>
  (room.state === 'open' ? placesAt(room) > 0 : hasBot(here, room)) && !room.players.some((id) => areApart(here.world, { id }, user))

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

/** A public table is announced to everyone who may see it, a private one only to its players. */
function tellRoom(here: Here, room: Room): void {
  const news = { room: roomCard(here, room) }
  if (!room.private) here.realtime.publish('private-channel', 'room.changed', news, (user) => canSeePlayers(here.world, user, room.players))
  else for (const id of room.players) here.realtime.sendToUser({ id }, 'room.changed', news)
}

/** Closes a table whose time is up or whose match is over, and starts the match of friends for whom nobody else has come. */
function advanceRoom(here: Here, room: Room): Room {
  const now = Date.now()
  const isOver = room.state === 'started' ? matchById(here, room.match).state !== 'playing' : room.state === 'open' && room.expiresAt < now
  if (isOver) room.state = 'closed'
  else if (room.state === 'open' && room.private && room.players.length > 1 && now - room.joinedAt >= FRIEND_MS) {
    startRoom(here, room)
    notifyPlayers(here, room)
  }
  return room
}

export const roomsOf = (here: Here): Room[] => [...allRooms(here.world).values()].map((room) => advanceRoom(here, room)).reverse()

export function roomById(here: Here, id: unknown): Room {
  const room = allRooms(here.world).get(Number(id))
  if (!room) throw new Failure(404, 'not_found')
  return advanceRoom(here, room)
}

type RoomOptions = { isPrivate?: boolean; cup?: string | null } & Pick<Room, 'settings'>

export function openRoom(here: Here, host: User, game: string, options: RoomOptions = {}): Room {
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
    joinedAt: Date.now(),
    settings: options.settings,
  }
  allRooms(here.world).set(id, room)
  tellRoom(here, room)
  if (!host.ways && !room.private) scheduleEvent(here.world, 'rooms.opened', 7, { room: id })
  return room
}

/** The computer plays the empty seats. */
export function startRoom(here: Here, room: Room): Match {
  const players = room.players.flatMap((id) => here.world.users.get(id) ?? [])
  const match = openMatch(here, room.game, players, room.cup, room.code, room.settings)
  Object.assign(room, { state: 'started', match: match.id })
  tellRoom(here, room)
  if (!room.private) scheduleEvent(here.world, 'rooms.started', 10, { room: room.id })
  return match
}

/** The match has begun. Whoever was waiting at the table may be in another app. `but`: players who know it already. */
export function notifyPlayers(here: Here, { game, match, players }: Room, but: readonly number[] = []): void {
  const seated = usersOf(here.world, players)
  for (const user of seated) {
    const other = seated.findLast((player) => player !== user)
    if (other && !but.includes(user.id) && !isNotifiedOf(here.world, user, match))
      notifyUser(here, user, 'game.ready', { actor: actorOf(other), matchId: match, game })
  }
}

/** Whether all who have played at a private table are at the next one. Strangers wait for others instead. */
const areFriendsBack = ({ world }: Here, next: Room): boolean =>
  next.private && [...allRooms(world).values()].some((last) => last.private && areAllBack(world, last.match, next))

export function takeSeat(here: Here, room: Room, user: User): Match | null {
  if (room.players.includes(user.id)) return room.match === null ? null : matchById(here, room.match)
  if (room.state === 'closed') throw new Failure(410, 'room_closed')
  if (!hasPlaceFor(here, room, user)) throw new Failure(409, 'room_full')
  room.players.push(user.id)
  room.joinedAt = Date.now()
  if (room.match !== null) return replaceBot(here, matchById(here, room.match), user)
  if (placesAt(room) === 0 || areFriendsBack(here, room)) return startRoom(here, room)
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
