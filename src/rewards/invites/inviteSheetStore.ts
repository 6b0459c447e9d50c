import { create } from 'zustand'

interface InviteSheetState {
  open: boolean
  hide: () => void
}

export const useInviteSheet = create<InviteSheetState>()((set) => ({ open: false, hide: () => set({ open: false }) }))

/** Shows how to bring friends, and what they bring. */
export const openInviteSheet = (): void => useInviteSheet.setState({ open: true })
