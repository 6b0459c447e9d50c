import { useEffect, useState } from 'react'
import { type Remaining, sendBeforeLeaving } from '#/core/net/leaving'

/** Sends what waits as soon as somebody wants to leave, and tells what is left then; `null` until it is known. */
export function useLeaving(): readonly Remaining[] | null {
  const [left, setLeft] = useState<readonly Remaining[] | null>(null)
  useEffect(() => {
    let isOver = false
    void sendBeforeLeaving().then((found) => isOver || setLeft(found))
    return () => {
      isOver = true
    }
  }, [])
  return left
}
