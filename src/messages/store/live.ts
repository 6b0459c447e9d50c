import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { onReconnect } from '#/core/net/reachability'
import {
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
import { flushChatCache } from './cacheWriter'
import { chatUserId } from './chatUserId'
import { changeConnection } from './continuity'
import { useMessages } from './messagesStore'
import { openThreadWith } from './openThreadWith'
import type { PeerActivity } from './state'
import { catchUp, ensureThread, fetchNewMessages, hydrateThreads, keepFresh, retryOutbox } from './sync'
import { noteReadElsewhere } from './threadChanges'

const channelOf = (id: number) => `private-conversation.${id}`

const ASK_EVERY_MS = 10 * SECOND
const LIST_EVERY_MS = 30 * SECOND

/** Keeps the open conversation up to date. Returns a function that stops this. */
export function watchThread(id: number): () => void {
  const leave = keepFresh(id)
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
  const end = () => showPeerActivity(id, null)
  activityTimers.set(id, setTimeout(end, Math.min(ttl ?? USUAL_ACTIVITY_MS, MAX_ACTIVITY_MS)))
}

async function handleMessage(name: string, message: ApiMessage): Promise<void> {
  const { threads, receiveWire, changeWire } = useMessages.getState()
  const id = message.conversation_id
  if (!threads.some((thread) => thread.id === id)) {
    // The message may be newer than the conversation that was just loaded.
    if (name === 'message.sent' && (await ensureThread(id))) await handleMessage(name, message)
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

/** The user has read a conversation, perhaps on another phone. */
function handleOwnRead(id: number, upTo: number): void {
  noteReadElsewhere(id, upTo)
  const thread = useMessages.getState().threads.find((one) => one.id === id)
  const isLater = (message: { id: string; mine: boolean } | undefined) => !!message && !message.mine && Number(message.id) > upTo
  if (thread && !isLater(thread.last) && !thread.messages.some(isLater)) useMessages.getState().read(id)
}

function handleEvent(channel: string, event: RealtimeEvent): void {
  const { name, on, what } = event
  if (name === 'notification.new') {
    const { type, params } = fieldsOf(event.notification)
    if (type === 'match.new') void handleMatch(params)
    return
  }
  if (MESSAGE_EVENTS.includes(name)) {
    const message = parseMessage(fieldsOf(event.message))
    if (message?.conversation_id) void handleMessage(name, message)
    return
  }
  if (name !== 'typing' && name !== 'conversation.read') return
  const id = numberOf(event.conversation_id) ?? Number(/^private-conversation\.(\d+)$/.exec(channel)?.[1])
  if (!Number.isFinite(id)) return
  if (event.user_id === chatUserId()) {
    if (name === 'conversation.read') handleOwnRead(id, numberOf(event.up_to) ?? 0)
    return
  }
  if (name === 'typing') showPeerActivity(id, on === true ? (what === 'voice' ? 'voice' : 'text') : null, numberOf(event.ttl))
  else if (numberOf(event.up_to) !== null) useMessages.getState().seenUpTo(id, event.up_to as number)
}

const SHORT_ABSENCE_MS = 1500
const comeBack = () => {
  retryOutbox()
  catchUp()
}
let listening = false
let forget: (() => void) | null = null

/** Starts receiving messages live, and sends unsent ones whenever possible. */
export function listenForMessages(): void {
  // Messages sent before the user's channel was ready again have been missed.
  const hearAgain = () => {
    changeConnection(true)
    comeBack()
  }
  forget?.()
  forget = onChannelReady(hearAgain, `private-user.${chatUserId()}`)
  if (listening) return
  listening = true
  let hiddenSince = 0
  addEventListener('online', comeBack)
  // When a network without a working connection recovers, there is no `online` event, and the socket may stay closed.
  onReconnect(comeBack)
  addEventListener('pagehide', () => void flushChatCache())
  onVisibilityChange((isForeground) => {
    if (!isForeground) {
      hiddenSince = serverNow()
      void flushChatCache()
      return
    }
    retryOutbox()
    if (elapsedSince(hiddenSince) > SHORT_ABSENCE_MS) catchUp()
  })
  useWalletStore.subscribe(({ gold }, before) => {
    if (gold && !before.gold) retryOutbox()
  })
  onRealtimeConnection((connected) => {
    if (!connected) changeConnection(false)
  })
  onRealtimeEvent(handleEvent)
  pollWithoutSocket(catchUp, LIST_EVERY_MS)
}

/** Starts the conversations of the current user. */
export function startMessages(): Promise<void> {
  listenForMessages()
  return hydrateThreads(chatUserId())
}
