import { haptic } from '#/core/device/haptics'
import { type NextGame, useNextGamesStore } from './nextGamesStore'

/** A tap on the vote: gives it, or takes it back. */
export function turnVote({ id, mine }: NextGame): void {
  haptic(mine.voted ? 'select' : 'success')
  void useNextGamesStore.getState().vote(id)
}
