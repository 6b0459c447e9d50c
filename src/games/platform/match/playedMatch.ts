import { create } from 'zustand'
import { readHoldings } from '#/rewards/readHoldings'
import { noteXpBefore } from './matchPrize'

/** The match that runs on the screen, with the person at its table. */
export const usePlayedMatch = create<{ id: number | null }>()(() => ({ id: null }))

/** Until the returned function is called: the match has ended, or the person leaves it. What it has brought is read then. */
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
