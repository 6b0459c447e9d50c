import { isNative } from '#/core/device/nativeShell'
import { buildSettings } from '#/lib/buildSettings'
import { addBreadcrumb } from '#/lib/crash'
import { isOwnerElsewhere } from '#/lib/keptStore'
import { newId } from '#/lib/newId'
import { fieldsOf, textOf } from '#/lib/readFields'
import { MINUTE, pause, SECOND } from '#/lib/time'
import { getLocale } from '#/ui/i18n/locale'
import { applyApiErrorEffects, isBannedReply } from './errorEffects'
import { changing, reading } from './freshLists'
import { followCall } from './line'
import { postWithProgress, type Reply, type UploadProgress } from './postWithProgress'
import { restartApp } from './restartApp'
import { elapsedSince, noteServerTime, serverNow } from './serverClock'
import { useSessionStore } from './sessionStore'
import { sharedRead } from './sharedRead'
import { getSocketId } from './socketId'
import { currentVisit, getAccessToken, getRefreshToken, hasSession, renewTokens, storeTokens, takeKeptPair } from './tokens'
import { isVisitOver, onVisit, VisitOver, whileHere } from './visit'

interface CallOptions extends Omit<RequestInit, 'method'> {
  /** Sent as JSON; `body` is for everything else. */
  json?: unknown
  /** How long an answer may take, in ms, with all repetitions. Unless told: 20 s, and four minutes with a file in the `body`. */
  wait?: number
}

interface OnceOptions {
  /**
   * For what spends, claims, creates or signs in: the server does it once. A lost reply is asked for again with the same key, by itself and
   * when the person taps again. Which tap means the same depends on what can be meant:
   * - `'ever'`: nobody can want it a second time, such as a claim, a name, a code. The same call within some minutes is the same deed.
   * - a `Deed`: it can be repeated on purpose, such as a gift or a swap. A sheet holds one (`useDeed`); a `newDeed()` made with the call is
   *   for what may as well be asked for anew.
   * Not for switches such as a like, where a repeated tap is a new wish: see `deedKind`.
   */
  once: 'ever' | Deed
  /**
   * Whether the reply holds what its caller reads in it. One without that, such as `{}`, is a lost one, and is asked for again. Whoever reads
   * nothing says so: `anyReply`.
   */
  isAnswer: (reply: unknown) => boolean
  idempotencyKey?: string
}

interface KeyOptions {
  /** The same key again makes the server give its first reply again. Whoever has one keeps it, and asks until there is an answer. */
  idempotencyKey: string
}

interface LosableOptions {
  /** Sent but once. Nobody misses it where that fails: it belongs to its moment, such as that somebody types, or is told again anyway. */
  mayBeLost: true
}

/** What becomes of a change whose one call fails. */
export type Fate = OnceOptions | KeyOptions | LosableOptions

export type WriteOptions = CallOptions & { method: 'POST' | 'PUT' | 'PATCH' | 'DELETE' } & Fate
export type ApiRequestOptions = (CallOptions & { method?: 'GET' }) | WriteOptions

/** For what the server may answer with nothing: that it has answered is enough. */
export const anyReply = (): boolean => true
/** For what is read where it is there: an answer that says nothing at all is none. */
export const isTold = (reply: unknown): boolean => Object.keys(fieldsOf(reply)).length > 0

/** What the person means to do once, however often they tap. */
export interface Deed {
  /** The keys of its calls without a definite answer. */
  readonly unanswered: Map<string, Unanswered>
  /** The server has taken the last of them. */
  isDone: boolean
}
export const newDeed = (): Deed => ({ unanswered: new Map(), isDone: false })

interface Unanswered {
  key: string
  at: number
}

export interface UploadOptions extends UploadProgress, KeyOptions {}

/** The server has answered, and its answer is no. */
export class ApiError extends Error {
  /** Before this one, an answer to the same deed was lost: it may be done already. */
  isRepeated = false

  constructor(
    readonly status: number,
    readonly body: unknown,
  ) {
    super(`api ${status}`)
  }

  /** The server's own word for it, such as `insufficient_balance`. */
  get code(): string | null {
    const error = this.body && typeof this.body === 'object' && 'error' in this.body ? this.body.error : null
    return typeof error === 'string' ? error : null
  }
}

/** Something has come back, and it isn't what was asked for: a page of somebody on the way, or a reply without what it should hold. */
export class UnusableReply extends Error {}

export interface ClientInfo {
  deviceId?: string
  platform?: string
  channel?: string
  appVersion?: string
  bundle?: string
  osVersion?: string
  model?: string
}

