import { startTransition, useEffect, useState } from 'react'
import { afterPaint } from './afterPaint'

/**
 * The value as of the last time the page was painted, and `initial` until the first time. What depends on it renders in a later frame, and
 * doesn't delay more important updates. With React's `useDeferredValue`, both often render in the same frame.
 *
 * A screen opens sooner if it renders only what fits on the phone until `usePaintedValue(true, false)` is true.
 */
export function usePaintedValue<Value>(value: Value, initial = value): Value {
  const [painted, setPainted] = useState(initial)
  useEffect(() => afterPaint(() => startTransition(() => setPainted(() => value))), [value])
  return painted
}
