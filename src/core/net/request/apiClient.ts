import { buildSettings } from '#/core/build/buildSettings'
import { noteServerTime } from '#/core/clock/serverClock'
import { addBreadcrumb } from '#/core/crash'
import { duringSession, SessionEnded } from '#/core/session/sessionChange'
import { currentSessionId, hasSession } from '#/core/session/tokens'
import { abortable } from '#/lib/abortable'
import { type Fields, fieldsOf, isMap } from '#/lib/readFields'
import { MINUTE, SECOND } from '#/lib/time'
import { hasNetwork, watchConnection } from '../connection/reachability'
import { ApiError, InvalidResponseError, isRefusal, UnsentError } from './apiErrors'
import { applyApiErrorEffects, isBannedReply } from './errorEffects'
import { postWithProgress, type Reply, type UploadProgress } from './postWithProgress'
import { renewed } from './refreshTokens'
import { isPage, parseReplyBody } from './replyBody'
import { buildRequestHeaders } from './requestHeaders'
import { afterEarlierChanges, repeatUntilAnswered } from './requestOnce'
import { noteRequestTime } from './responseAge'
import { hasSampleId } from './sampleIds'
import { noteChange, readCurrent, type Topic, trackWrite } from './topics'

interface CallOptions extends Omit<RequestInit, 'method'> {
  /** Sent as JSON. Use `body` for everything else. */
  json?: unknown
  /** How long to wait for a response, in ms. Default: 20 s, or four minutes with a file in `body`. Changes are repeated after half of it. */
  timeout?: number
  /** A refusal may concern another account than the current one, such as a ban of the one that the user signs in to. */
  isForOtherAccount?: boolean
}

interface ReadOptions extends CallOptions {
  method?: 'GET'
  /** What the response contains. If the user changes that meanwhile, it is read again. Default: anything that a write may change. */
  reads?: readonly Topic[]
}

interface ChangeOptions extends CallOptions {
  method: 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** Whether the response contains what its caller reads. Otherwise, for example for `{}`, it counts as lost. */
  isValidResponse?: (response: unknown) => boolean
  /**
   * For something that the user wants once, however often they tap, such as a gift: after a lost response, the next tap within ten minutes
   * continues the same request. A string is the name of what the user wants, for the sheet that tells them (`useOperation`), and is remembered
   * for a week. It must contain everything that distinguishes two of them, such as the recipient and the gift.
   */
  once?: true | string
  /** For callers that store the key and repeat the request themselves. With `once`, it is repeated here as well. */
  idempotencyKey?: string
  /** When the user made the change, as `performance.now()`, if it has waited. */
  madeAt?: number
}

/**
 * A request that changes something. If its response is lost, it is repeated with the same idempotency key, so that the server executes it
 * once. For switches such as a like, where each tap is a new choice, see `queuedWrite`.
 */
export interface WriteOptions extends ChangeOptions {
  /** What it changes of all that reads name. No response without the change reaches its caller from then on. */
  changes: readonly Topic[]
}

/** It is sent once, and nobody misses it: it is only relevant now, such as a typing indicator, or will be repeated anyway. */
interface PassingOptions extends ChangeOptions {
  fireAndForget: true
  changes?: readonly Topic[]
}

export type ApiRequestOptions = ReadOptions | WriteOptions | PassingOptions

/** For responses with optional fields: an empty object counts as lost. */
export const hasFields = (response: unknown): boolean => Object.keys(fieldsOf(response)).length > 0

export interface UploadOptions extends UploadProgress {
  idempotencyKey: string
  changes: readonly Topic[]
}

/** Headers of a request that is made without the account, although somebody is signed in. */
export const WITHOUT_TOKEN = { Authorization: '' }

/** A request with the options of its caller. */
interface Call extends Partial<Omit<PassingOptions, 'method'>>, Pick<ReadOptions, 'reads'> {
  method: string
  path: string
  /** The user session in which it was made. Null: without an account, so it continues when the phone gets one. */
  sessionId: number | null
}

const MAX_WAIT_MS = 20 * SECOND
const MAX_FILE_MS = 4 * MINUTE

/**
 * The way of a request. Its steps follow below and in `requestOnce.ts`, in the same order. Returns the parsed response. Throws `ApiError` if
 * the server refuses, `SessionEnded` if the user has signed out, and the platform's own error if there was no response.
 */
export async function apiRequest(path: string, options: ApiRequestOptions = {}): Promise<unknown> {
  const { method = 'GET', json, once, idempotencyKey, fireAndForget, reads, changes = [], madeAt }: Partial<Call> = options
  const body = json === undefined ? options.body : JSON.stringify(json)
  const { timeout = options.body ? MAX_FILE_MS : MAX_WAIT_MS } = options
  const sessionId = hasSession() ? currentSessionId() : null
  const call = { ...options, method, path, body, timeout, sessionId }
  // A dead connection never responds, so half of the time is left for a second attempt.
  const sendUntilAnswered = () => repeatUntilAnswered(call, (operation) => sendOnce({ ...call, ...operation, timeout: timeout / 2 }))

  const sendCall = (sessionEnd?: AbortSignal) => {
    // Reads are aborted when the user leaves, because the browser would otherwise let the next read of the same address wait for them.
    if (method === 'GET') return sendOnce(call, sessionEnd)
    if (fireAndForget || (idempotencyKey && !once)) return sendOnce(call)
    return method === 'POST' ? sendUntilAnswered() : afterEarlierChanges(call, sendUntilAnswered)
  }

  const run = (sessionEnd?: AbortSignal) => {
    const send = async () => {
      const requestedAt = performance.now()
      const response = await sendCall(sessionEnd)
      noteRequestTime(response, requestedAt)
      return response
    }
    return method === 'GET' ? readCurrent(send, reads) : trackWrite(send, changes, madeAt)
  }

  requireAccount(path, json, options.headers)
  return sessionId === null ? run() : duringSession(run)
}

