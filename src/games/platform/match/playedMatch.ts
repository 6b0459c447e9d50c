import { create } from 'zustand'
import { readHoldings } from '#/rewards/readHoldings'
import type { GameMatch } from './gameMatch'
import { noteXpBefore } from './matchPrize'

export interface PlayedMatch {
  id: number | null
  /** When the turn ends, in server time, as it was when the match opened. */
  deadline: number | null
}

/** The running match on the screen, if the user plays in it. */
export const usePlayedMatch = create<PlayedMatch>()(() => ({ id: null, deadline: null }))

/**
 * Marks a match as being played, until the returned function is called because it has ended or the user leaves. The balances are read then.
 */
export function playAt({ id, deadline_at: deadline }: Pick<GameMatch, 'id' | 'deadline_at'>): () => void {
  usePlayedMatch.setState({ id, deadline })
  noteXpBefore(id)
  let isSeated = true
  return () => {
    if (usePlayedMatch.getState().id === id) usePlayedMatch.setState({ id: null, deadline: null })
    if (isSeated) readHoldings()
    isSeated = false
  }
}
