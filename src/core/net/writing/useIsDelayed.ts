import { useEffect, useState } from 'react'
import { useHasSession } from '#/core/session/tokens'
import { SECOND } from '#/lib/time'
import { useOnline } from '../connection/reachability'

const SOON_MS = 4 * SECOND

/**
 * Whether a change that waits for the server takes longer than usual, so that others still see the old state:
 * `useIsDelayed(placeValue.useIsPending())`. A change that is sent at once never counts, so nothing flickers. For a text, pass what waits, so
 * that the time starts again with each change.
 */
export function useIsDelayed(waiting: unknown): boolean {
  const isOnline = useOnline()
  const hasSession = useHasSession()
  const [isLate, setLate] = useState(false)
  useEffect(() => {
    if (!waiting) return
    const timer = setTimeout(setLate, SOON_MS, true)
    return () => {
      clearTimeout(timer)
      setLate(false)
    }
  }, [waiting])
  return !!waiting && hasSession && (isLate || !isOnline)
}
