import { buildSettings } from '#/core/build/buildSettings'
import { noteServerTime } from '#/core/clock/serverClock'
import { addBreadcrumb } from '#/core/crash'
import { duringSession, SessionEnded } from '#/core/session/sessionChange'
import { currentSessionId, hasSession } from '#/core/session/tokens'
import { abortable } from '#/lib/abortable'
import { fieldsOf, isMap } from '#/lib/readFields'
import { MINUTE, SECOND } from '#/lib/time'
import { ApiError, InvalidResponseError, isRefusal, UnsentError } from './apiErrors'
import { applyApiErrorEffects, isBannedReply } from './errorEffects'
import { openRead } from './openReads'
import { postWithProgress, type Reply, type UploadProgress } from './postWithProgress'
import { hasNetwork, watchConnection } from './reachability'
import { readAfterWrites, trackWrite } from './readAfterWrites'
import { renewed } from './refreshTokens'
import { isPage, parseReplyBody } from './replyBody'
import { buildRequestHeaders } from './requestHeaders'
import { type Operation, requestOnce } from './requestOnce'
import { hasSampleId } from './sampleIds'

// Features find here what they need for their requests.
export { ApiError, InvalidResponseError, isRateLimited, isRefusal, UnsentError } from './apiErrors'
export { newOperation, type Operation } from './requestOnce'

interface CallOptions extends Omit<RequestInit, 'method'> {
  /** Sent as JSON. Use `body` for everything else. */
  json?: unknown
  /** Total timeout in ms, including repetitions. By default 20 s, or four minutes with a file in `body`. */
  timeout?: number
  /** A refusal may concern another account than the current one, such as a ban of the one that the user signs in to. */
  isForOtherAccount?: boolean
}

interface OnceOptions {
  /**
   * For requests that spend, claim, create or sign in, which the server must execute once. A request whose response was lost is repeated
   * with the same idempotency key, automatically and when the user taps again. The value defines which taps mean the same:
   * - `'ever'`: it makes sense only once, such as claiming or choosing a name. The same request within some minutes is the same operation.
   * - an `Operation`: the user may repeat it on purpose, such as a gift or a swap. A sheet holds one (`useOperation`); use `newOperation()`
   *   in the call if each call is a new operation.
   * Don't use it for switches such as a like, where each tap is a new choice: see `queuedWrite`.
   */
  once: 'ever' | Operation
  /**
   * Whether the response contains what its caller reads. Otherwise, for example for `{}`, it counts as lost and the request is repeated.
   * Callers that read nothing use `acceptAnyResponse`.
   */
  isValidResponse: (response: unknown) => boolean
  idempotencyKey?: string
}

interface KeyOptions {
  /**
   * With the same key, the server returns its first response again. The caller stores the key and repeats the request until there is a
   * response.
   */
  idempotencyKey: string
}

interface LosableOptions {
  /**
   * The request is sent once, and nobody misses it if it fails: it is only relevant now, such as a typing indicator, or will be repeated
   * anyway.
   */
  fireAndForget: true
}

/** The error handling for a request that changes data. */
export type RetryOptions = OnceOptions | KeyOptions | LosableOptions

export type WriteOptions = CallOptions & { method: 'POST' | 'PUT' | 'PATCH' | 'DELETE' } & RetryOptions
export type ApiRequestOptions = (CallOptions & { method?: 'GET' }) | WriteOptions

/** For requests whose response may be empty. */
export const acceptAnyResponse = (): boolean => true
/** For responses with optional fields: an empty object counts as lost. */
export const hasFields = (response: unknown): boolean => Object.keys(fieldsOf(response)).length > 0

export interface UploadOptions extends UploadProgress, KeyOptions {}

/** Headers of a request that is made without the account, although somebody is signed in. */
export const WITHOUT_TOKEN = { Authorization: '' }

interface Call {
  method: string
  path: string
  options: CallOptions & Partial<OnceOptions>
  send: (headers: Headers, signal?: AbortSignal) => Promise<Reply>
  signal?: AbortSignal
  /** The user session in which the request was made. */
  sessionId: number
}

