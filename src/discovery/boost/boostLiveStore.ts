import { create } from 'zustand'

interface BoostLiveState {
  open: boolean
  show: () => void
  hide: () => void
}

/** Opens the sheet of the running boost from anywhere. */
export const useBoostLiveStore = create<BoostLiveState>((set) => ({
  open: false,
  show: () => set({ open: true }),
  hide: () => set({ open: false }),
}))
