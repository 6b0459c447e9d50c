import type { Tween } from './animate'
import type { Variants } from './motion'

/** The app's standard easing, which starts at once and slows down gradually. The style sheet calls it `ease-kv`. */
export const EASE_KV = [0.22, 1, 0.36, 1] as const

/** Durations in seconds. */
export const T = {
  /** Backdrops, sheets and overlays. */
  overlay: { duration: 0.36, ease: EASE_KV },
  /** For content that is replaced in place, and for elements that leave. */
  swap: { duration: 0.24, ease: EASE_KV },
  enter: { duration: 0.42, ease: EASE_KV },
  /** For elements thrown by a finger, which already have speed. */
  fling: { duration: 0.32, ease: [0.2, 0.6, 0.4, 1] },
  /** Goes a little too far and back, like a loose spring. */
  spring: { duration: 0.24, ease: [0.28, 0.22, 0.24, 1.39] },
  materialize: { duration: 0.5, ease: EASE_KV },
} as const satisfies Record<string, Tween>

export const fade: Variants = {
  hidden: { opacity: 0 },
  show: { opacity: 1, transition: T.enter },
}

export const riseIn: Variants = {
  hidden: { opacity: 0, y: 14 },
  show: { opacity: 1, y: 0, transition: T.enter },
}

/** For a parent: its children appear one after another, `seconds` apart. */
export const stagger = (seconds: number): Variants => ({
  hidden: {},
  show: { transition: { delayChildren: (turn) => turn * seconds } },
})