/** Uploads a form or file by POST and reports the progress. It has as much time as it needs, and its caller repeats it. */
export async function apiUpload(path: string, body: XMLHttpRequestBodyInit, options: UploadOptions): Promise<Fields> {
  const { idempotencyKey } = options
  const call = { method: 'POST', path, idempotencyKey, isValidResponse: isMap, sessionId: currentSessionId() }
  requireAccount(path, body)
  const response = await duringSession((sessionEnd) =>
    exchange(call, (headers) => postWithProgress(buildSettings.apiRoot + path, headers, body, options, sessionEnd)),
  )
  noteChange(...options.changes)
  return response as Fields
}

/** Signing in, what the app itself needs, and GIFs for comments on samples. Every other call is about the user's account. */
const FOR_ANYONE = /^\/(auth|app|ads|crash|gifs)\b/

/** Throws without an account, and for sample people and posts, which the server doesn't know. `failureOf` then returns `account`. */
function requireAccount(path: string, body: unknown, headers?: HeadersInit): void {
  const isOpen = FOR_ANYONE.test(path) || new Headers(headers).has('Authorization')
  if (!hasSession() && !isOpen) throw new ApiError(401, { error: 'account' })
  if (hasSampleId(path, body instanceof FormData ? [...body.values()] : body)) throw new ApiError(400, { error: 'account' })
}

/** Makes one attempt, which ends after the call's `timeout`. */
async function sendOnce(call: Call, sessionEnd?: AbortSignal): Promise<unknown> {
  const limit = new AbortController()
  const timer = setTimeout(() => limit.abort(new DOMException('no answer', 'TimeoutError')), call.timeout)
  for (const outer of [call.signal, sessionEnd]) {
    const giveUp = () => limit.abort(outer?.reason)
    if (outer?.aborted) giveUp()
    outer?.addEventListener('abort', giveUp, { signal: limit.signal })
  }
  try {
    const reply = exchange(call, (headers) => fetchReply(call.path, { ...call, headers, signal: limit.signal }))
    return await abortable(reply, limit.signal)
  } finally {
    clearTimeout(timer)
    limit.abort()
  }
}

async function fetchReply(path: string, request: RequestInit): Promise<Reply> {
  const startedAt = performance.now()
  const endCall = watchConnection(request.body instanceof FormData)
  try {
    const response = await fetch(buildSettings.apiRoot + path, request)
    // A response from a cache has an old date.
    if (!/max-age=[1-9]/.test(response.headers.get('Cache-Control') ?? ''))
      noteServerTime(Date.parse(response.headers.get('Date') ?? ''), performance.now() - startedAt)
    const text = await response.text()
    endCall(isPage(text) ? 'failed' : 'answered')
    return { status: response.status, text }
  } catch (error) {
    const { aborted, reason } = request.signal ?? {}
    endCall(aborted && reason?.name !== 'TimeoutError' ? 'dropped' : 'failed')
    throw error
  }
}

/** Sends a request with its headers, and again if the access token has expired. Throws unless the server has accepted it. */
async function exchange(call: Call, send: (headers: Headers) => Promise<Reply>, isFirst = true): Promise<unknown> {
  const { method, path, sessionId } = call
  const headers = await buildRequestHeaders(method, call)
  const token = headers.get('Authorization')
  const hasUserLeft = () => sessionId !== null && sessionId !== currentSessionId()
  if (hasUserLeft()) throw new SessionEnded()

  const wasOffline = !hasNetwork()
  const { status, text } = await send(headers).catch((error) => {
    const isUnsent = wasOffline && !hasNetwork() && !call.signal?.aborted
    throw noteFailure(call, isUnsent ? new UnsentError('api: offline', { cause: error }) : error)
  })
  const body = parseReplyBody(text)
  if (status >= 200 && status < 300) {
    if (hasUserLeft()) throw new SessionEnded()
    if (isPage(body) || call.isValidResponse?.(body) === false)
      throw noteFailure(call, new InvalidResponseError(`api: no answer in the reply at ${path}`, isPage(body)))
    for (const listener of listeners) listener(method, path)
    return body
  }

  /** With a token of its own, the response says nothing about the signed-in user. */
  const isAside = new Headers(call.headers).has('Authorization')
  // The first attempt may have been executed, so the repetition uses the same key.
  if (status === 401 && isFirst && token && !isAside && !isBannedReply(body) && (await renewed(token)))
    return exchange({ ...call, idempotencyKey: headers.get('Idempotency-Key') ?? undefined }, send, false)
  if (!isAside && !hasUserLeft() && !call.isForOtherAccount)
    applyApiErrorEffects(status, body, headers.get('Idempotency-Key'), !call.fireAndForget)
  throw noteFailure(call, new ApiError(status, body))
}

const listeners = new Set<(method: string, path: string) => unknown>()
/** Calls `listener` for every successful request. Returns a function that stops this. */
export function onRequestSucceeded(listener: (method: string, path: string) => unknown): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** When a request was last refused for good, and when one last failed in another way. */
let refusedAt = Number.NEGATIVE_INFINITY
let failedAt = Number.NEGATIVE_INFINITY
/** Whether requests have failed since then, and all of them because the server has refused them. */
export const hasOnlyRefusals = (since: number): boolean => refusedAt >= since && failedAt < since

function noteFailure({ method, path }: Call, error: Error): Error {
  addBreadcrumb('net', `${method} ${path} ${error instanceof ApiError ? error.status : error.message}`)
  if (isRefusal(error)) refusedAt = performance.now()
  else failedAt = performance.now()
  return error
}
