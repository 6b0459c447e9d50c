import { buildSettings } from '#/core/build/buildSettings'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { captureError } from '#/core/crash'
import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { noteRealtimeResponse } from '#/core/net/connection/reachability'
import { noteBan } from '#/core/net/request/errorEffects'
import { renewed } from '#/core/net/request/refreshTokens'
import { getSocketId, setSocketId } from '#/core/net/request/socketId'
import { onSessionChange } from '#/core/session/sessionChange'
import { getAccessToken, hasSession } from '#/core/session/tokens'
import { backoff } from '#/lib/backoff'
import { isInBackground, onBackground } from '#/lib/foreground'
import { isMap } from '#/lib/readFields'
import { MINUTE, pause, SECOND } from '#/lib/time'

/** A realtime event: its name, and all fields of its data. */
export type RealtimeEvent = { name: string } & Record<string, unknown>
/** The response to a game request: the server's data, unchanged. */
export type RealtimeReply = Record<string, unknown>
type EventListener = (channel: string, event: RealtimeEvent) => void

const CHECK_EVERY_MS = 15_000
const IDLE_PING_MS = 45_000
const IDLE_CLOSE_MS = 90_000
/** Timeout for a new connection's first message. */
const CONNECT_WAIT_MS = 15_000
/** While a match or a conversation is open, the connection is tested after this time without a message. */
const QUIET_MS = 5 * SECOND
const MIN_PATIENCE_MS = 5 * SECOND
/** The same after a change of network or a return to the app, which often break the connection. */
const CHECK_PATIENCE_MS = 2.5 * SECOND
const STALE_AFTER_HIDDEN_MS = 300_000
const MAX_EVENT_WAIT_MS = 2 * SECOND

/** Null while waiting for the next attempt. */
let socket: WebSocket | null = null
let started = false
const reconnectPauses = backoff({ first: SECOND, longest: 30 * SECOND })
let reconnectTimer: ReturnType<typeof setTimeout> | undefined
/** When the test of the connection began. Null after any sign of life. */
let testedAt: number | null = null
/**
 * How long a tested connection may take to respond: twice as long as the last time. Each failed test doubles it, because some networks soon
 * silence every connection. If the connection had worked for a minute, the user has switched their VPN, and the timeout starts anew.
 */
let patience = MIN_PATIENCE_MS
/** Opened beside a connection that doesn't respond. Whichever is heard first stays, because the network may only be slow. */
let spare: WebSocket | null = null
/** Time of the last received message, or of the connection's start. */
let lastActivity = 0
let openedAt = 0
let hiddenSince = 0
/** Whether the user's data was read before their events arrived, so that it may lack some. */
let hasGap = false

const wanted = new Set<string>()
/** Requested on this connection, but not confirmed yet. */
const authorized = new Set<string>()
/** In the order of confirmation. */
const subscribed = new Set<string>()
/** Refused by the server, so they aren't requested again on this connection. */
const refused = new Set<string>()

const eventListeners = new Set<EventListener>()
const replyListeners = new Set<(reply: RealtimeReply) => void>()
const readyListeners = new Set<{ run: () => void; channel: string }>()
const gapListeners = new Set<() => void>()
const connectionListeners = new Set<(connected: boolean) => void>()

/** Reports an error in one listener, so that it affects neither the others nor the connection. */
function callListeners<Args extends unknown[]>(listeners: Iterable<(...args: Args) => void>, ...args: Args): void {
  for (const listener of [...listeners])
    try {
      listener(...args)
    } catch (error) {
      captureError(error)
    }
}

const isOpen = () => socket?.readyState === WebSocket.OPEN

export const isRealtimeConnected = (): boolean => isOpen() && getSocketId() !== null
/** Also false while the connection doesn't respond, so that matches use the API until then. */
export const isChannelSubscribed = (channel: string): boolean => !spare && subscribed.has(channel)
export const currentUserChannel = (): string | null => [...subscribed].find((channel) => channel.startsWith('private-user.')) ?? null

