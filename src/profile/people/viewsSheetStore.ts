import { create } from 'zustand'

interface ViewsSheetState {
  /** The sheet was requested, and the profile tab hasn't opened it yet. */
  want: boolean
  open: boolean
  request: () => void
  taken: () => void
  setOpen: (open: boolean) => void
}

/** The sheet with the profile views. It belongs to the profile tab, but any screen can request it. */
export const useViewsSheetStore = create<ViewsSheetState>((set) => ({
  want: false,
  open: false,
  request: () => set({ want: true }),
  taken: () => set({ want: false }),
  setOpen: (open) => set({ open }),
}))

export const requestViewsSheet = (): void => useViewsSheetStore.getState().request()
