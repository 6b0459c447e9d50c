import { startTransition, useEffect, useState } from 'react'
import { onceDrawn } from './onceDrawn'

/** The value as it was when the page was last drawn: what waits for it has a frame of its own, and holds up none that brings more. */
export function useDrawn<Value>(value: Value): Value {
  const [drawn, setDrawn] = useState(value)
  useEffect(() => onceDrawn(() => startTransition(() => setDrawn(() => value))), [value])
  return drawn
}
