import { create } from 'zustand'

interface InviteSheetState {
  open: boolean
  /** It opens at the field for a friend's code. */
  entersCode: boolean
  hide: () => void
}

export const useInviteSheet = create<InviteSheetState>()((set) => ({
  open: false,
  entersCode: false,
  hide: () => set({ open: false, entersCode: false }),
}))

export const openInviteSheet = (): void => useInviteSheet.setState({ open: true })

export const openCodeEntry = (): void => useInviteSheet.setState({ open: true, entersCode: true })
