import { create } from 'zustand'
import { readHoldings } from '#/rewards/readHoldings'
import { noteXpBefore } from './matchPrize'

/** The running match on the screen, if the user plays in it. */
export const usePlayedMatch = create<{ id: number | null }>()(() => ({ id: null }))

/**
 * Marks a match as being played, until the returned function is called because it has ended or the user leaves. The balances are read then.
 */
export function playAt(id: number): () => void {
  usePlayedMatch.setState({ id })
  noteXpBefore(id)
  let isSeated = true
  return () => {
    if (usePlayedMatch.getState().id === id) usePlayedMatch.setState({ id: null })
    if (isSeated) readHoldings()
    isSeated = false
  }
}
