import { haptic } from '#/core/device/haptics'
import { type NextGame, useNextGamesStore } from './nextGamesStore'

/** A tap on the vote: gives it, or takes it back. */
export async function turnVote({ id, mine }: NextGame): Promise<void> {
  const { busy, vote } = useNextGamesStore.getState()
  if (busy === null) haptic(mine.voted ? 'select' : 'success')
  // Another one is still on its way, or the server has refused it.
  if (!(await vote(id))) haptic('error')
}
