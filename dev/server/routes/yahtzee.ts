import { matchById, matchCard } from '../matches/matches'
import { leaveQueue, lookForMatch } from '../matches/queue'
import { route } from '../route'

export const yahtzee = [
  route('POST /games/yahtzee/queue', (call) => {
    const match = lookForMatch(call, call.user, 'yahtzee')
    return match === null ? { status: 'waiting' } : { status: 'matched', data: matchCard(call.world, matchById(call, match), call.user) }
  }),
  route('DELETE /games/yahtzee/queue', ({ world, user }) => leaveQueue(world, user, 'yahtzee')),
]
