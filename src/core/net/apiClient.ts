import { getSocketId } from '#/core/realtime/socketId'
import { buildSettings } from '#/lib/buildSettings'
import { addBreadcrumb } from '#/lib/crash'
import { newId } from '#/lib/newId'
import { getLocale } from '#/ui/i18n/locale'
import { applyApiErrorEffects, isBannedReply } from './errorEffects'
import { postWithProgress, type Reply, type UploadProgress } from './postWithProgress'
import { noteServerTime } from './serverClock'
import { useSessionStore } from './sessionStore'
import { currentVisit, getAccessToken, getRefreshToken, renewTokens, storeTokens, type TokenPair } from './tokens'

export interface ApiRequestOptions extends RequestInit {
  /** Sent as JSON; `body` is for everything else. */
  json?: unknown
  /** The same key again makes the server give its first reply again. Every call that changes something has one. */
  idempotencyKey?: string
  /**
   * For what spends, claims, creates or signs in: while no definite answer has come, the same call again is the same deed, and carries
   * the same key. Not for switches such as a like, where a repeated tap is a new wish.
   */
  once?: boolean
}

export interface UploadOptions extends UploadProgress {
  idempotencyKey?: string
}

/** The server has answered, and its answer is no. */
export class ApiError extends Error {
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

async function buildRequestHeaders(method: string, { headers: own, json, idempotencyKey }: ApiRequestOptions): Promise<Headers> {
  const headers = new Headers(own)
  headers.set('Accept', 'application/json')
  for (const [name, value] of clientHeaders) headers.set(name, value)
  headers.set('Accept-Language', getLocale())
  if (json !== undefined) headers.set('Content-Type', 'application/json')
  if (method !== 'GET' && method !== 'HEAD' && !headers.has('Idempotency-Key')) headers.set('Idempotency-Key', idempotencyKey ?? newId())
  const token = await getAccessToken()
  if (token) headers.set('Authorization', `Bearer ${token}`)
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
  options: ApiRequestOptions
  send: (headers: Headers) => Promise<Reply>
}

async function perform(call: Call, visit = currentVisit(), isFirst = true): Promise<unknown> {
  const { method, path, options, send } = call
  const headers = await buildRequestHeaders(method, options)
  let reply: Reply
  try {
    reply = await send(headers)
  } catch (error) {
    addBreadcrumb('net', `${method} ${path} — شبکه`)
    throw error
  }
  const { status } = reply
  const body = parseReplyBody(reply.text)
  const sentAs = headers.get('Authorization')
  // An answer to somebody who has left is no news for who is here now.
  const isForOther = () => sentAs !== null && visit !== currentVisit()
  if (status >= 200 && status < 300) {
    if (isForOther()) throw new Error(`api: another account since ${path}`)
    return body
  }
  addBreadcrumb('net', `${method} ${path} ${status}`)

  if (status === 401 && isFirst && sentAs && !isBannedReply(body) && !isForOther() && (await renewed(sentAs)) && !isForOther()) {
    // The first attempt may have done its work after all: the same key keeps it from being done twice.
    const idempotencyKey = headers.get('Idempotency-Key') ?? undefined
    return perform({ ...call, options: { ...options, idempotencyKey } }, visit, false)
  }
  if (!isForOther()) applyApiErrorEffects(status, body)
  throw new ApiError(status, body)
}

/** Whether the server itself has judged. Otherwise what was asked for may be done, and its answer lost. */
export const isRefusal = (error: unknown): error is ApiError =>
  error instanceof ApiError && error.status < 500 && error.status !== 401 && !isPage(error.body)

/** The keys of deeds without a definite answer, by who asked for what. */
const unanswered = new Map<string, string>()

async function performOnce(call: Call, deed: string): Promise<unknown> {
  const idempotencyKey = call.options.idempotencyKey ?? unanswered.get(deed) ?? newId()
  unanswered.set(deed, idempotencyKey)
  const settle = () => {
    // After two quick taps the later answer may find the next deed here.
    if (unanswered.get(deed) === idempotencyKey) unanswered.delete(deed)
  }
  try {
    const value = await perform({ ...call, options: { ...call.options, idempotencyKey } })
    if (!isPage(value)) settle()
    return value
  } catch (error) {
    if (isRefusal(error)) settle()
    throw error
  }
}

/** The parsed reply. Throws `ApiError` when the server refuses, and the platform's own error when nothing came back. */
export async function apiRequest(path: string, options: ApiRequestOptions = {}): Promise<unknown> {
  const { json, idempotencyKey: _, once, ...rest } = options
  const method = (options.method ?? 'GET').toUpperCase()
  const body = json === undefined ? rest.body : JSON.stringify(json)
  const send = async (headers: Headers): Promise<Reply> => {
    const startedAt = Date.now()
    const reply = await fetch(buildSettings.apiRoot + path, { ...rest, method, headers, body })
    // A reply that may come from a cache carries the time of another day.
    if (!/max-age=[1-9]/.test(reply.headers.get('Cache-Control') ?? ''))
      noteServerTime(Date.parse(reply.headers.get('Date') ?? ''), Date.now() - startedAt)
    return { status: reply.status, text: await reply.text() }
  }
  const call = { method, path, options, send }
  const deed = `${useSessionStore.getState().userId} ${method} ${path} ${body ?? ''}`
  const value = await (once ? performOnce(call, deed) : perform(call))
  if (isPage(value)) {
    addBreadcrumb('net', `${method} ${path} — HTML به‌جای JSON`)
    throw new Error(`api: not JSON at ${path}`)
  }
  return value
}

/** Sends a form or file by POST and tells how far it is. A page that some proxy answers comes back as text: see `uploadedJson`. */
export function apiUpload(path: string, body: XMLHttpRequestBodyInit, options: UploadOptions = {}): Promise<unknown> {
  const send = (headers: Headers) => postWithProgress(buildSettings.apiRoot + path, headers, body, options)
  return perform({ method: 'POST', path, options: { idempotencyKey: options.idempotencyKey }, send })
}

/** What an upload gave, as an object. Anything else means that the server never took the upload, and throws. */
export function uploadedJson(reply: unknown): Record<string, unknown> {
  if (!reply || typeof reply !== 'object') throw new Error('api: the upload was not answered with JSON')
  return reply as Record<string, unknown>
}

/** Whether there is another access token than the refused one, or a refresh brings one. */
async function renewed(refused: string): Promise<boolean> {
  const token = await getAccessToken()
  return token !== null && (refused !== `Bearer ${token}` || (await refreshTokens()))
}

const REFRESH_WAIT_MS = 20_000
let refreshing: Promise<boolean> | null = null

/** One renewal at a time: everybody who asks meanwhile shares it. True when there is a new token. */
export function refreshTokens(): Promise<boolean> {
  refreshing ??= refresh().finally(() => {
    refreshing = null
  })
  return refreshing
}

async function refresh(): Promise<boolean> {
  const refreshToken = await getRefreshToken()
  if (!refreshToken) return false
  try {
    const reply = await fetch(`${buildSettings.apiRoot}/auth/refresh`, {
      method: 'POST',
      headers: [...clientHeaders, ['Accept', 'application/json'], ['Content-Type', 'application/json']],
      body: JSON.stringify({ refresh_token: refreshToken }),
      // Every call that met the old token waits for this one.
      signal: AbortSignal.timeout(REFRESH_WAIT_MS),
    })
    const said = parseReplyBody(await reply.text())
    const pair = reply.ok ? (said as Partial<TokenPair> | null) : null
    // Somebody signed in or out meanwhile: the answer is about tokens that nobody holds any more.
    if ((await getRefreshToken()) !== refreshToken) return (await getAccessToken()) !== null
    if (pair?.token) renewTokens({ token: pair.token, refresh_token: pair.refresh_token })
    else if ((reply.status === 401 || reply.status === 403) && !isPage(said)) await signOutLocally()
    return !!pair?.token
  } catch {
    return false
  }
}

async function signOutLocally(): Promise<void> {
  await storeTokens()
  useSessionStore.setState({ userId: null, identity: null, username: null, guestAt: null, endedAt: Date.now() })
}
