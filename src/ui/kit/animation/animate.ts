import { clamp } from '#/lib/clamp'
import { everyFrame } from './frames'
import { type MotionValue, motionValue } from './motionValue'

/** The control points of a cubic Bézier curve. */
type Ease = readonly [x1: number, y1: number, x2: number, y2: number]

/** In seconds. */
export interface Tween {
  duration?: number
  delay?: number
  ease?: Ease
}

export const DEFAULT_S = 0.3
export const DEFAULT_EASE: Ease = [0, 0, 0.58, 1]

const bezier = (t: number, first: number, second: number) => 3 * (1 - t) * t * ((1 - t) * first + t * second) + t ** 3

/** The progress of the animation after a share of its time. */
export function eased([x1, y1, x2, y2]: Ease, share: number): number {
  if (share <= 0 || share >= 1) return clamp(share, 0, 1)
  let [low, high] = [0, 1]
  // Each step halves the error. After twenty steps, it is far below a pixel.
  for (let step = 0; step < 20; step++) {
    const middle = (low + high) / 2
    if (bezier(middle, x1, x2) < share) low = middle
    else high = middle
  }
  return bezier((low + high) / 2, y1, y2)
}

export interface Run extends PromiseLike<void> {
  stop: () => void
}

/**
 * Animates a motion value to its target, or a number that `onUpdate` receives. The result can be awaited until the animation has ended or
 * was stopped.
 */
export function animate(
  what: MotionValue<number> | number,
  to: number | readonly [from: number, to: number],
  { duration = DEFAULT_S, delay = 0, ease = DEFAULT_EASE, onUpdate }: Tween & { onUpdate?: (now: number) => void } = {},
): Run {
  const value = typeof what === 'number' ? motionValue(what) : what
  const [from, end] = typeof to === 'number' ? [value.get(), to] : to
  let resolve = () => {}
  const arrival = new Promise<void>((done) => {
    resolve = done
  })
  let startedAt: number | undefined
  const setProgress = (share: number) => {
    value.set(share === 1 ? end : from + (end - from) * eased(ease, share))
    onUpdate?.(value.get())
  }

  let halt = () => {}
  const stop = () => {
    halt()
    resolve()
  }
  value.movedBy(stop)
  if (duration + delay === 0) {
    setProgress(1)
    resolve()
  } else {
    if (typeof to !== 'number' && !delay) setProgress(0)
    halt = everyFrame((now) => {
      // Starts with the first visible frame, so that a busy phone skips nothing.
      startedAt ??= now
      const elapsed = (now - startedAt) / 1000 - delay
      if (elapsed < 0) return true
      const share = duration ? Math.min(1, elapsed / duration) : 1
      setProgress(share)
      if (share === 1) resolve()
      return share < 1
    })
  }
  // biome-ignore lint/suspicious/noThenProperty: it can be awaited, and stopped
  return { stop, then: (done, failed) => arrival.then(done, failed) }
}
