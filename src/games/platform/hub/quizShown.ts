import { create } from 'zustand'
import { setDoingOver } from '#/core/floor/turns'

/** Whether the quiz lies over the games tab. It is told apart from the quiz's own store, which comes with all its questions when the first one begins. */
export const useQuizShown = create<{ shown: boolean }>()(() => ({ shown: false }))

// Not only once it is drawn: its code may still be on the way, and a sheet that came in between would lie over it.
useQuizShown.subscribe(({ shown }, before) => {
  if (shown !== before.shown) setDoingOver(shown ? 'play' : null)
})
