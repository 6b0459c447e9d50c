import { isRefusal } from '#/core/net/apiClient'

/** What the server must hear of sooner or later, the first one first. */
interface Unsent<T> {
  next: () => T | undefined
  send: (item: T) => Promise<unknown>
  /** It is over: the server took it, or refused it with this code. */
  close: (item: T, refused?: string) => void
}

/** Null: the server hasn't judged, and will be asked again. Whose session is over may come back, and means it still. */
const refusalOf = (error: unknown): string | null =>
  isRefusal(error) && error.status !== 429 ? (error.code ?? String(error.status)) : null

/** Makes what sends all that waits, one by one, and tells how many went out. Without an answer the rest stays. */
export function sender<T>({ next, send, close }: Unsent<T>): () => Promise<number> {
  let sending = false
  let again = false
  return async () => {
    again = true
    if (sending) return 0
    sending = true
    let sent = 0
    try {
      for (let item = next(); item; item = next()) {
        again = false
        try {
          await send(item)
          close(item)
          sent++
        } catch (error) {
          const refused = refusalOf(error)
          if (refused) close(item, refused)
          // The network may have returned while this call still waited on the old one.
          else if (!again) break
        }
      }
    } finally {
      sending = false
    }
    return sent
  }
}