export function onRealtimeEvent(listener: EventListener): () => void {
  eventListeners.add(listener)
  return () => eventListeners.delete(listener)
}

/** Listens to the responses to game requests, which other listeners don't receive. */
export function onRealtimeReply(listener: (reply: RealtimeReply) => void): () => void {
  replyListeners.add(listener)
  return () => replyListeners.delete(listener)
}

/** Runs each time the channel is subscribed, and at once if it is. */
export function onChannelReady(run: () => void, channel: string): () => void {
  const entry = { run, channel }
  readyListeners.add(entry)
  if (subscribed.has(channel)) run()
  return () => readyListeners.delete(entry)
}

/** Runs when the user's events arrive again after a gap, in which some may have been missed. */
export const afterEventGap = (run: () => void): void => void gapListeners.add(run)

/**
 * Waits until the user's events arrive. What is read after that lacks none, so it is read once. Without a connection, this ends after two
 * seconds, and the gap ends later.
 */
export async function waitForEvents(userId: string): Promise<void> {
  let stop = () => {}
  const arrival = new Promise<void>((resolve) => {
    stop = onChannelReady(resolve, `private-user.${userId}`)
  })
  await Promise.race([arrival, pause(MAX_EVENT_WAIT_MS)])
  stop()
  hasGap ||= !currentUserChannel()
}

export function onRealtimeConnection(listener: (connected: boolean) => void): () => void {
  connectionListeners.add(listener)
  listener(isRealtimeConnected())
  return () => connectionListeners.delete(listener)
}

/**
 * Calls `run` regularly while the user receives no events, for example because the network blocks sockets. Returns a function that stops
 * this.
 */
export function pollWithoutSocket(run: () => unknown, everyMs: number): () => void {
  const timer = setInterval(() => {
    if (!isInBackground() && hasSession() && (spare || !currentUserChannel())) run()
  }, everyMs)
  return () => clearInterval(timer)
}

export function watchChannel(channel: string): void {
  if (wanted.has(channel) && !refused.delete(channel)) return
  wanted.add(channel)
  if (isRealtimeConnected()) void authorizeChannel(channel)
}

export function unwatchChannel(channel: string): void {
  wanted.delete(channel)
  subscribed.delete(channel)
  if (authorized.delete(channel)) sendFrame('pusher:unsubscribe', { channel })
}

/** The user has signed out, so their channels are closed. */
onSessionChange(() => {
  for (const channel of wanted) unwatchChannel(channel)
})

/** Sends one frame. Returns false if there is no open socket. */
export function sendFrame(event: string, data: object, channel?: string): boolean {
  if (!socket || !isOpen()) return false
  socket.send(JSON.stringify({ event, data, channel }))
  return true
}

const AUTH_WAIT_MS = 10_000