let clientHeaders: [name: string, value: string][] = []

/** What every later call tells of this device and build. */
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

async function buildRequestHeaders(method: string, { headers: own, json, idempotencyKey }: Call['options']): Promise<Headers> {
  const headers = new Headers(own)
  headers.set('Accept', 'application/json')
  for (const [name, value] of clientHeaders) headers.set(name, value)
  headers.set('Accept-Language', getLocale())
  if (json !== undefined) headers.set('Content-Type', 'application/json')
  if (method !== 'GET' && method !== 'HEAD' && !headers.has('Idempotency-Key')) headers.set('Idempotency-Key', idempotencyKey ?? newId())
  const token = await getAccessToken()
  if (token && !headers.has('Authorization')) headers.set('Authorization', `Bearer ${token}`)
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

/** A page of somebody on the way, such as a hotel's sign-in or a filter: the server itself speaks JSON. */
const isPage = (value: unknown): boolean => typeof value === 'string' && value.trimStart().startsWith('<')

interface Call {
  method: string
  path: string
  options: CallOptions & Partial<OnceOptions>
  send: (headers: Headers, signal?: AbortSignal) => Promise<Reply>
  signal?: AbortSignal
  /** During which it was asked for. */
  visit: number
}

const hearers = new Set<(method: string, path: string) => unknown>()
/** Hears of every call that the server has taken. Gives what ends it. */
export function afterCall(hear: (method: string, path: string) => unknown): () => void {
  hearers.add(hear)
  return () => hearers.delete(hear)
}

async function perform(call: Call, isFirst = true): Promise<unknown> {
  const { method, path, options, send, signal, visit } = call
  const headers = await buildRequestHeaders(method, options)
  const sentAs = headers.get('Authorization')
  const isForOther = () => sentAs !== null && visit !== currentVisit()
  /** With a token of its own, its answer says nothing about who is here. */
  const isAside = new Headers(options.headers).has('Authorization')
  if (isForOther()) throw new VisitOver()
  let reply: Reply
  try {
    reply = await send(headers, signal)
  } catch (error) {
    addBreadcrumb('net', `${method} ${path} — شبکه`)
    throw error
  }
  const { status } = reply
  const body = parseReplyBody(reply.text)
  if (status >= 200 && status < 300) {
    if (isForOther()) throw new VisitOver()
    for (const hear of hearers) hear(method, path)
    return body
  }
  addBreadcrumb('net', `${method} ${path} ${status}`)

  if (
    status === 401 &&
    isFirst &&
    sentAs &&
    !isAside &&
    !isBannedReply(body) &&
    !isForOther() &&
    (await heeding(signal, renewed(sentAs))) &&
    !isForOther()
  ) {
    // The first attempt may have done its work after all: the same key keeps it from being done twice.
    const idempotencyKey = headers.get('Idempotency-Key') ?? undefined
    return perform({ ...call, options: { ...options, idempotencyKey } }, false)
  }
  if (!isAside && !isForOther()) applyApiErrorEffects(status, body)
  throw new ApiError(status, body)
}

/** Of a session that has ended, a call that was too slow, or one that comes too soon: none says anything about what was asked for. */
const NOT_FOR_GOOD = [401, 408, 425, 429]
const TOO_LARGE = 413
const TOO_SOON = 429

// What stands before the server measures too, and says so with a page of its own.
const saysNo = ({ status, body }: ApiError) => status === TOO_LARGE || (status < 500 && !NOT_FOR_GOOD.includes(status) && !isPage(body))

/**
 * The server has said no for good. After anything else what was asked for may be done, perhaps by an earlier try whose answer was lost: it is
 * asked for again with the same key. Everybody who must know asks here.
 */
export const isRefusal = (error: unknown): error is ApiError => error instanceof ApiError && saysNo(error)

/** The server counts, and says "not now". Only for a screen that has to say so: for what was asked this decides nothing. */
export const isTooSoon = (error: unknown): boolean => error instanceof ApiError && error.status === TOO_SOON && !isPage(error.body)

/** Who taps again after that means another deed. */
const SAME_DEED_MS = 10 * MINUTE
/** Of what can be done but once `ever`. */
const latest = newDeed()
onVisit(() => latest.unanswered.clear())

/**
 * By address: the key of the last call that says how something is to be, which is all but a POST. An earlier choice isn't asked for again over a
 * later one.
 */
const lastWords = new Map<string, string>()

/** Before a lost reply is asked for again, in ms. */
const PAUSES = [300, 1500]
const isOffline = () => typeof navigator === 'object' && navigator.onLine === false

async function performOnce(call: Call, name: string, deed: Deed, wait: number): Promise<unknown> {
  const { unanswered } = deed
  deed.isDone = false
  const known = unanswered.get(name)
  const isSame = known && (unanswered !== latest.unanswered || elapsedSince(known.at) < SAME_DEED_MS)
  const idempotencyKey = call.options.idempotencyKey ?? (isSame ? known.key : newId())
  let isRepeated = known?.key === idempotencyKey
  const settle = () => {
    // After two quick taps the later answer may find the next deed here.
    if (unanswered.get(name)?.key === idempotencyKey) unanswered.delete(name)
  }
  const { method, path } = call
  if (method !== 'POST') lastWords.set(path, idempotencyKey)
  for (let tries = 0; ; tries++) {
    // Its key would be found by the next person's tap.
    if (call.visit !== currentVisit()) throw new VisitOver()
    if (method !== 'POST' && lastWords.get(path) !== idempotencyKey) return noAnswer(call)
    unanswered.set(name, { key: idempotencyKey, at: serverNow() })
    try {
      // A connection that died on the way says nothing: half of the time is left for another one.
      const value = await within(wait / 2, [call.signal], (signal) =>
        perform({ ...call, options: { ...call.options, idempotencyKey }, signal }),
      )
      if (!isPage(value) && (call.options.isAnswer?.(value) ?? true)) {
        settle()
        deed.isDone = true
        if (isRepeated) tellRepeated(call.visit)
        return value
      }
    } catch (error) {
      if (error instanceof ApiError) error.isRepeated = isRepeated
      // Nothing was lost before, so that nothing is done, and asking at once would only be too soon again.
      const isPutOff = !isRepeated && error instanceof ApiError && error.status === TOO_SOON
      if (isRefusal(error) || isPutOff) settle()
      const isLost = !isRefusal(error) && !isPutOff && !isVisitOver(error) && !(error instanceof ApiError && error.status === 401)
      if (!isLost || tries === PAUSES.length || call.signal?.aborted || isOffline()) throw error
    }
    if (tries === PAUSES.length) return noAnswer(call)
    isRepeated = true
    await pause(PAUSES[tries]!)
  }
}

const readers = new Set<() => unknown>()
/**
 * For who shows balances. The server gives its first reply again where that was lost, with the balances of then: after such an answer this
 * runs, to read them afresh.
 */
export const afterLostReply = (read: () => unknown): void => void readers.add(read)
const tellRepeated = (visit: number) => {
  // Whoever asked takes the old ones over first.
  setTimeout(() => {
    if (visit === currentVisit()) for (const read of readers) read()
  })
}

const LONGEST_WAIT_MS = 20 * SECOND
const LONGEST_FILE_MS = 4 * MINUTE

/** Gives up after so long, or when the caller does. */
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

/** Work that others share goes on without whoever gives up. */
const heeding = <T>(signal: AbortSignal | undefined, work: Promise<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    const giveUp = () => reject(signal?.reason)
    if (signal?.aborted) giveUp()
    signal?.addEventListener('abort', giveUp)
    work.then(resolve, reject).finally(() => signal?.removeEventListener('abort', giveUp))
  })

