import { create } from 'zustand'

/** How long a slide stays when nothing else moves them. */
export const SLIDE_INTERVAL_MS = 4200
/** The least travel of a finger that changes the slide. */
export const SLIDE_SWIPE_PX = 40

export const LAUNCH_SLIDES = [
  { key: 'near', mark: 'kv-mark-wave', head: 'auth.launch.head', line: 'auth.launch.sub' },
  { key: 'play', mark: 'kv-mark-roll', head: 'auth.launch2.head', line: 'auth.launch2.sub' },
  { key: 'post', mark: 'kv-mark-write', head: 'auth.launch3.head', line: 'auth.launch3.sub' },
] as const

interface LaunchSlideState {
  index: number
  /** How often the person chose a slide: tells their choice from the scene's own driving. */
  pick: number
  /** The scene moves the slides. */
  driven: boolean
  set: (index: number) => void
  choose: (index: number) => void
  setDriven: (driven: boolean) => void
}

/** Moved by the slides and by the scene above them. */
export const useLaunchSlideStore = create<LaunchSlideState>((set) => ({
  index: 0,
  pick: 0,
  driven: false,
  set: (index) => set({ index }),
  choose: (index) => set(({ pick }) => ({ index, pick: pick + 1 })),
  setDriven: (driven) => set({ driven }),
}))
