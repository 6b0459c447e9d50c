import { create } from 'zustand'

/** Number of things that the user must do. In its own module, because the tab bar loads before the code that counts them. */
export const useAttentionMark = create(() => ({ act: 0 }))
