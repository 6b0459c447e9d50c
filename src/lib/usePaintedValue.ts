import { startTransition, useEffect, useState } from 'react'
import { afterPaint } from './afterPaint'

/**
 * The value as of the last time the page was painted. What depends on it renders in a later frame, and doesn't delay more important
 * updates.
 */
export function usePaintedValue<Value>(value: Value): Value {
  const [drawn, setDrawn] = useState(value)
  useEffect(() => afterPaint(() => startTransition(() => setDrawn(() => value))), [value])
  return drawn
}