const listeners = new Set<(method: string, path: string) => unknown>()
/** Calls `listener` for every successful request. Returns a function that stops this. */
export function onRequestSucceeded(listener: (method: string, path: string) => unknown): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

async function perform(call: Call, isFirst = true): Promise<unknown> {
  const { method, path, options, send, signal, sessionId } = call
  const headers = await buildRequestHeaders(method, options)
  const sentAs = headers.get('Authorization')
  const isForOther = () => sentAs !== null && sessionId !== currentSessionId()
  /** With a token of its own, the response says nothing about the signed-in user. */
  const isAside = new Headers(options.headers).has('Authorization')
  if (isForOther()) throw new SessionEnded()
  let response: Reply
  const wasOffline = !hasNetwork()
  try {
    response = await send(headers, signal)
  } catch (error) {
    addBreadcrumb('net', `${method} ${path} — شبکه`)
    failedAt = performance.now()
    throw wasOffline && !hasNetwork() && !signal?.aborted ? new UnsentError('api: offline', { cause: error }) : error
  }
  const { status } = response
  const body = parseReplyBody(response.text)
  if (status >= 200 && status < 300) {
    if (isForOther()) throw new SessionEnded()
    for (const listener of listeners) listener(method, path)
    return body
  }
  addBreadcrumb('net', `${method} ${path} ${status}`)

  if (status === 401 && isFirst && sentAs && !isAside && !isBannedReply(body) && (await abortable(renewed(sentAs), signal))) {
    // The first attempt may have been executed, so the repetition uses the same key.
    const idempotencyKey = headers.get('Idempotency-Key') ?? undefined
    return perform({ ...call, options: { ...options, idempotencyKey } }, false)
  }
  if (!isAside && !isForOther() && !options.isForOtherAccount) applyApiErrorEffects(status, body)
  const error = new ApiError(status, body)
  if (isRefusal(error)) refusedAt = performance.now()
  else failedAt = performance.now()
  throw error
}

/** When a request was last refused for good, and when one last failed in another way. */
let refusedAt = Number.NEGATIVE_INFINITY
let failedAt = Number.NEGATIVE_INFINITY
/** Whether requests have failed since then, and all of them because the server has refused them. */
export const hasOnlyRefusals = (since: number): boolean => refusedAt >= since && failedAt < since

const MAX_WAIT_MS = 20 * SECOND
const MAX_FILE_MS = 4 * MINUTE

/** Rejects after a timeout, or when one of the outer signals aborts. */
async function withTimeout<T>(
  ms: number,
  outer: (AbortSignal | null | undefined)[],
  work: (signal: AbortSignal) => Promise<T>,
): Promise<T> {
  const limit = new AbortController()
  const timer = setTimeout(() => limit.abort(new DOMException('no answer', 'TimeoutError')), ms)
  const ends = outer.map((signal) => {
    const giveUp = () => limit.abort(signal?.reason)
    if (signal?.aborted) giveUp()
    signal?.addEventListener('abort', giveUp)
    return () => signal?.removeEventListener('abort', giveUp)
  })
  try {
    return await work(limit.signal)
  } finally {
    clearTimeout(timer)
    for (const end of ends) end()
  }
}

/** Throws if the response isn't the expected one. */
async function performAndCheck(call: Call): Promise<unknown> {
  const { method, path, options } = call
  const response = await perform(call)
  if (!isPage(response) && options.isValidResponse?.(response) !== false) return response
  failedAt = performance.now()
  addBreadcrumb('net', `${method} ${path} — بی‌پاسخ`)
  throw new InvalidResponseError(`api: no answer in the reply at ${path}`, isPage(response))
}

/** Signing in, what the app itself needs, and GIFs for comments on samples. Every other call is about the user's account. */
const FOR_ANYONE = /^\/(auth|app|ads|crash|gifs)\b/

