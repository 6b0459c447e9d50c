/** Something that changes many times a second: under a finger, on its way. React doesn't draw for it. */
export interface MotionValue<Value = number> {
  get: () => Value
  set: (to: Value) => void
  /** There at once, whatever moves it. */
  jump: (to: Value) => void
  /** Stays where it is. */
  stop: () => void
  on: (event: 'change', listener: (now: Value) => void) => () => void
  /** What moves it from here on, in place of what did. */
  movedBy: (stop: () => void) => void
}

/** Whoever computes something notes here what it was computed from. */
let noted: Set<MotionValue<unknown>> | null = null

/** What a function gives, and the values that it read. */
export function noting<Result>(compute: () => Result): { result: Result; read: ReadonlySet<MotionValue<unknown>> } {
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
