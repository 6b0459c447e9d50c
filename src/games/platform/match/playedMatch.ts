import { create } from 'zustand'
import { refreshHoldings } from '#/rewards/refreshHoldings'
import { type GameMatch, isDailyMatch } from './gameMatch'
import { forgetXpBefore, noteXpBefore } from './matchPrize'

export interface PlayedMatch {
  id: number | null
  /** It may be interrupted, because each move may take a day. */
  slow: boolean
}

/** The running match on the screen, if the user plays in it. */
export const usePlayedMatch = create<PlayedMatch>()(() => ({ id: null, slow: false }))

/**
 * Marks a match as being played, until the returned function is called because it has ended or the user leaves. The balances are read then.
 * `slow`: whether the user may leave it for another one.
 */
export function markMatchPlaying(match: GameMatch, slow = isDailyMatch(match)): (isOver?: boolean) => void {
  const { id } = match
  usePlayedMatch.setState({ id, slow })
  noteXpBefore(id)
  let isSeated = true
  return (isOver = false) => {
    if (usePlayedMatch.getState().id === id) usePlayedMatch.setState({ id: null, slow: false })
    if (!isSeated) return
    isSeated = false
    if (!isOver) forgetXpBefore(id)
    refreshHoldings()
  }
}
