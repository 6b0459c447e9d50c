import { noteServerTime } from './serverClock'

export interface UploadProgress {
  /** Whole percent. */
  onProgress?: (percent: number) => void
  signal?: AbortSignal
}

export interface Reply {
  status: number
  text: string
}

/** A POST that tells how much of it is sent, which `fetch` can't. */
export function postWithProgress(
  url: string,
  headers: Headers,
  body: XMLHttpRequestBodyInit,
  { onProgress, signal }: UploadProgress,
): Promise<Reply> {
  return new Promise((resolve, reject) => {
    const aborted = () => reject(new DOMException('aborted', 'AbortError'))
    if (signal?.aborted) return aborted()
    const request = new XMLHttpRequest()
    const abort = () => request.abort()
    const startedAt = Date.now()
    request.open('POST', url)
    headers.forEach((value, name) => {
      request.setRequestHeader(name, value)
    })
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable && total) onProgress?.(Math.round((loaded / total) * 100))
    }
    request.onload = () => {
      noteServerTime(Date.parse(request.getResponseHeader('Date') ?? ''), Date.now() - startedAt)
      resolve({ status: request.status, text: request.responseText })
    }
    request.onerror = () => reject(new Error('network'))
    request.onabort = aborted
    request.onloadend = () => signal?.removeEventListener('abort', abort)
    signal?.addEventListener('abort', abort)
    request.send(body)
  })
}
