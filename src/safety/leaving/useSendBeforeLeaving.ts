import { useEffect, useState } from 'react'
import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { type Remaining, sendBeforeLeaving } from '#/core/session/leaving'

/** Sends all waiting data when the user is about to sign out, and returns what couldn't be sent; `null` until that is known. */
export function useSendBeforeLeaving(): readonly Remaining[] | null {
  const [left, setLeft] = useState<readonly Remaining[] | null>(null)
  useEffect(() => {
    let isOver = false
    const send = () => void sendBeforeLeaving().then((found) => isOver || setLeft(found))
    send()
    const stop = onReturnOrReconnect(send)
    return () => {
      isOver = true
      stop()
    }
  }, [])
  return left
}
