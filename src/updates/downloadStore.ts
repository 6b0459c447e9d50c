import { create } from 'zustand'
import type { UpdateProgress } from '#/core/device/updater'

interface DownloadState {
  progress: UpdateProgress | null
  /** The download shows as a small pill instead of the sheet, also if it still runs after a restart. */
  minimised: boolean
  set: (progress: UpdateProgress) => void
  minimise: (minimised: boolean) => void
  clear: () => void
}

/** The native app's download, as last reported by the shell. */
export const useDownloadStore = create<DownloadState>((set) => ({
  progress: null,
  minimised: true,
  set: ({ state, pct = -1 }) => set({ progress: { state, pct: Math.min(100, pct) } }),
  minimise: (minimised) => set({ minimised }),
  clear: () => set({ progress: null, minimised: false }),
}))