async function requestAuthorization(channel: string, connection: string): Promise<Response | null> {
  const token = await getAccessToken()
  if (!token) return null
  return fetch(new URL('../broadcasting/auth', `${buildSettings.apiRoot}/`), {
    method: 'POST',
    headers: { Accept: 'application/json', 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: JSON.stringify({ socket_id: connection, channel_name: channel }),
    signal: AbortSignal.timeout(AUTH_WAIT_MS),
  })
}

async function authorizeChannel(channel: string): Promise<void> {
  const connection = getSocketId()
  if (!isOpen() || !connection || authorized.has(channel) || refused.has(channel)) return
  try {
    const token = await getAccessToken()
    let reply = await requestAuthorization(channel, connection)
    if (reply?.status === 401) {
      const body: unknown = await reply.json().catch(() => null)
      // Another user may have signed in meanwhile.
      if (!wanted.has(channel) || noteBan(body)) return
      // After a night in the background, the token has expired, and there may be no other request that refreshes it.
      if ((await renewed(`Bearer ${token}`)) && wanted.has(channel)) reply = await requestAuthorization(channel, connection)
    }
    if (!reply || connection !== getSocketId()) return
    if (!reply.ok) {
      if (reply.status === 403 || reply.status === 404) refused.add(channel)
      return
    }
    const { auth } = await reply.json()
    // The signature is valid for one connection, and the channel may be no longer needed.
    if (connection !== getSocketId() || !wanted.has(channel) || authorized.has(channel)) return
    if (sendFrame('pusher:subscribe', { channel, auth })) authorized.add(channel)
  } catch {
    // the channel is still wanted, so the next check tries again
  }
}

function parseFrame(text: unknown): Record<string, unknown> | null {
  try {
    const value: unknown = JSON.parse(String(text))
    return isMap(value) ? value : null
  } catch {
    return null
  }
}

async function handleConnected(id: string): Promise<void> {
  setSocketId(id)
  reconnectPauses.reset()
  await Promise.all([...wanted].map(authorizeChannel))
  if (getSocketId() === id) callListeners(connectionListeners, true)
}

function handleFrame(text: unknown): void {
  const frame = parseFrame(text)
  if (!frame) return
  lastActivity = serverNow()
  if (testedAt !== null) patience = Math.min(IDLE_CLOSE_MS, Math.max(MIN_PATIENCE_MS, 2 * elapsedSince(testedAt)))
  endTest()
  const name = String(frame.event)
  const isFirst = name === 'pusher:connection_established'
  noteRealtimeResponse(isFirst)
  const channel = typeof frame.channel === 'string' ? frame.channel : null
  if (isFirst) void handleConnected(String(parseFrame(frame.data)?.socket_id))
  else if (name === 'pusher:ping') sendFrame('pusher:pong', {})
  else if (name === 'pusher_internal:subscription_succeeded' && channel) {
    if (!wanted.has(channel)) return
    subscribed.add(channel)
    callListeners([...readyListeners].filter((entry) => entry.channel === channel).map(({ run }) => run))
    if (hasGap && currentUserChannel()) {
      hasGap = false
      callListeners(gapListeners)
    }
  } else if (channel && !name.startsWith('pusher')) {
    // An event without fields may contain null.
    const data = frame.data === null || frame.data === 'null' ? {} : parseFrame(frame.data)
    if (!data) return
    if (name === 'ludo.reply' && typeof data.request_id === 'string') callListeners(replyListeners, data)
    else if (wanted.has(channel)) callListeners(eventListeners, channel, { ...data, name })
  }
}

function connect(): WebSocket {
  const origin = buildSettings.realtimeOrigin.replace(/^http/, 'ws')
  return new WebSocket(`${origin}/app/${buildSettings.realtimeKey}?protocol=7&client=kv&version=2`)
}

function adopt(opened: WebSocket): void {
  socket = opened
  openedAt = serverNow()
  opened.onmessage = ({ data }) => handleFrame(data)
  opened.onerror = () => opened.close()
  opened.onclose = () => {
    socket = null
    forgetConnection()
    scheduleReconnect()
  }
}

function openSocket(): void {
  clearTimeout(reconnectTimer)
  lastActivity = serverNow()
  try {
    adopt(connect())
  } catch {
    scheduleReconnect()
  }
}

/** Closes a possibly dead socket without waiting for its close event. */
function abandon(old: WebSocket | null): void {
  if (!old) return
  old.onmessage = old.onerror = old.onclose = null
  old.close()
}

function endTest(): void {
  testedAt = null
  abandon(spare)
  spare = null
}

function forgetConnection(): void {
  if (testedAt !== null) patience = testedAt - openedAt > MINUTE ? MIN_PATIENCE_MS : Math.min(IDLE_CLOSE_MS, 2 * patience)
  endTest()
  hasGap ||= currentUserChannel() !== null
  setSocketId(null)
  authorized.clear()
  subscribed.clear()
  refused.clear()
  callListeners(connectionListeners, false)
}

function scheduleReconnect(): void {
  // Phones that were cut off together don't return in the same moment.
  reconnectTimer = setTimeout(openSocket, reconnectPauses.next() + Math.random() * 500)
}

/** Abandons a possibly dead connection without waiting for its close event. No other is opened after it. */
function closeSocket(): void {
  clearTimeout(reconnectTimer)
  if (!socket) return
  abandon(socket)
  socket = null
  forgetConnection()
}

/** Replaces the connection at once. */
export function forceReconnect(): void {
  closeSocket()
  reconnectPauses.reset()
  openSocket()
}

/** No message for longer than a working connection allows. A lost network causes no event. */
const isDead = () => elapsedSince(lastActivity) >= (getSocketId() ? IDLE_CLOSE_MS : CONNECT_WAIT_MS)

function openSpare(): void {
  const opened = connect()
  spare = opened
  // Without any connection, the app asks over the API instead.
  opened.onclose = forceReconnect
  opened.onmessage = ({ data }) => {
    spare = null
    abandon(socket)
    forgetConnection()
    adopt(opened)
    handleFrame(data)
  }
}

/** The user's own channel and the one for everybody are always wanted. Any other belongs to an open match or conversation. */
const isScreenListening = () => [...wanted].some((channel) => !/^private-(user\.|channel$)/.test(channel))

function startTest(): void {
  if (sendFrame('pusher:ping', {})) testedAt ??= serverNow()
}

/**
 * When the user switches their VPN, the connection breaks without an event. Where they wait for others, they would miss moves and messages. So
 * a quiet connection is tested there.
 */
function followTest(): void {
  if (isInBackground() || !isRealtimeConnected()) return
  if (testedAt === null) {
    if (isScreenListening() && elapsedSince(lastActivity) >= QUIET_MS) startTest()
  } else if (elapsedSince(testedAt) >= patience + CONNECT_WAIT_MS) forceReconnect()
  else if (!spare && elapsedSince(testedAt) >= patience) openSpare()
}

/** Checks whether the connection still works, after a change of network or a return to the app. */
function checkConnection(): void {
  const since = hiddenSince
  hiddenSince = 0
  if (!socket) {
    reconnectPauses.reset()
    openSocket()
  } else if (isDead() || (since && elapsedSince(since) > STALE_AFTER_HIDDEN_MS)) {
    forceReconnect()
  } else {
    patience = CHECK_PATIENCE_MS
    startTest()
  }
}

function keepAlive(): void {
  // The user's return replaces the connection after this time anyway. Until then, it would only keep the phone awake.
  if (isInBackground() && elapsedSince(hiddenSince) > STALE_AFTER_HIDDEN_MS) closeSocket()
  else if (socket && isDead()) forceReconnect()
  else if (elapsedSince(lastActivity) >= IDLE_PING_MS) sendFrame('pusher:ping', {})
  // Requests channels again whose authorisation was lost.
  for (const channel of wanted) void authorizeChannel(channel)
}

/** Watches the user's own channel, and stops watching the previous account's, such as a guest's. */
export function watchUserChannel(userId: string): void {
  const ownChannel = `private-user.${userId}`
  for (const channel of wanted) if (channel.startsWith('private-user.') && channel !== ownChannel) unwatchChannel(channel)
  watchChannel(ownChannel)
}

/**
 * Opens the connection and keeps it open, except after some minutes in the background. Why not pusher-js: it adds 56 kB, and tokens, refused
 * channels and dead connections would still be handled here.
 */
export function startRealtime(): void {
  if (started) return
  started = true
  setInterval(keepAlive, CHECK_EVERY_MS)
  setInterval(followTest, SECOND)
  onBackground(() => {
    hiddenSince = serverNow()
    // In the background, a response may wait until the user returns.
    endTest()
  })
  onReturnOrReconnect(checkConnection)
  openSocket()
}