function noAnswer({ method, path }: Call): never {
  addBreadcrumb('net', `${method} ${path} — بی‌پاسخ`)
  throw new UnusableReply(`api: no answer in the reply at ${path}`)
}

/**
 * The parsed reply. Throws `ApiError` when the server refuses, `VisitOver` when whoever asked has left, and the platform's own error when
 * nothing came back.
 */
export async function apiRequest(path: string, options: ApiRequestOptions = {}): Promise<unknown> {
  const {
    json,
    idempotencyKey: _,
    isAnswer: __,
    once,
    wait = options.body ? LONGEST_FILE_MS : LONGEST_WAIT_MS,
    signal: givenUp,
    ...rest
  }: Call['options'] = options
  const method = (options.method ?? 'GET').toUpperCase()
  const body = json === undefined ? rest.body : JSON.stringify(json)
  const send = async (headers: Headers, signal?: AbortSignal): Promise<Reply> => {
    const startedAt = performance.now()
    const line = followCall()
    try {
      const reply = await fetch(buildSettings.apiRoot + path, { ...rest, method, headers, body, signal })
      // A reply that may come from a cache carries the time of another day.
      if (!/max-age=[1-9]/.test(reply.headers.get('Cache-Control') ?? ''))
        noteServerTime(Date.parse(reply.headers.get('Date') ?? ''), performance.now() - startedAt)
      const text = await reply.text()
      line.end('answered')
      return { status: reply.status, text }
    } catch (error) {
      line.end(signal?.aborted && signal.reason?.name !== 'TimeoutError' ? 'dropped' : 'failed')
      throw error
    }
  }
  const visit = currentVisit()
  // What was only to be read need not come any more: a browser would keep the next one who reads the same waiting for it. A deed is done.
  const ask = (left?: AbortSignal) =>
    within(wait, [givenUp, method === 'GET' ? left : null], async (signal) => {
      const call = { method, path, options, send, signal, visit }
      if (once) return performOnce(call, `${method} ${path} ${body ?? ''}`, once === 'ever' ? latest : once, wait)
      const value = await perform(call)
      return isPage(value) ? noAnswer(call) : value
    })
  const work = (left?: AbortSignal) => (method === 'GET' ? reading : changing)(path, () => ask(left))
  return hasSession() ? whileHere(work) : work()
}

