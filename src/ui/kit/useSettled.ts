import { useEffect, useState } from 'react'

/** Taps that are no farther apart are one. */
const DOUBLE_TAP_MS = 350

/**
 * False for a moment after each change of `what` is shown: the second of a double tap was meant for what stood in its place before, and
 * must neither pay nor choose. `before`: what stood there when this came; without it, nobody could have tapped it.
 */
export function useSettled(what: string, before = what): boolean {
  const [settled, setSettled] = useState(before)
  useEffect(() => {
    const timer = setTimeout(setSettled, DOUBLE_TAP_MS, what)
    return () => clearTimeout(timer)
  }, [what])
  return what === settled
}
