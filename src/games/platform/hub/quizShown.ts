import { create } from 'zustand'

/** Whether the quiz lies over the games tab. It is told apart from the quiz's own store, which comes with all its questions when the first one begins. */
export const useQuizShown = create<{ shown: boolean }>()(() => ({ shown: false }))
