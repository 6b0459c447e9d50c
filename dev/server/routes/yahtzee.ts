/*
 * Passes joining and leaving the yahtzee queue on to the shared queue code.
 */
import { answerSearch, leaveQueue } from '../matches/queue'
import { route } from '../route'

export const yahtzee = [
  route('POST /games/yahtzee/queue', (call) => answerSearch(call, 'yahtzee')),
  route('DELETE /games/yahtzee/queue', ({ world, user }) => leaveQueue(world, user, 'yahtzee')),
]
