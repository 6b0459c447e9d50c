/*
 * Keeps one shared open flag together with the reason of the latest call.
 */
import { create } from 'zustand'

interface SignInPromptState {
  open: boolean
  reason: string | null
  show: (reason: string) => void
  hide: () => void
}

/** Lets any screen open the sign-in sheet. */
export const useSignInPromptStore = create<SignInPromptState>((set) => ({
  open: false,
  reason: null,
  show: (reason) => set({ open: true, reason }),
  // The reason stays after closing.
  hide: () => set({ open: false }),
}))
