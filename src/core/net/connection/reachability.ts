import { create } from 'zustand'
import { buildSettings } from '#/core/build/buildSettings'
import { pause, SECOND } from '#/lib/time'

/** If a pending request gets no response for this time, the server counts as unreachable. */
const MAX_SILENCE_MS = 8 * SECOND
/** A single request may fail, so the next one decides. */
const DOUBT_MS = 2 * SECOND
const PROBE_EVERY_MS = 10 * SECOND

export const hasNetwork = (): boolean => typeof navigator !== 'object' || navigator.onLine !== false

/**
 * Whether the server is unreachable. The phone only knows whether it has a network, which may lead nowhere, so this follows from the
 * requests and their responses.
 */
export const useReachability = create(() => ({
  isUnreachable: !hasNetwork(),
  /** No response has arrived since the start, or since `askServer` last got none. */
  isSilent: true,
}))
export const useOnline = (): boolean => !useReachability(({ isUnreachable }) => isUnreachable)

const listeners = new Set<() => void>()
/** Calls the listener when the server responds again after being unreachable. Returns a function that removes it. */
export function onReconnect(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

let heardAt = Number.NEGATIVE_INFINITY

/** Records a response of any kind. */
export function noteResponse(): void {
  heardAt = performance.now()
  const { isUnreachable, isSilent } = useReachability.getState()
  if (isUnreachable || isSilent) useReachability.setState({ isUnreachable: false, isSilent: false })
  if (!isUnreachable) return
  for (const listener of [...listeners]) listener()
}

function reportSilenceAfter(ms: number): ReturnType<typeof setTimeout> {
  const since = performance.now()
  return setTimeout(() => {
    if (heardAt <= since) useReachability.setState({ isUnreachable: true })
  }, ms)
}

/**
 * Observes the connection during a request. Returns a function to call at its end. `failed`: no response has come, or a page of a proxy.
 * `dropped`: the caller has aborted the request, which says nothing about the connection. `isUpload`: the response may take minutes.
 */
export function watchConnection(isUpload = false): (how: 'answered' | 'failed' | 'dropped') => void {
  const silence = isUpload ? undefined : reportSilenceAfter(MAX_SILENCE_MS)
  return (how) => {
    clearTimeout(silence)
    if (how === 'answered') noteResponse()
    else if (how === 'failed') void askAfterFailure(isUpload)
  }
}

/**
 * A request may fail for its own reasons: some networks cut off only large uploads, and a proxy may answer one address with an error page. So
 * another request decides. After an upload, its answer may take longer. Otherwise, the app would seem to reconnect, and send the file again.
 */
async function askAfterFailure(isUpload: boolean): Promise<void> {
  const since = performance.now()
  const answer = askServer()
  await pause(DOUBT_MS)
  if (isUpload) await answer
  if (heardAt <= since) useReachability.setState({ isUnreachable: true })
}

/** Whether the server itself answers. A page comes from a filter or a proxy. Often the app may not even read it. */
async function isAnswered(method: 'HEAD' | 'GET', signal: AbortSignal): Promise<boolean> {
  const response = await fetch(`${buildSettings.apiRoot}/app/bootstrap?ping`, { method, cache: 'no-store', signal }).catch(() => null)
  void response?.body?.cancel()
  return !!response && !response.headers.get('Content-Type')?.startsWith('text/html')
}

let question: Promise<void> | undefined
/** Asks whether the server responds. Some firewalls refuse HEAD, but the app couldn't start without GET. */
function askServer(): Promise<void> {
  const signal = AbortSignal.timeout(MAX_SILENCE_MS)
  const ask = async () => {
    if ((await isAnswered('HEAD', signal)) || (await isAnswered('GET', signal))) noteResponse()
    else useReachability.setState({ isSilent: true })
  }
  question ??= ask().finally(() => {
    question = undefined
  })
  return question
}

/**
 * The realtime service responds. It has another host, and a network may block only the API's, so this proves nothing after a failed request.
 * `isFirst`: the connection is new, so the network may be back.
 */
export function noteRealtimeResponse(isFirst: boolean): void {
  const { isUnreachable, isSilent } = useReachability.getState()
  if (!isUnreachable && !isSilent && !question) noteResponse()
  else if (isFirst) void askServer()
}

let probeTimer: ReturnType<typeof setTimeout> | undefined
/** Without requests, nobody would notice that the connection is back, so this sends one. */
function probeLater(): void {
  clearTimeout(probeTimer)
  probeTimer = setTimeout(async () => {
    if (!useReachability.getState().isUnreachable) return
    if (hasNetwork() && !document.hidden) await askServer()
    if (useReachability.getState().isUnreachable) probeLater()
  }, PROBE_EVERY_MS)
}

if (typeof document === 'object' && typeof addEventListener === 'function') {
  useReachability.subscribe(({ isUnreachable }, before) => {
    if (isUnreachable && !before.isUnreachable) probeLater()
  })
  addEventListener('offline', () => useReachability.setState({ isUnreachable: true }))
  // The next request shows whether the server can be reached.
  addEventListener('online', () => useReachability.setState({ isUnreachable: false }))
}
