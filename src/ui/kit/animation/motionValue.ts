/** A value that changes many times per second, such as during a drag or an animation. React doesn't render its changes. */
export interface MotionValue<Value = number> {
  get: () => Value
  set: (to: Value) => void
  /** Sets the value at once and stops its animation. */
  jump: (to: Value) => void
  /** Stops the animation. The value stays as it is. */
  stop: () => void
  on: (event: 'change', listener: (now: Value) => void) => () => void
  /** Registers how to stop a new animation of the value, and stops the previous one. */
  movedBy: (stop: () => void) => void
}

/** During a calculation, collects the motion values that it reads. */
let noted: Set<MotionValue<unknown>> | null = null

/** The result of a function, and the motion values that it has read. */
export function trackReads<Result>(compute: () => Result): { result: Result; read: ReadonlySet<MotionValue<unknown>> } {
  const before = noted
  const read = new Set<MotionValue<unknown>>()
  noted = read
  try {
    return { result: compute(), read }
  } finally {
    noted = before
  }
}

export function motionValue<Value>(initial: Value): MotionValue<Value> {
  let now = initial
  let halt: (() => void) | undefined
  const listeners = new Set<(now: Value) => void>()
  const value: MotionValue<Value> = {
    get() {
      noted?.add(value as MotionValue<unknown>)
      return now
    },
    set(to) {
      if (Object.is(to, now)) return
      now = to
      for (const listener of listeners) listener(to)
    },
    jump(to) {
      value.stop()
      value.set(to)
    },
    stop() {
      halt?.()
      halt = undefined
    },
    on(_, listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    movedBy(stop) {
      value.stop()
      halt = stop
    },
  }
  return value
}

export const isMotionValue = (value: unknown): value is MotionValue<unknown> =>
  typeof value === 'object' && value !== null && 'movedBy' in value
