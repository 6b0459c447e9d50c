import { matchById, matchesWith, playersWhoKnow, sendReaction } from '../matches/matches'
import { deleteRoom, giveUpSeat, hasPlaceFor, notifyPlayers, openRoom, placesAt, roomsOf, startRoom, takeSeat } from '../matches/rooms'
import { chatBetween, sendMessage } from '../routes/chats'
import { acceptInvite, createInvite, inviteById, invitesTo } from '../routes/invites'
import type { User } from '../world'
import { areApart, friendsOf } from './bonds'
import type { Habits, Moment } from './life'

/** Games for two players. */
const GAMES = ['football', 'monch2', 'monch2', 'quiz', 'chess', 'yahtzee']
/** Games for which residents always have an open table, and a running match. */
const OPEN_TABLES = ['football', 'monch', 'monch2', 'football']
const LIVE_TABLES = ['football', 'monch', 'monch2']

/** Invites the user, from a friend who plays and has no open invitation. */
function inviteVisitor(moment: Moment, visitor: User): void {
  const { world, pick } = moment
  const open = invitesTo(world, visitor)
  if (open.length > 2) return
  const friend = pick(friendsOf(world, visitor).filter(({ id, ways }) => ways?.plays && !open.some(({ from }) => from === id)))
  if (friend) createInvite(moment, friend, visitor, pick(GAMES)!)
}

function keepTables(moment: Moment): void {
  const { world, people, pick } = moment
  const ofTown = roomsOf(moment).filter(({ players }) => players.every((id) => world.users.get(id)?.ways))
  for (const room of ofTown) if (room.state === 'closed') deleteRoom(moment, room)
  const busy = new Set(ofTown.filter(({ state }) => state !== 'closed').flatMap(({ players }) => players))
  const newcomer = () => {
    const player = pick(people.filter(({ id, ways }) => ways?.plays && !busy.has(id)))
    if (player) busy.add(player.id)
    return player
  }
  /** The wanted games that have no table in this state. */
  const missing = (state: string, wanted: readonly string[]) => {
    const there = ofTown.filter((room) => room.state === state).map(({ game }) => game)
    return wanted.filter((game) => {
      const at = there.indexOf(game)
      if (at >= 0) there.splice(at, 1)
      return at < 0
    })
  }
  for (const game of missing('started', LIVE_TABLES)) {
    const host = newcomer()
    if (!host) return
    const room = openRoom(moment, host, game)
    while (placesAt(room) > 0) {
      const other = newcomer()
      if (!other) break
      takeSeat(moment, room, other)
    }
    if (room.state === 'open') startRoom(moment, room)
  }
  for (const game of missing('open', OPEN_TABLES)) {
    const host = newcomer()
    if (!host) return
    const room = openRoom(moment, host, game)
    const other = placesAt(room) > 1 ? newcomer() : undefined
    if (other) takeSeat(moment, room, other)
  }
}

export const games: Habits = {
  name: 'games',
  startTown: keepTables,
  every: {
    invite: [
      11 * 60,
      (moment) => {
        for (const visitor of moment.visitors) inviteVisitor(moment, visitor)
      },
    ],
    tables: [90, keepTables],
    /** Residents continue their matches while the user's app only listens. */
    matches: [
      1,
      (moment) => {
        for (const visitor of moment.visitors) matchesWith(moment, visitor)
      },
    ],
  },
  greetVisitor(moment, visitor) {
    // A user who has taken over a resident may still sit at that resident's table.
    for (const room of roomsOf(moment)) giveUpSeat(moment, room, visitor)
    inviteVisitor(moment, visitor)
  },
  on: {
    /** Residents who play accept the invitation; the others ignore it. */
    'invites.sent'(moment, { invite: id }: { invite: number }) {
      const { world } = moment
      const sent = inviteById(world, id)
      const [from, to] = [world.users.get(sent?.from ?? 0), world.users.get(sent?.to ?? 0)]
      if (!sent || sent.answered || !from || !to?.ways?.plays || areApart(world, from, to)) return
      sendMessage(moment, chatBetween(world, from, to), to, {
        kind: 'game',
        payload: { game: sent.game, state: 'accepted', invite_id: id },
      })
      acceptInvite(moment, sent)
    },
    /** Residents usually answer a reaction with another one. */
    'games.faced'(moment, { match: id }: { match: number }) {
      const { world, pick, random } = moment
      const neighbours = matchById(moment, id).seats.flatMap(({ user }) => world.users.get(user ?? 0) ?? [])
      const neighbour = pick(neighbours.filter(({ ways }) => ways))
      if (neighbour && random() < 0.7) sendReaction(moment, neighbour, id, pick(['good', 'grin', 'angry', 'love', 'cool']))
    },
    /** When a visitor calls the players of the last match to a new table, a resident among them joins it. */
    'games.called'(moment, { match: id, code }: { match: number; code: string }) {
      const { world } = moment
      const room = roomsOf(moment).find((table) => table.code === code)
      const rivals = matchById(moment, id).seats.flatMap(({ user }) => world.users.get(user ?? 0) ?? [])
      const next = rivals.find((rival) => rival.ways?.plays && room && !room.players.includes(rival.id) && hasPlaceFor(moment, room, rival))
      if (room && next) takeSeat(moment, room, next)
    },
    /** Residents join a visitor's table one by one. */
    'rooms.opened'(moment, { room: id }: { room: number }) {
      const { world, people, pick } = moment
      // The host may have left since.
      const room = roomsOf(moment).find((table) => table.id === id)
      if (room?.state !== 'open' || room.players.every((player) => world.users.get(player)?.ways)) return
      const neighbour = pick(
        people.filter((person) => person.ways?.plays && !room.players.includes(person.id) && hasPlaceFor(moment, room, person)),
      )
      if (neighbour) takeSeat(moment, room, neighbour)
    },
    /** Most players have opened the match of a public table by now. The others may be in another app. */
    'rooms.started'(moment, { room: id }: { room: number }) {
      const room = roomsOf(moment).find((table) => table.id === id)
      if (room?.state === 'started') notifyPlayers(moment, room, playersWhoKnow(moment, matchById(moment, room.match)))
    },
  },
}
