import { isTimeControl } from '../matches/chess'
import { gameSettings, matchById, matchCard, openMatch } from '../matches/matches'
import { type Call, invalid, route } from '../route'
import type { User, World } from '../world'

interface Waiting {
  tc: string
  since: number
  /** Their app asks again and again while they wait. */
  askedAt: number
  /** Somebody has come. */
  match: number | null
}

const STILL_THERE_MS = 10_000
/** After that a neighbour comes. */
const ALONE_MS = 3000

const queueOf = (world: World) => world.bag('chess.queue', () => new Map<number, Waiting>())

function opponentFor(world: World, user: User, { tc, since }: Waiting): User | undefined {
  const now = Date.now()
  const waiting = [...queueOf(world)].find(
    ([id, other]) => id !== user.id && other.match === null && other.tc === tc && now - other.askedAt < STILL_THERE_MS,
  )
  if (waiting || now - since < ALONE_MS) return world.users.get(waiting?.[0] ?? 0)
  const neighbours = [...world.users.values()].filter(({ ways }) => ways?.plays)
  return neighbours[Math.floor(Math.random() * neighbours.length)]
}

/** The match of somebody who looks for one, once there is an opponent. */
function seek(call: Call, tc: string): number | null {
  const { world, user } = call
  const queue = queueOf(world)
  const now = Date.now()
  const before = queue.get(user.id)
  // Their match may have been told to them in another way, and be over.
  const waits = before?.tc === tc && (before.match === null || matchById(call, before.match).state === 'playing')
  const own = waits && now - before.askedAt < STILL_THERE_MS ? before : { tc, since: now, askedAt: now, match: null }
  own.askedAt = now
  queue.set(user.id, own)
  const opponent = own.match === null && opponentFor(world, user, own)
  if (opponent) {
    Object.assign(gameSettings(world, user, 'chess'), { tc })
    own.match = openMatch(call, 'chess', [user, opponent]).id
    const other = queue.get(opponent.id)
    if (other) other.match = own.match
  }
  if (own.match !== null) queue.delete(user.id)
  return own.match
}

function askedTime({ body }: Call): string {
  if (!isTimeControl(body.tc)) throw invalid('tc', 'unknown')
  return body.tc
}

export const chess = [
  route('PUT /games/chess/settings', (call) => {
    const settings = Object.assign(gameSettings(call.world, call.user, 'chess'), { tc: askedTime(call) })
    return { data: settings }
  }),
  route('POST /games/chess/queue', (call) => {
    const match = seek(call, askedTime(call))
    return match === null ? { status: 'waiting' } : { status: 'matched', data: matchCard(call.world, matchById(call, match), call.user) }
  }),
  route('DELETE /games/chess/queue', ({ world, user }) => void queueOf(world).delete(user.id)),
]
