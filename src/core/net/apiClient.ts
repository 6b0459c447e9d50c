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
import { requestOnce } from './requestOnce'
import { hasSampleId } from './sampleIds'

interface CallOptions extends Omit<RequestInit, 'method'> {
  /** Sent as JSON. Use `body` for everything else. */
  json?: unknown
  /** Total timeout in ms, including repetitions. By default 20 s, or four minutes with a file in `body`. */
  timeout?: number
  /** A refusal may concern another account than the current one, such as a ban of the one that the user signs in to. */
  isForOtherAccount?: boolean
}

/**
 * A request that changes something. If its response is lost, it is repeated with the same idempotency key, so that the server executes it
 * once. For switches such as a like, where each tap is a new choice, see `queuedWrite`.
 */
export interface WriteOptions extends CallOptions {
  method: 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** Whether the response contains what its caller reads. Otherwise, for example for `{}`, it counts as lost. */
  isValidResponse?: (response: unknown) => boolean
  /**
   * For something that the user wants once, however often they tap, such as a gift: after a lost response, the next tap within ten minutes
   * continues the same request. A string is the name of what the user wants, for `useOperation`, and is remembered after a restart. It must
   * contain everything that distinguishes two of them, such as the recipient and the gift.
   */
  once?: true | string
  /** For callers that store the key and repeat the request themselves. With `once`, it is repeated here as well. */
  idempotencyKey?: string
  /** It is sent once, and nobody misses it: it is only relevant now, such as a typing indicator, or will be repeated anyway. */
  fireAndForget?: true
}

export type ApiRequestOptions = (CallOptions & { method?: 'GET' }) | WriteOptions

/** For responses with optional fields: an empty object counts as lost. */
export const hasFields = (response: unknown): boolean => Object.keys(fieldsOf(response)).length > 0

export interface UploadOptions extends UploadProgress {
  idempotencyKey: string
}

/** Headers of a request that is made without the account, although somebody is signed in. */
export const WITHOUT_TOKEN = { Authorization: '' }

interface Call {
  method: string
  path: string
  options: Omit<WriteOptions, 'method'>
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
  const {
    json,
    once,
    idempotencyKey,
    fireAndForget,
    timeout = options.body ? MAX_FILE_MS : MAX_WAIT_MS,
  }: Partial<WriteOptions> = options as WriteOptions
  requireAccount(path, json, options.headers)
  const method = (options.method ?? 'GET').toUpperCase()
  const content = json === undefined ? options.body : JSON.stringify(json)
  const isRepeatedByCaller = fireAndForget || (idempotencyKey && !once)
  const sendBody =
    (body: typeof content) =>
    async (headers: Headers, signal?: AbortSignal): Promise<Reply> => {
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
      const call: Call = { method, path, options, send: sendBody(content), signal, sessionId }
      if (method === 'GET' || isRepeatedByCaller) return performAndCheck(call)
      return requestOnce({ method, path, body: content, once, idempotencyKey, signal }, (key, body) =>
        // A dead connection never responds, so half of the time is left for a second attempt.
        withTimeout(timeout / 2, [signal], (half) =>
          performAndCheck({ ...call, options: { ...options, idempotencyKey: key }, send: sendBody(body), signal: half }),
        ),
      )
    })
  const requestInOrder = (sessionEnd?: AbortSignal) =>
    method === 'GET' ? readAfterWrites(path, () => sendRequest(sessionEnd)) : trackWrite(path, () => sendRequest(sessionEnd), fireAndForget)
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
