import { clamp } from '#/lib/clamp'
import { gameSettings, matchCard, matchFor, performAction, stepsSince } from '../matches/matches'
import { nard as rules } from '../matches/nard'
import { answerSearch, leaveQueue } from '../matches/queue'
import { type Call, route } from '../route'

const cardOf = (call: Pick<Call, 'world' | 'realtime' | 'user' | 'params'>, since = Number.POSITIVE_INFINITY) => {
  const match = matchFor(call, call.user, call.params.id)
  return { ...matchCard(call.world, match, call.user), events: stepsSince(match, since) }
}

const lengthIn = (to: number) => clamp(to, 1, 7)

export const nard = [
  route('PUT /games/nard/settings', { to: 'number' }, ({ world, user, body }) => ({
    data: Object.assign(gameSettings(world, user, 'nard'), { to: lengthIn(body.to) }),
  })),
  route('POST /games/nard/queue', { to: 'number' }, (call) => answerSearch(call, 'nard', { settings: { to: lengthIn(call.body.to) } })),
  route('DELETE /games/nard/queue', ({ world, user }) => leaveQueue(world, user, 'nard')),
  route('GET /games/nard/matches/:id?since', (call) => ({
    data: cardOf(call, Number(call.query.get('since') ?? Number.POSITIVE_INFINITY)),
  })),
  ...['roll', 'play', 'cube'].map((action) =>
    route(`POST /games/nard/matches/:id/${action}`, rules.actions[action]!.takes, (call) => {
      const { steps } = performAction(call, call.user, call.params.id, action, call.body)
      return { data: cardOf(call), events: steps.flatMap((step) => ('events' in step ? step.events : [])) }
    }),
  ),
]