/** Throws without an account, and for sample people and posts, which the server doesn't know. `failureOf` then returns `account`. */
function requireAccount(path: string, body: unknown, headers?: HeadersInit): void {
  const isOpen = FOR_ANYONE.test(path) || new Headers(headers).has('Authorization')
  if (!hasSession() && !isOpen) throw new ApiError(401, { error: 'account' })
  if (hasSampleId(path, body instanceof FormData ? [...body.values()] : body)) throw new ApiError(400, { error: 'account' })
}

/**
 * Returns the parsed response. Throws `ApiError` if the server refuses, `SessionEnded` if the user has signed out, and the platform's own
 * error if there was no response.
 */
export async function apiRequest(path: string, options: ApiRequestOptions = {}): Promise<unknown> {
  const { json, once, idempotencyKey, timeout = options.body ? MAX_FILE_MS : MAX_WAIT_MS }: Call['options'] = options
  requireAccount(path, json, options.headers)
  const method = (options.method ?? 'GET').toUpperCase()
  const body = json === undefined ? options.body : JSON.stringify(json)
  const send = async (headers: Headers, signal?: AbortSignal): Promise<Reply> => {
    const startedAt = performance.now()
    const endCall = watchConnection(!!options.body)
    try {
      const response = await fetch(buildSettings.apiRoot + path, { ...options, method, headers, body, signal })
      // A response from a cache has an old date.
      if (!/max-age=[1-9]/.test(response.headers.get('Cache-Control') ?? ''))
        noteServerTime(Date.parse(response.headers.get('Date') ?? ''), performance.now() - startedAt)
      const text = await response.text()
      endCall('answered')
      return { status: response.status, text }
    } catch (error) {
      endCall(signal?.aborted && signal.reason?.name !== 'TimeoutError' ? 'dropped' : 'failed')
      throw error
    }
  }
  const sessionId = currentSessionId()
  // Reads are aborted when the user leaves, because the browser would otherwise let the next read of the same address wait for them.
  // Changes are completed.
  const sendRequest = (sessionEnd?: AbortSignal) =>
    withTimeout(timeout, [options.signal, method === 'GET' ? sessionEnd : null], async (signal) => {
      const call: Call = { method, path, options, send, signal, sessionId }
      if (!once) return performAndCheck(call)
      const name = `${method} ${path} ${body ?? ''}`
      return requestOnce({ method, path, name, once, idempotencyKey, signal }, (key) =>
        // A dead connection never responds, so half of the time is left for a second attempt.
        withTimeout(timeout / 2, [signal], (half) =>
          performAndCheck({ ...call, options: { ...options, idempotencyKey: key }, signal: half }),
        ),
      )
    })
  const requestInOrder = (sessionEnd?: AbortSignal) =>
    method === 'GET'
      ? readAfterWrites(path, () => sendRequest(sessionEnd))
      : trackWrite(path, () => sendRequest(sessionEnd), 'fireAndForget' in options)
  // Uploads take minutes, and bring no lists.
  const closeRead = options.body ? () => {} : openRead()
  try {
    return await (hasSession() ? duringSession(requestInOrder) : requestInOrder())
  } finally {
    // Callers apply the response at once, or keep the read open themselves.
    setTimeout(closeRead)
  }
}

/** Uploads a form or file by POST and reports the progress. A proxy's page is returned as a string: see `uploadedJson`. */
export async function apiUpload(path: string, body: XMLHttpRequestBodyInit, options: UploadOptions): Promise<unknown> {
  requireAccount(path, body)
  const call = { method: 'POST', path, options, sessionId: currentSessionId() }
  return duringSession((sessionEnd) =>
    trackWrite(path, () =>
      perform({ ...call, send: (headers) => postWithProgress(buildSettings.apiRoot + path, headers, body, options, sessionEnd) }),
    ),
  )
}

/** The response to an upload as an object. Throws for anything else, because then the server never received the upload. */
export function uploadedJson(response: unknown): Record<string, unknown> {
  if (!isMap(response)) throw new InvalidResponseError('api: the upload was not answered with JSON', isPage(response))
  return response
}
