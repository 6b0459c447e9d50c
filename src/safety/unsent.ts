import { ApiError, isRefusal } from '#/core/net/apiClient'
import { hasSession } from '#/core/net/tokens'

/** What the server must hear of sooner or later, the first one first. */
interface Unsent<T> {
  next: () => T | undefined
  send: (item: T) => Promise<unknown>
  /** It is over: the server took it, or refused it with this code. */
  close: (item: T, refused?: string) => void
}

/** Null: the server hasn't judged, and will be asked again. A 401 may only mean that there was no network to renew the token by. */
function refusalOf(error: unknown): string | null {
  const judged = error instanceof ApiError && error.status === 401 ? !hasSession() : isRefusal(error) && error.status !== 429
  return judged ? ((error as ApiError).code ?? String((error as ApiError).status)) : null
}

/** Makes what sends all that waits, one by one, and tells how many went out. Without an answer the rest stays. */
export function sender<T>({ next, send, close }: Unsent<T>): () => Promise<number> {
  let sending = false
  return async () => {
    if (sending) return 0
    sending = true
    let sent = 0
    try {
      for (let item = next(); item; item = next()) {
        try {
          await send(item)
          close(item)
          sent++
        } catch (error) {
          const refused = refusalOf(error)
          if (!refused) break
          close(item, refused)
        }
      }
    } finally {
      sending = false
    }
    return sent
  }
}
