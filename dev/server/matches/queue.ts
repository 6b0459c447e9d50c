import type { User, World } from '../world'
import { type Here, matchesWith, openMatch } from './matches'

interface Waiting {
  since: number
  /** Their app asks again and again while they wait. */
  askedAt: number
  /** Somebody has come. */
  match: number | null
}

const STILL_THERE_MS = 10_000
/** After that a neighbour comes. */
const ALONE_MS = 4000

/** Who plays for a cup meets others who do. */
const queueOf = (world: World, game: string, cup: number | null) =>
  world.bag(`queue.${game}${cup === null ? '' : `.${cup}`}`, () => new Map<number, Waiting>())
export const leaveQueue = (world: World, user: User, game: string, cup: number | null = null): void =>
  void queueOf(world, game, cup).delete(user.id)

function opponentFor(here: Here, user: User, queue: Map<number, Waiting>, since: number): User | undefined {
  const { world } = here
  const now = Date.now()
  for (const [id, { match, askedAt, since: from }] of queue) {
    const other = world.users.get(id)
    if (!other || other === user || match !== null || now - askedAt > STILL_THERE_MS) continue
    // Somebody has sat down with them meanwhile.
    if (!matchesWith(here, other).some(({ startedAt }) => startedAt >= from)) return other
  }
  if (now - since < ALONE_MS) return undefined
  const neighbours = [...world.users.values()].filter(({ ways }) => ways?.plays)
  return neighbours[Math.floor(Math.random() * neighbours.length)]
}

/** The match of somebody who looks for an opponent; null until there is one. */
export function lookForMatch(here: Here, user: User, game: string, cup: number | null = null): number | null {
  const queue = queueOf(here.world, game, cup)
  const now = Date.now()
  const before = queue.get(user.id)
  const own = before && now - before.askedAt < STILL_THERE_MS ? before : { since: now, askedAt: now, match: null as number | null }
  own.askedAt = now
  queue.set(user.id, own)
  const opponent = own.match === null && opponentFor(here, user, queue, own.since)
  if (opponent) {
    own.match = openMatch(here, game, [user, opponent], cup).id
    const other = queue.get(opponent.id)
    if (other) other.match = own.match
  }
  if (own.match !== null) queue.delete(user.id)
  return own.match
}
