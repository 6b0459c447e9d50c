import { startTransition, useEffect, useState } from 'react'
import { onceDrawn } from './onceDrawn'

/**
 * The value as of the last time the page was painted. What depends on it renders in a later frame, and doesn't delay more important
 * updates.
 */
export function useDrawn<Value>(value: Value): Value {
  const [drawn, setDrawn] = useState(value)
  useEffect(() => onceDrawn(() => startTransition(() => setDrawn(() => value))), [value])
  return drawn
}
