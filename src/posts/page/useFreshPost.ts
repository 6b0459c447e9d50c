import { useEffect } from 'react'
import { onReturnOrReconnect } from '#/core/net/onReturnOrReconnect'
import { MINUTE } from '#/lib/time'
import { isOnServer } from '../isOnServer'
import { renewPost } from '../loadPost'

/** Reloads the post on screen, and again every minute: its likes change, and its list may be days old. */
export function useFreshPost(id: number | undefined, after: number): void {
  useEffect(() => {
    if (!id || !isOnServer(id)) return
    const renew = () => {
      // The known version shows until the response arrives.
      if (!document.hidden) void renewPost(id).catch(() => {})
    }
    const first = setTimeout(renew, after)
    const timer = setInterval(renew, MINUTE)
    const stop = onReturnOrReconnect(renew)
    return () => {
      clearTimeout(first)
      clearInterval(timer)
      stop()
    }
  }, [id, after])
}
