import { haptic } from '#/core/device/haptics'
import { type NextGame, useNextGamesStore } from './nextGamesStore'

/** Handles a tap on the vote button: adds the vote, or withdraws it. */
export async function turnVote({ id, mine }: NextGame): Promise<void> {
  const { busy, vote } = useNextGamesStore.getState()
  if (busy === null) haptic(mine.voted ? 'select' : 'success')
  // Another request is still running, or the server has refused the vote.
  if (!(await vote(id))) haptic('error')
}
