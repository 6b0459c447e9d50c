import { create } from 'zustand'

interface ViewsSheetState {
  /** Somebody asked for the sheet, and the own page hasn't opened it yet. */
  want: boolean
  open: boolean
  request: () => void
  taken: () => void
  setOpen: (open: boolean) => void
}

/** The sheet with the visits to the profile, which belongs to the own page and may be asked for from anywhere. */
export const useViewsSheetStore = create<ViewsSheetState>((set) => ({
  want: false,
  open: false,
  request: () => set({ want: true }),
  taken: () => set({ want: false }),
  setOpen: (open) => set({ open }),
}))

export const requestViewsSheet = (): void => useViewsSheetStore.getState().request()
