import { create } from 'zustand'

/** The match that runs on the screen, with the person at its table. */
export const usePlayedMatch = create<{ id: number | null }>()(() => ({ id: null }))

/** Until the returned function is called. */
export function playAt(id: number): () => void {
  usePlayedMatch.setState({ id })
  return () => {
    if (usePlayedMatch.getState().id === id) usePlayedMatch.setState({ id: null })
  }
}
