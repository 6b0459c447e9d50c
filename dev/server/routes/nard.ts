import { changesSince, matchById, matchCard, play } from '../matches/matches'
import { answerSearch, leaveQueue } from '../matches/queue'
import { type Call, route } from '../route'

const cardOf = (call: Call, since: number) => {
  const match = matchById(call, call.params.id)
  return { ...matchCard(call.world, match, call.user), events: changesSince(match, since).events }
}

export const nard = [
  route('POST /games/nard/queue', (call) =>
    answerSearch(call, 'nard', { settings: { to: Math.min(7, Math.max(1, Number(call.body.to) || 3)) } }),
  ),
  route('DELETE /games/nard/queue', ({ world, user }) => leaveQueue(world, user, 'nard')),
  route('GET /games/nard/matches/:id', (call) => ({ data: cardOf(call, Number(call.query.get('since') ?? Number.POSITIVE_INFINITY)) })),
  ...['roll', 'play', 'cube'].map((action) =>
    route(`POST /games/nard/matches/:id/${action}`, (call) => {
      const { row, data } = play(call, call.user, call.params.id, action, call.body)
      return { data, events: row && 'events' in row ? row.events : [] }
    }),
  ),
]