/** Sends a form or file by POST and tells how far it is. A page that some proxy answers comes back as text: see `uploadedJson`. */
export function apiUpload(path: string, body: XMLHttpRequestBodyInit, options: UploadOptions): Promise<unknown> {
  const call = { method: 'POST', path, options: { idempotencyKey: options.idempotencyKey }, visit: currentVisit() }
  return whileHere((left) =>
    perform({ ...call, send: (headers) => postWithProgress(buildSettings.apiRoot + path, headers, body, options, left) }),
  )
}

/** What an upload gave, as an object. Anything else means that the server never took the upload, and throws. */
export function uploadedJson(reply: unknown): Record<string, unknown> {
  if (!reply || typeof reply !== 'object') throw new UnusableReply('api: the upload was not answered with JSON')
  return reply as Record<string, unknown>
}

/** Whether there is another access token than the refused one, or a refresh brings one. */
async function renewed(refused: string): Promise<boolean> {
  const token = await getAccessToken()
  return token !== null && (refused !== `Bearer ${token}` || (await refreshTokens()))
}

/** Between two looks at what another tab has got. */
const OTHER_TAB_MS = SECOND / 2

/** One renewal at a time: everybody who asks meanwhile shares it. True when there is a new token. */
export const refreshTokens = sharedRead(refresh)

/** Another tab of a browser holds the same tokens, and a refresh token is good once: they take turns where the browser knows how. */
const turns = typeof navigator === 'object' ? navigator.locks : undefined
const mayHaveOtherTabs = typeof navigator === 'object' && !isNative

/** Somebody else has entered in another tab, and what is kept is theirs: this one begins anew. */
function isOthersNow(): boolean {
  if (!isOwnerElsewhere()) return false
  restartApp()
  return true
}

async function refresh(): Promise<boolean> {
  if (!turns) return renew()
  // A tab that the browser has put to sleep may have the turn for hours.
  return turns.request('kv.refresh', { signal: AbortSignal.timeout(LONGEST_WAIT_MS) }, renew).catch(() => false)
}

async function renew(): Promise<boolean> {
  if (isOthersNow()) return false
  if (takeKeptPair()) return true
  const refreshToken = await getRefreshToken()
  if (!refreshToken) return false
  try {
    const reply = await fetch(`${buildSettings.apiRoot}/auth/refresh`, {
      method: 'POST',
      headers: [...clientHeaders, ['Accept', 'application/json'], ['Content-Type', 'application/json']],
      body: JSON.stringify({ refresh_token: refreshToken }),
      // Every call that met the old token waits for this one.
      signal: AbortSignal.timeout(LONGEST_WAIT_MS),
    })
    const said = parseReplyBody(await reply.text())
    const pair = fieldsOf(reply.ok ? said : null)
    const token = textOf(pair.token)
    // Somebody signed in or out meanwhile: the answer is about tokens that nobody holds any more.
    if ((await getRefreshToken()) !== refreshToken) return (await getAccessToken()) !== null
    if (isOthersNow()) return false
    if (token) renewTokens({ token, refresh_token: textOf(pair.refresh_token) })
    else if ((reply.status === 401 || reply.status === 403) && !isPage(said)) {
      // Without turns, the answer to another tab may still be on its way.
      for (let looks = mayHaveOtherTabs && !turns ? LONGEST_WAIT_MS / OTHER_TAB_MS : 0; ; looks--) {
        if ((await getRefreshToken()) !== refreshToken) return hasSession()
        if (isOthersNow()) return false
        if (takeKeptPair()) return true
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
