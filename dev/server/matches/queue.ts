import type { Call, Here } from '../route'
import { areApart } from '../town/bonds'
import type { User, World } from '../world'
import { gameSettings, matchById, matchCard, matchesWith, openMatch } from './matches'
import { giveUpSeat, roomsOf } from './rooms'

interface UnsentData {
  since: number
  /** The app polls while its user waits. */
  askedAt: number
  /** The match, once an opponent was found. */
  match: number | null
}

interface Wish {
  /** Players of a cup only meet others of the same cup. */
  cup?: string | null
  /** Requested settings, such as the time or length of the match. */
  settings?: Record<string, unknown>
}

const STILL_THERE_MS = 10_000
/** After this time, a resident joins, or the last opponent if they search again too. */
const ALONE_MS = 4000

/** Waiting users by game and settings. */
export const queuesOf = (world: World, game: string) => world.dataOf(`queue.${game}`, () => new Map<string, Map<number, UnsentData>>())

export function leaveQueue(world: World, user: User, game: string): void {
  for (const queue of queuesOf(world, game).values()) queue.delete(user.id)
}

/** Whether the two have just played each other, and may have asked for somebody else. */
function haveJustPlayed(here: Here, user: User, other: User): boolean {
  const last = matchesWith(here, user).at(-1)
  return !!last?.seats.some((seat) => seat.user === other.id)
}

function opponentFor(here: Here, user: User, queue: Map<number, UnsentData>, since: number): User | undefined {
  const { world } = here
  const now = Date.now()
  const isNew = now - since < ALONE_MS
  for (const [id, { match, askedAt, since: from }] of queue) {
    const other = world.users.get(id)
    if (!other || other === user || match !== null || now - askedAt > STILL_THERE_MS || areApart(world, user, other)) continue
    if (isNew && haveJustPlayed(here, user, other)) continue
    // The other user has found a match meanwhile.
    if (!matchesWith(here, other).some(({ startedAt }) => startedAt >= from)) return other
  }
  if (isNew) return undefined
  const neighbours = [...world.users.values()].filter((other) => other.ways?.plays && !areApart(world, user, other))
  return neighbours[Math.floor(Math.random() * neighbours.length)]
}

/** The response to a user who looks for an opponent. */
export function answerSearch(call: Here & Pick<Call, 'user'>, game: string, wish?: Wish) {
  const id = searchMatch(call, call.user, game, wish)
  return id === null ? { status: 'waiting' } : { status: 'matched', data: matchCard(call.world, matchById(call, id), call.user) }
}

/** The user's match; null until there is one. */
export function searchMatch(here: Here, user: User, game: string, { cup = null, settings = {} }: Wish = {}): number | null {
  const queues = queuesOf(here.world, game)
  const wish = JSON.stringify([cup, settings])
  const queue = queues.get(wish) ?? new Map<number, UnsentData>()
  const now = Date.now()
  const before = queue.get(user.id)
  // A user whose response was lost gets the same match again, as long as it isn't over.
  const waits =
    before && now - before.askedAt < STILL_THERE_MS && (before.match === null || matchById(here, before.match).state === 'playing')
  const own = waits ? before : { since: now, askedAt: now, match: null as number | null }
  own.askedAt = now
  // Another user may have joined one of their tables.
  own.match ??=
    matchesWith(here, user).find((match) => match.game === game && match.state === 'playing' && match.startedAt >= own.since)?.id ?? null
  leaveQueue(here.world, user, game)
  queues.set(wish, queue.set(user.id, own))
  const opponent = own.match === null && opponentFor(here, user, queue, own.since)
  if (opponent) {
    Object.assign(gameSettings(here.world, user, game), settings)
    own.match = openMatch(here, game, [user, opponent], cup).id
    const other = queue.get(opponent.id)
    if (other) other.match = own.match
    // Both users leave their other public tables of this game.
    for (const player of [user, opponent])
      for (const room of roomsOf(here)) if (room.game === game && !room.private) giveUpSeat(here, room, player)
  }
  return own.match
}
