import { isTimeControl } from '../matches/chess'
import { gameSettings } from '../matches/matches'
import { answerSearch, leaveQueue } from '../matches/queue'
import { type Call, invalidField, route } from '../route'

function askedTime({ body }: Call<{ tc: string }>): string {
  if (!isTimeControl(body.tc)) throw invalidField('tc', 'unknown')
  return body.tc
}

export const chess = [
  route('PUT /games/chess/settings', { tc: 'text' }, (call) => {
    const settings = Object.assign(gameSettings(call.world, call.user, 'chess'), { tc: askedTime(call) })
    return { data: settings }
  }),
  route('POST /games/chess/queue', { tc: 'text' }, (call) => answerSearch(call, 'chess', { settings: { tc: askedTime(call) } })),
  route('DELETE /games/chess/queue', ({ world, user }) => leaveQueue(world, user, 'chess')),
]
