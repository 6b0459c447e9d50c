import { useEffect, useState } from 'react'
import { type Remaining, sendBeforeLeaving } from '#/core/net/leaving'

/** Sends what waits as soon as somebody wants to leave, and tells what is left then; `null` until it is known. */
export function useLeaving(wants = true): readonly Remaining[] | null {
  const [left, setLeft] = useState<readonly Remaining[] | null>(null)
  useEffect(() => {
    if (!wants) return
    let isOver = false
    void sendBeforeLeaving().then((found) => isOver || setLeft(found))
    return () => {
      isOver = true
      setLeft(null)
    }
  }, [wants])
  return left
}
