import { create } from 'zustand'

/** How long a slide shows while the animation isn't playing. */
export const SLIDE_INTERVAL_MS = 4200
/** Minimum distance of a swipe that changes the slide. */
export const SLIDE_SWIPE_PX = 40

export const LAUNCH_SLIDES = [
  { key: 'near', mark: 'kv-mark-wave', head: 'auth.launch.head', line: 'auth.launch.sub' },
  { key: 'play', mark: 'kv-mark-roll', head: 'auth.launch2.head', line: 'auth.launch2.sub' },
  { key: 'post', mark: 'kv-mark-write', head: 'auth.launch3.head', line: 'auth.launch3.sub' },
] as const

interface LaunchSlideState {
  index: number
  /** Counts the user's own selections, to tell them from the animation's. */
  pick: number
  /** Whether the animation selects the slides. */
  driven: boolean
  set: (index: number) => void
  choose: (index: number) => void
  setDriven: (driven: boolean) => void
}

/** Changed by the slides and by the animation above them. */
export const useLaunchSlideStore = create<LaunchSlideState>((set) => ({
  index: 0,
  pick: 0,
  driven: false,
  set: (index) => set({ index }),
  choose: (index) => set(({ pick }) => ({ index, pick: pick + 1 })),
  setDriven: (driven) => set({ driven }),
}))
