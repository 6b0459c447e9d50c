import { create } from 'zustand'

interface InviteSheetState {
  open: boolean
  hide: () => void
}

export const useInviteSheet = create<InviteSheetState>()((set) => ({ open: false, hide: () => set({ open: false }) }))

export const openInviteSheet = (): void => useInviteSheet.setState({ open: true })
