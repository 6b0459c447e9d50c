import { buildSettings } from '#/core/build/buildSettings'
import { elapsedSince, noteServerTime, serverNow } from '#/core/clock/serverClock'
import { addBreadcrumb } from '#/core/crash'
import { isNative } from '#/core/device/nativeShell'
import { getLocale } from '#/core/i18n/locale'
import { restartApp } from '#/core/session/restartApp'
import { duringSession, isSessionEnded, onSessionChange, SessionEnded } from '#/core/session/sessionChange'
import { useSessionStore } from '#/core/session/sessionStore'
import {
  adoptStoredTokens,
  currentSessionId,
  getAccessToken,
  getRefreshToken,
  hasSession,
  renewTokens,
  storeTokens,
} from '#/core/session/tokens'
import { isOwnerChangedInOtherTab } from '#/core/storage/persistedStore'
import { abortable } from '#/lib/abortable'
import { newId } from '#/lib/newId'
import { fieldsOf, isMap, textOf } from '#/lib/readFields'
import { MINUTE, pause, SECOND } from '#/lib/time'
import { dedupe } from './dedupe'
import { applyApiErrorEffects, isBannedReply, noteBan } from './errorEffects'
import { openRead } from './openReads'
import { postWithProgress, type Reply, type UploadProgress } from './postWithProgress'
import { watchConnection } from './reachability'
import { readAfterWrites, trackWrite } from './readAfterWrites'
import { namesSample } from './sampleIds'
import { getSocketId } from './socketId'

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

/** Something that the user wants to do once, however often they tap. */
export interface Operation {
  /** Idempotency keys of its requests without a definite response. */
  readonly unanswered: Map<string, Unanswered>
  /** Whether the server has accepted the last of them. */
  isDone: boolean
}
export const newOperation = (): Operation => ({ unanswered: new Map(), isDone: false })

interface Unanswered {
  key: string
  at: number
}

export interface UploadOptions extends UploadProgress, KeyOptions {}

/** The server has answered with an error. */
export class ApiError extends Error {
  /** An earlier response to the same operation was lost, so it may have been done already. */
  isRepeated = false

  constructor(
    readonly status: number,
    readonly body: unknown,
  ) {
    super(`api ${status}`)
  }

  /** See `InvalidResponseError`. */
  get isForeign(): boolean {
    return this.status < 500 && isPage(this.body)
  }

  /** The server's error code, such as `insufficient_balance`. */
  get code(): string | null {
    return textOf(fieldsOf(this.body).error)
  }
}

/** A response that isn't the expected one: a proxy's page, or JSON without the required fields. */
export class InvalidResponseError extends Error {
  constructor(
    message: string,
    /** Somebody between the phone and the server has answered, such as the login page of a hotel's network. */
    readonly isForeign = false,
  ) {
    super(message)
  }
}

/** The phone was offline, so this request hasn't left it. */
export class UnsentError extends Error {
  /** As for `ApiError`. */
  isRepeated = false
}

export interface ClientInfo {
  deviceId?: string
  platform?: string
  channel?: string
  appVersion?: string
  bundle?: string
  osVersion?: string
  model?: string
}

/** Headers of a request that is made without the account, although somebody is signed in. */
export const WITHOUT_TOKEN = { Authorization: '' }

let clientHeaders: [name: string, value: string][] = []

/** Sets the headers that describe this device and build in all later requests. */
export function setClientHeaders(info: ClientInfo): void {
  const headers: [string, string | undefined][] = [
    ['X-Device-Id', info.deviceId],
    ['X-Platform', info.platform],
    ['X-Channel', info.channel],
    ['X-App-Version', info.appVersion],
    ['X-Bundle', info.bundle],
    ['X-OS-Version', info.osVersion],
    ['X-Device-Model', info.model],
  ]
  clientHeaders = headers.filter((header): header is [string, string] => !!header[1])
}

