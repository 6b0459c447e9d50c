import { create } from 'zustand'

/** How much must be done, for the tab bar, which is there before what finds it out. */
export const useAttentionMark = create(() => ({ act: 0 }))
