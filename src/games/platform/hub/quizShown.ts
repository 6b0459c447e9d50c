import { create } from 'zustand'
import { setDoingOver } from '#/core/interruptions/turns'

/** Whether the quiz covers the games tab. Separate from the quiz's own store, which loads with all questions when the first quiz begins. */
export const useQuizShown = create<{ shown: boolean }>()(() => ({ shown: false }))

// Set before the quiz renders: its code may still be loading, and a sheet that opened in the meantime would cover it.
useQuizShown.subscribe(({ shown }, before) => {
  if (shown !== before.shown) setDoingOver(shown ? 'play' : null)
})
