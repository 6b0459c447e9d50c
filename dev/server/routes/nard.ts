import { changesSince, gameSettings, type Here, matchById, matchCard, openMatch, play } from '../matches/matches'
import { type Call, route } from '../route'
import type { User, World } from '../world'

interface Waiting {
  to: number
  since: number
  /** Their app asks again and again while they wait. */
  askedAt: number
  /** Somebody has come. */
  match: number | null
}

const queueOf = (world: World) => world.bag('nard.queue', () => new Map<number, Waiting>())

const STILL_THERE_MS = 6000
const NEIGHBOUR_MS = 4500

/** Whoever waits for the same match, or after a while somebody of the town. */
function opponentOf({ world }: Here, user: User, own: Waiting): User | undefined {
  const now = Date.now()
  for (const [id, other] of queueOf(world))
    if (id !== user.id && other.match === null && other.to === own.to && now - other.askedAt < STILL_THERE_MS) return world.users.get(id)
  if (now - own.since < NEIGHBOUR_MS) return undefined
  const neighbours = [...world.users.values()].filter(({ ways }) => ways?.plays)
  return neighbours[Math.floor(Math.random() * neighbours.length)]
}

function lookFor(here: Here, user: User, to: number): number | null {
  const queue = queueOf(here.world)
  const now = Date.now()
  let own = queue.get(user.id)
  if (own?.to !== to || now - own.askedAt > STILL_THERE_MS) own = { to, since: now, askedAt: now, match: null }
  own.askedAt = now
  queue.set(user.id, own)
  const opponent = own.match === null && opponentOf(here, user, own)
  if (opponent) {
    Object.assign(gameSettings(here.world, user, 'nard'), { to })
    own.match = openMatch(here, 'nard', [user, opponent]).id
    const other = queue.get(opponent.id)
    if (other) other.match = own.match
  }
  if (own.match !== null) queue.delete(user.id)
  return own.match
}

const cardOf = (call: Call, since: number) => {
  const match = matchById(call, call.params.id)
  return { ...matchCard(call.world, match, call.user), events: changesSince(match, since).events }
}

export const nard = [
  route('POST /games/nard/queue', (call) => {
    const match = lookFor(call, call.user, Math.min(7, Math.max(1, Number(call.body.to) || 3)))
    return match === null ? { status: 'waiting' } : { status: 'matched', data: matchCard(call.world, matchById(call, match), call.user) }
  }),
  route('DELETE /games/nard/queue', ({ world, user }) => void queueOf(world).delete(user.id)),
  route('GET /games/nard/matches/:id', (call) => ({ data: cardOf(call, Number(call.query.get('since') ?? Number.POSITIVE_INFINITY)) })),
  ...['roll', 'play', 'cube'].map((action) =>
    route(`POST /games/nard/matches/:id/${action}`, (call) => {
      const { row, data } = play(call, call.user, call.params.id, action, call.body)
      return { data, events: row && 'events' in row ? row.events : [] }
    }),
  ),
]
