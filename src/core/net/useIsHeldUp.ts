import { useEffect, useState } from 'react'
import { SECOND } from '#/lib/time'
import { useOnline } from './reachability'
import { useHasSession } from './tokens'

const SOON_MS = 4 * SECOND

/**
 * Whether a change that waits for the server takes longer than usual, so that others still see the old state:
 * `useIsHeldUp(placeValue.useIsWaiting())`. A change that is sent at once never counts, so nothing flickers.
 */
export function useIsHeldUp(isWaiting: boolean): boolean {
  const isOnline = useOnline()
  const hasSession = useHasSession()
  const [isLate, setLate] = useState(false)
  useEffect(() => {
    if (!isWaiting) return
    const timer = setTimeout(setLate, SOON_MS, true)
    return () => {
      clearTimeout(timer)
      setLate(false)
    }
  }, [isWaiting])
  return isWaiting && hasSession && (isLate || !isOnline)
}
