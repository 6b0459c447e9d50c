import { useEffect } from 'react'
import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { MINUTE } from '#/lib/time'
import { isOnServer } from '../isOnServer'
import { renewPost } from '../loadPost'

/** Reloads the post on screen, and again every minute: its likes change, and its list may be days old. */
export function useFreshPost(id: number | undefined, after: number): void {
  useEffect(() => {
    if (!id || !isOnServer(id)) return
    const renewIfVisible = () => {
      // The known version shows until the response arrives.
      if (!document.hidden) void renewPost(id).catch(() => {})
    }
    const first = setTimeout(renewIfVisible, after)
    const timer = setInterval(renewIfVisible, MINUTE)
    const stop = onReturnOrReconnect(renewIfVisible)
    return () => {
      clearTimeout(first)
      clearInterval(timer)
      stop()
    }
  }, [id, after])
}
