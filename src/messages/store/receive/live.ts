import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { onReconnect } from '#/core/net/connection/reachability'
import {
  afterEventGap,
  onChannelReady,
  onRealtimeConnection,
  onRealtimeEvent,
  pollWithoutSocket,
  type RealtimeEvent,
  unwatchChannel,
  watchChannel,
} from '#/core/realtime/socket'
import { onVisibilityChange } from '#/lib/foreground'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { SECOND } from '#/lib/time'
import { toChatMessage } from '#/messages/records'
import { type ApiMessage, parseMessage } from '#/messages/wire'
import { useWalletStore } from '#/rewards/walletStore'
import { chatUserId } from '../chatUserId'
import { flushChatCache } from '../list/cacheWriter'
import { catchUp, fetchNewMessages, hydrateThreads, keepThreadFresh, sendUnsentMessages } from '../list/sync'
import { useMessages } from '../messagesStore'
import { openThreadWith } from '../openThreadWith'
import { wasWithdrawn } from '../send/withdrawn'
import type { PeerActivity } from '../state'
import { changeThread, threadById } from '../threads'
import { changeConnection } from './continuity'
import { withReadUpTo } from './merge'
import { ensureThread } from './readMessages'

const channelOf = (id: number) => `private-conversation.${id}`

const ASK_EVERY_MS = 10 * SECOND
const LIST_EVERY_MS = 30 * SECOND

/** Keeps the open conversation up to date. Returns a function that stops this. */
export function watchThread(id: number): () => void {
  const leave = keepThreadFresh(id)
  watchChannel(channelOf(id))
  const stopAsking = pollWithoutSocket(() => fetchNewMessages(id), ASK_EVERY_MS)
  return () => {
    stopAsking()
    leave()
    unwatchChannel(channelOf(id))
  }
}

const USUAL_ACTIVITY_MS = 6000
const MAX_ACTIVITY_MS = 45_000
const activityTimers = new Map<number, ReturnType<typeof setTimeout>>()

/** Shows that the other user is typing or recording, until they stop or nothing more is received. */
export function showPeerActivity(id: number, activity: PeerActivity | null, ttl: number | null = null): void {
  clearTimeout(activityTimers.get(id))
  activityTimers.delete(id)
  useMessages.getState().setActivity(id, activity)
  if (!activity) return
  const clearActivity = () => showPeerActivity(id, null)
  activityTimers.set(id, setTimeout(clearActivity, Math.min(ttl ?? USUAL_ACTIVITY_MS, MAX_ACTIVITY_MS)))
}

async function handleMessage(name: string, message: ApiMessage): Promise<void> {
  const { receiveWire, changeWire } = useMessages.getState()
  const id = message.conversation_id
  if (!threadById(id)) {
    // A message that was on its way when the user deleted the conversation doesn't bring it back.
    if (name !== 'message.sent' || wasWithdrawn(message.client_id ?? '')) return
    // The message may be newer than the conversation that was just loaded.
    if (await ensureThread(id)) await handleMessage(name, message)
    // Otherwise the list brings it.
    else catchUp()
    return
  }
  const copy = toChatMessage(message, chatUserId(), null)
  if (name === 'message.sent' || name === 'channel.posted') receiveWire(id, copy, message.client_id)
  else changeWire(id, copy)
  if (name === 'message.sent' && !copy.mine) showPeerActivity(id, null)
}

const MESSAGE_EVENTS = ['message.sent', 'channel.posted', 'message.changed', 'inbox.changed']

/** A new match: its conversation appears in the list at once, whatever notifications the phone shows. */
async function handleMatch(params: unknown): Promise<void> {
  const person = numberOf(fieldsOf(fieldsOf(params).actor).id)
  const { id } = person === null ? { id: null } : await openThreadWith(person)
  // Otherwise the list brings it.
  if (id === null) catchUp()
}

/** What another phone of this user, or the other user, is doing in a conversation. */
function handleThreadEvent(id: number, event: RealtimeEvent): void {
  const { name, on, what } = event
  const upTo = numberOf(event.up_to)
  const isOwn = event.user_id === chatUserId()
  if (name === 'conversation.read') {
    if (isOwn) changeThread(id, (thread) => withReadUpTo(thread, upTo ?? 0))
    else if (upTo !== null) useMessages.getState().seenUpTo(id, upTo)
  } else if (!isOwn) showPeerActivity(id, on === true ? (what === 'voice' ? 'voice' : 'text') : null, numberOf(event.ttl))
}

function handleEvent(channel: string, event: RealtimeEvent): void {
  const { name } = event
  if (name === 'notification.new') {
    const { type, params } = fieldsOf(event.notification)
    if (type === 'match.new') void handleMatch(params)
  } else if (MESSAGE_EVENTS.includes(name)) {
    const message = parseMessage(fieldsOf(event.message))
    if (message?.conversation_id) void handleMessage(name, message)
  } else if (name === 'typing' || name === 'conversation.read') {
    const id = numberOf(event.conversation_id) ?? Number(/^private-conversation\.(\d+)$/.exec(channel)?.[1])
    if (Number.isFinite(id)) handleThreadEvent(id, event)
  }
}

const SHORT_ABSENCE_MS = 1500
/** The phone may have missed messages, and can send again. */
const handleReconnect = () => {
  void sendUnsentMessages()
  catchUp()
}
let isListening = false
let stopAwaitingChannel = () => {}

/** Starts receiving messages live, and sends unsent ones whenever possible. */
export function listenForMessages(): void {
  stopAwaitingChannel()
  stopAwaitingChannel = onChannelReady(() => changeConnection(true), `private-user.${chatUserId()}`)
  if (isListening) return
  isListening = true
  afterEventGap(handleReconnect)
  let hiddenSince = 0
  addEventListener('online', handleReconnect)
  // When a network without a working connection recovers, there is no `online` event, and the socket may stay closed.
  onReconnect(handleReconnect)
  addEventListener('pagehide', () => void flushChatCache())
  onVisibilityChange((isForeground) => {
    if (!isForeground) {
      hiddenSince = serverNow()
      void flushChatCache()
      return
    }
    void sendUnsentMessages()
    if (elapsedSince(hiddenSince) > SHORT_ABSENCE_MS) catchUp()
  })
  useWalletStore.subscribe(({ gold }, before) => {
    if (gold && !before.gold) void sendUnsentMessages()
  })
  onRealtimeConnection((connected) => {
    if (!connected) changeConnection(false)
  })
  onRealtimeEvent(handleEvent)
  pollWithoutSocket(catchUp, LIST_EVERY_MS)
}

/** Starts the conversations of the current user. Resolves to false if there was no response. */
export function startMessages(): Promise<boolean> {
  listenForMessages()
  return hydrateThreads(chatUserId())
}
