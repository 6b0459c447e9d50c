import { useEffect, useState } from 'react'
import { type Remaining, sendBeforeLeaving } from '#/core/session/leaving'

/** Sends all waiting data when the user is about to sign out, and returns what couldn't be sent; `null` until that is known. */
export function useSendBeforeLeaving(): readonly Remaining[] | null {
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