async function buildRequestHeaders(method: string, { headers: callerHeaders, json, idempotencyKey }: Call['options']): Promise<Headers> {
  const headers = new Headers(callerHeaders)
  headers.set('Accept', 'application/json')
  for (const [name, value] of clientHeaders) headers.set(name, value)
  headers.set('Accept-Language', getLocale())
  if (json !== undefined) headers.set('Content-Type', 'application/json')
  if (method !== 'GET' && !headers.has('Idempotency-Key')) headers.set('Idempotency-Key', idempotencyKey ?? newId())
  const token = await getAccessToken()
  if (token && !headers.has('Authorization')) headers.set('Authorization', `Bearer ${token}`)
  if (!headers.get('Authorization')) headers.delete('Authorization')
  const socketId = getSocketId()
  if (socketId) headers.set('X-Socket-Id', socketId)
  return headers
}

function parseReplyBody(text: string): unknown {
  if (!text) return null
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** A page of a proxy or captive portal. The server itself always answers with JSON. */
const isPage = (value: unknown): boolean => typeof value === 'string' && value.trimStart().startsWith('<')

interface Call {
  method: string
  path: string
  options: CallOptions & Partial<OnceOptions>
  send: (headers: Headers, signal?: AbortSignal) => Promise<Reply>
  signal?: AbortSignal
  /** The user session in which the request was made. */
  sessionId: number
  /** The result of a request with `once`. */
  reply?: Promise<unknown>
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
  const wasOffline = isOffline()
  try {
    response = await send(headers, signal)
  } catch (error) {
    addBreadcrumb('net', `${method} ${path} no connection`)
    failedAt = performance.now()
    throw wasOffline && isOffline() && !signal?.aborted ? new UnsentError('api: offline', { cause: error }) : error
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
  if (saysNo(error)) refusedAt = performance.now()
  else failedAt = performance.now()
  throw error
}

/** When a request was last refused for good, and when one last failed in another way. */
let refusedAt = Number.NEGATIVE_INFINITY
let failedAt = Number.NEGATIVE_INFINITY
/** Whether requests have failed since then, and all of them because the server has refused them. */
export const wereOnlyRefused = (since: number): boolean => refusedAt >= since && failedAt < since

/** Statuses of an expired session, a timeout, or a rate limit. They don't say that the request itself was refused. */
const RETRYABLE_STATUSES = [401, 408, 425, 429]
const TOO_LARGE = 413
const TOO_MANY_REQUESTS = 429

// Proxies also limit the size of requests, and answer with their own page.
const saysNo = ({ status, body }: ApiError) =>
  status === TOO_LARGE || (status < 500 && !RETRYABLE_STATUSES.includes(status) && !isPage(body))

/**
 * Whether the server has refused the request for good. After any other error it may have been executed, perhaps in an earlier attempt whose
 * response was lost, and must be repeated with the same key. All callers that need to know this use this function.
 */
export const isRefusal = (error: unknown): error is ApiError => error instanceof ApiError && saysNo(error)

/** A rate limit. Only for screens that must explain it; it doesn't decide anything about the request. */
export const isRateLimited = (error: unknown): boolean =>
  error instanceof ApiError && error.status === TOO_MANY_REQUESTS && !isPage(error.body)

/** After this time, the same tap is a new operation, also in a sheet that was opened again (`useOperation`). */
export const SAME_OPERATION_MS = 10 * MINUTE
/** Keys of requests with `once: 'ever'`. */
const latest = newOperation()
onSessionChange(() => latest.unanswered.clear())

/** By path: the latest PUT or DELETE. An earlier one isn't repeated after it, because that would undo it, and has the same result. */
const latestPuts = new Map<string, Call>()

/** Pauses in ms before a request is repeated after a lost response. */
const PAUSES = [300, 1500]
const isOffline = () => typeof navigator === 'object' && navigator.onLine === false

async function performOnce(call: Call, name: string, operation: Operation, wait: number): Promise<unknown> {
  const { unanswered } = operation
  operation.isDone = false
  const known = unanswered.get(name)
  const isSame = known && (unanswered !== latest.unanswered || elapsedSince(known.at) < SAME_OPERATION_MS)
  const idempotencyKey = call.options.idempotencyKey ?? (isSame ? known.key : newId())
  let isRepeated = known?.key === idempotencyKey
  const settle = () => {
    // After a double tap, the second response may find the next operation here.
    if (unanswered.get(name)?.key === idempotencyKey) unanswered.delete(name)
  }
  const { method, path } = call
  // A PATCH may concern other fields.
  const replaces = method === 'PUT' || method === 'DELETE'
  if (replaces) latestPuts.set(path, call)
  let value: unknown
  for (let tries = 0; ; tries++) {
    // Otherwise the next user's tap would find this key.
    if (call.sessionId !== currentSessionId()) throw new SessionEnded()
    if (replaces && latestPuts.get(path) !== call) return latestPuts.get(path)!.reply
    unanswered.set(name, { key: idempotencyKey, at: serverNow() })
    try {
      // A dead connection never responds, so half of the time is left for a second attempt.
      value = await within(wait / 2, [call.signal], (signal) => perform({ ...call, options: { ...call.options, idempotencyKey }, signal }))
      if (!isPage(value) && call.options.isValidResponse!(value)) {
        settle()
        operation.isDone = true
        if (isRepeated) tellRepeated(call.sessionId)
        return value
      }
    } catch (error) {
      if (error instanceof ApiError || error instanceof UnsentError) error.isRepeated = isRepeated
      // No earlier response was lost, so the request wasn't executed, and repeating it at once would hit the limit again.
      const isPutOff = !isRepeated && error instanceof ApiError && error.status === TOO_MANY_REQUESTS
      if (isRefusal(error) || isPutOff || (error instanceof UnsentError && !isRepeated)) settle()
      const isLost = !isRefusal(error) && !isPutOff && !isSessionEnded(error) && !(error instanceof ApiError && error.status === 401)
      if (!isLost || tries === PAUSES.length || call.signal?.aborted || isOffline()) throw error
    }
    if (tries === PAUSES.length) return noAnswer(call, value)
    isRepeated = true
    await pause(PAUSES[tries]!)
  }
}

const readers = new Set<() => unknown>()
/** Registers a function that refreshes balances. The repetition of a lost response contains outdated balances, so this runs after it. */
export const onResponseLost = (read: () => unknown): void => void readers.add(read)
const tellRepeated = (sessionId: number) => {
  // Runs after the caller has applied the old balances.
  setTimeout(() => {
    if (sessionId === currentSessionId()) for (const read of readers) read()
  })
}

const MAX_WAIT_MS = 20 * SECOND
const MAX_FILE_MS = 4 * MINUTE

/** Rejects after a timeout, or when one of the outer signals aborts. */
async function within<T>(ms: number, outer: (AbortSignal | null | undefined)[], work: (signal: AbortSignal) => Promise<T>): Promise<T> {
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

function noAnswer({ method, path }: Call, response: unknown): never {
  failedAt = performance.now()
  addBreadcrumb('net', `${method} ${path} no answer`)
  throw new InvalidResponseError(`api: no answer in the reply at ${path}`, isPage(response))
}

/** Signing in, what the app itself needs, and GIFs for comments on samples. Every other call is about the user's account. */
const FOR_ANYONE = /^\/(auth|app|ads|crash|gifs)\b/

/** Throws without an account, and for sample people and posts, which the server doesn't know. `failureOf` then returns `account`. */
function needAccount(path: string, body: unknown, headers?: HeadersInit): void {
  const isOpen = FOR_ANYONE.test(path) || new Headers(headers).has('Authorization')
  if (!hasSession() && !isOpen) throw new ApiError(401, { error: 'account' })
  if (namesSample(path, body instanceof FormData ? [...body.values()] : body)) throw new ApiError(400, { error: 'account' })
}

/**
 * Returns the parsed response. Throws `ApiError` if the server refuses, `SessionEnded` if the user has signed out, and the platform's own
 * error if there was no response.
 */
export async function apiRequest(path: string, options: ApiRequestOptions = {}): Promise<unknown> {
  const { json, once, timeout = options.body ? MAX_FILE_MS : MAX_WAIT_MS }: Call['options'] = options
  needAccount(path, json, options.headers)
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
  const ask = (left?: AbortSignal) =>
    within(timeout, [options.signal, method === 'GET' ? left : null], async (signal) => {
      const call: Call = { method, path, options, send, signal, sessionId }
      if (once) {
        call.reply = performOnce(call, `${method} ${path} ${body ?? ''}`, once === 'ever' ? latest : once, timeout)
        return call.reply
      }
      const value = await perform(call)
      return isPage(value) ? noAnswer(call, value) : value
    })
  const work = (left?: AbortSignal) =>
    method === 'GET' ? readAfterWrites(path, () => ask(left)) : trackWrite(path, () => ask(left), 'fireAndForget' in options)
  // Uploads take minutes, and bring no lists.
  const closeRead = options.body ? () => {} : openRead()
  try {
    return await (hasSession() ? duringSession(work) : work())
  } finally {
    // Callers apply the response at once, or keep the read open themselves.
    setTimeout(closeRead)
  }
}

/** Uploads a form or file by POST and reports the progress. A proxy's page is returned as a string: see `uploadedJson`. */
export async function apiUpload(path: string, body: XMLHttpRequestBodyInit, options: UploadOptions): Promise<unknown> {
  needAccount(path, body)
  const call = { method: 'POST', path, options, sessionId: currentSessionId() }
  return duringSession((left) =>
    trackWrite(path, () =>
      perform({ ...call, send: (headers) => postWithProgress(buildSettings.apiRoot + path, headers, body, options, left) }),
    ),
  )
}

/** The response to an upload as an object. Throws for anything else, because then the server never received the upload. */
export function uploadedJson(response: unknown): Record<string, unknown> {
  if (!isMap(response)) throw new InvalidResponseError('api: the upload was not answered with JSON', isPage(response))
  return response
}

/** Whether there is a newer access token than the refused one, or a refresh produces one. */
async function renewed(refused: string): Promise<boolean> {
  const token = await getAccessToken()
  return token !== null && (refused !== `Bearer ${token}` || (await refreshTokens()))
}

/** Interval at which the stored tokens are checked for another tab's refresh. */
const OTHER_TAB_MS = SECOND / 2

/** Refreshes the tokens once for all concurrent callers. True if there is a new token. */
export const refreshTokens = dedupe(refresh)

/** Other browser tabs share the tokens, and a refresh token works once, so tabs take turns if the browser supports locks. */
const turns = typeof navigator === 'object' ? navigator.locks : undefined
const mayHaveOtherTabs = typeof navigator === 'object' && !isNative

/** If another user has signed in in another tab, the stored data is theirs, so this tab restarts. */
function isOthersNow(): boolean {
  if (!isOwnerChangedInOtherTab()) return false
  restartApp()
  return true
}

async function refresh(): Promise<boolean> {
  if (!turns) return renew()
  // A tab that the browser has suspended may hold the lock for hours.
  return turns.request('kv.refresh', { signal: AbortSignal.timeout(MAX_WAIT_MS) }, renew).catch(() => false)
}

async function renew(): Promise<boolean> {
  if (isOthersNow()) return false
  if (adoptStoredTokens()) return true
  const refreshToken = await getRefreshToken()
  if (!refreshToken) return false
  try {
    const response = await fetch(`${buildSettings.apiRoot}/auth/refresh`, {
      method: 'POST',
      headers: [...clientHeaders, ['Accept', 'application/json'], ['Content-Type', 'application/json']],
      body: JSON.stringify({ refresh_token: refreshToken }),
      // All requests with the old token wait for this one.
      signal: AbortSignal.timeout(MAX_WAIT_MS),
    })
    const body = parseReplyBody(await response.text())
    const pair = fieldsOf(response.ok ? body : null)
    const token = textOf(pair.token)
    // The user has signed in or out meanwhile, so the response belongs to obsolete tokens.
    if ((await getRefreshToken()) !== refreshToken) return (await getAccessToken()) !== null
    if (isOthersNow()) return false
    // The ban screen explains it, so the account stays on the phone.
    if (noteBan(body)) return false
    if (token) renewTokens({ token, refresh_token: textOf(pair.refresh_token) })
    else if ((response.status === 401 || response.status === 403) && !isPage(body)) {
      // Without locks, the response to another tab may still be pending.
      for (let looks = mayHaveOtherTabs && !turns ? MAX_WAIT_MS / OTHER_TAB_MS : 0; ; looks--) {
        if ((await getRefreshToken()) !== refreshToken) return hasSession()
        if (isOthersNow()) return false
        if (adoptStoredTokens()) return true
        if (looks <= 0) break
        await pause(OTHER_TAB_MS)
      }
      await signOutLocally()
    }
    return !!token
  } catch {
    return false
  }
}

async function signOutLocally(): Promise<void> {
  await storeTokens()
  useSessionStore.setState({ userId: null, identity: null, username: null, guestAt: null, endedAt: serverNow() })
}
