import { noteServerTime } from '#/core/clock/serverClock'
import { MINUTE } from '#/lib/time'
import { watchConnection } from '../connection/reachability'
import { isPage } from './replyBody'

export interface UploadProgress {
  /** Integer percent. */
  onProgress?: (percent: number) => void
  signal?: AbortSignal
}

export interface Reply {
  status: number
  text: string
}

/** Timeout without any progress or response. A large file on a slow network may take as long as it needs. */
const MAX_SILENCE_MS = MINUTE
/** Bytes per ms on the slowest networks. Sent bytes may wait in the phone's buffer for minutes, without further progress. */
const SLOWEST_RATE = 4
/** After this time, the connection is probably dead, and a new one is faster. */
const MAX_BUFFERED_MS = 3 * MINUTE
/** By idempotency key: how often an upload has timed out. The network may only be slow, so each attempt waits twice as long as the last. */
const timeouts = new Map<string, number>()

/** A POST request that reports its upload progress, which `fetch` doesn't support. */
export function postWithProgress(
  url: string,
  headers: Headers,
  body: XMLHttpRequestBodyInit,
  { onProgress, signal }: UploadProgress,
  left?: AbortSignal,
): Promise<Reply> {
  return new Promise((resolve, reject) => {
    const aborted = () => reject(new DOMException('aborted', 'AbortError'))
    if (signal?.aborted) return aborted()
    const request = new XMLHttpRequest()
    const abort = () => request.abort()
    const startedAt = performance.now()
    const key = headers.get('Idempotency-Key') ?? ''
    const tries = timeouts.get(key) ?? 0
    const endCall = watchConnection(true)
    let timer: ReturnType<typeof setTimeout> | undefined
    const resetTimeout = (sent = 0) => {
      const limit = MAX_BUFFERED_MS * 2 ** tries
      const buffered = Math.max(0, startedAt + sent / SLOWEST_RATE - performance.now())
      clearTimeout(timer)
      timer = setTimeout(() => {
        if (buffered > limit) timeouts.set(key, tries + 1)
        reject(new DOMException('no answer', 'TimeoutError'))
        abort()
      }, MAX_SILENCE_MS + Math.min(limit, buffered))
    }
    request.open('POST', url)
    headers.forEach((value, name) => {
      request.setRequestHeader(name, value)
    })
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      resetTimeout(loaded)
      if (lengthComputable && total) onProgress?.(Math.round((loaded / total) * 100))
    }
    request.onload = () => {
      timeouts.delete(key)
      noteServerTime(Date.parse(request.getResponseHeader('Date') ?? ''), performance.now() - startedAt)
      resolve({ status: request.status, text: request.responseText })
    }
    request.onerror = () => reject(new Error('network'))
    request.onabort = aborted
    request.onloadend = () => {
      const isAnswered = request.status && !isPage(request.responseText)
      endCall(isAnswered ? 'answered' : signal?.aborted ? 'dropped' : 'failed')
      clearTimeout(timer)
      for (const end of ends) end?.removeEventListener('abort', abort)
    }
    const ends = [signal, left]
    for (const end of ends) end?.addEventListener('abort', abort)
    resetTimeout()
    request.send(body)
  })
}
