import { serverNow } from '#/core/clock/serverClock'
import { failureOf } from '#/core/net/failure'
import { fieldsOf } from '#/lib/readFields'
import { MINUTE } from '#/lib/time'
import { addToDraft } from '#/messages/draftsStore'
import { type ChatMessage, type ChatThread, quoteOf, toChatMessage } from '#/messages/records'
import { parseMessage } from '#/messages/wire'
import { erased, noteChange, provideChangeCallbacks, queueMessageChange, withChanges } from './changes'
import { chatUserId } from './chatUserId'
import { isWhole } from './continuity'
import { countMessage, isFirstMessage } from './firstMessages'
import { changeMessage, newestServerId, putMessage, replaceMessage, seenUpTo, serverId, withSize } from './merge'
import { myReactionOf, withMyReaction } from './myReaction'
import { arrive, isWithdrawn, post, recognise, sendAgain, withdraw } from './outbox'
import type { SendExtra } from './outboxStore'
import { provideReactionCallback, queueReaction, withReactions } from './reactions'
import { showActionError } from './showActionError'
import type { GetMessages, MessageActions, SetMessages } from './state'
import { markRead } from './threadChanges'

/** How long a message can be edited after it was sent. */
export const EDIT_WINDOW_MS = 15 * MINUTE

export const editable = ({ mine, deleted, state, kind, at }: ChatMessage, now = serverNow()): boolean =>
  mine && !deleted && !state && (kind === undefined || kind === 'photo') && now - at <= EDIT_WINDOW_MS

/** Whether a message can be forwarded. Games, notices and system lines can't. */
export const forwardable = ({ state, deleted, kind, text, photo, voice, post, sticker }: ChatMessage): boolean =>
  !state && !deleted && (kind ? !!(photo ?? voice ?? post ?? sticker?.code) : !!text)

/** Nobody can write to the app's channel or to a blocked person. */
export const mayWriteIn = (thread?: ChatThread): boolean => !thread?.official && !thread?.blocked
const isOpen = (thread: ChatThread) => mayWriteIn(thread) && !thread.request

export function messageActions(set: SetMessages, get: GetMessages): MessageActions {
  const threadOf = (id: number) => get().threads.find((thread) => thread.id === id)
  /** Also finds a message by its client id, which a menu opened before the message was stored still uses. */
  const messageOf = (id: number, messageId: string) =>
    threadOf(id)?.messages.find((message) => message.id === messageId || message.clientId === messageId)
  const change = (id: number, to: (thread: ChatThread) => ChatThread) =>
    set((state) => {
      const before = state.threads.find((thread) => thread.id === id)
      const after = before && to(before)
      return after === before ? state : { threads: state.threads.map((thread) => (thread === before ? after! : thread)) }
    })
  const changeOne = (id: number, messageId: string, to: (message: ChatMessage) => ChatMessage) =>
    change(id, (thread) => changeMessage(thread, messageId, to))

  provideChangeCallbacks({
    done: ({ threadId, text }, reply) => {
      const copy = text === null ? null : parseMessage(fieldsOf(fieldsOf(reply).data))
      if (copy) get().changeWire(threadId, toChatMessage(copy, chatUserId(), null))
    },
    refused: ({ threadId, id, before, text }, error) => {
      if (!before) return
      // Deleted on another phone.
      if (error.status === 404) return change(threadId, (thread) => replaceMessage(thread, erased(before)))
      change(threadId, (thread) => replaceMessage(thread, before))
      if (text !== null) addToDraft(threadId, text)
      showActionError(text === null || editable(before) ? failureOf(error) : 'tooLate')
      noteChange(id)
    },
  })

  provideReactionCallback(({ threadId, id, isChannel }, emoji) =>
    changeOne(threadId, id, (message) => withMyReaction(message, emoji, isChannel)),
  )

  return {
    setInbox: (inbox) => set(() => ({ inbox })),
    setActivity: (id, activity) =>
      set((state) => {
        if ((state.activity[id] ?? null) === activity) return state
        const { [id]: _, ...others } = state.activity
        return { activity: activity ? { ...others, [id]: activity } : others }
      }),
    hydrate: (threads) => set(() => ({ threads })),

    seenUpTo: (id, upTo) => change(id, (thread) => seenUpTo(thread, upTo)),
    read: (id, until = Number.POSITIVE_INFINITY) => {
      const { last, messages } = threadOf(id) ?? { messages: [] }
      const isLater = ({ mine, at }: Pick<ChatMessage, 'mine' | 'at'>) => !mine && at > until
      const later = messages.filter((message) => isLater(message) && serverId(message))
      if (!later.length && !(last && isLater(last))) return get().readMany([id])
      markRead(id, newestServerId(messages.filter((message) => !later.includes(message))))
      change(id, (thread) => ({ ...thread, unread: Math.min(thread.unread, later.length || 1) }))
    },

    receiveWire: (id, message, clientId) => {
      const sent = message.mine && clientId ? messageOf(id, clientId) : undefined
      const named = message.mine && clientId ? { ...message, clientId, photo: withSize(message.photo, sent?.photo) } : message
      if (isWithdrawn(id, named)) return
      if (named.clientId) arrive([named])
      else if (named.mine) recognise(id, named)
      // A new message brings a conversation back from the archive. The server does the same. For a message from this phone, `send` did it.
      const isBack = !sent
      change(id, (thread) => putMessage(thread.archived && isBack ? { ...thread, archived: false } : thread, named, isWhole(id)))
    },
    changeWire: (id, message) => {
      const [copy = message] = withReactions(withChanges([message]))
      change(id, (thread) => replaceMessage(thread, copy))
      noteChange(message.id)
    },

    send: (id, text, extra: SendExtra = {}) => {
      const thread = threadOf(id)
      const body = text.trim()
      const { voice, photo, post: shared, game, sticker } = extra
      if (!thread || !(body || voice || photo || shared || game || sticker)) return
      set((state) => countMessage(state, isFirstMessage(thread)))
      // The server does the same, but an earlier choice may still wait to be sent.
      if (thread.archived) get().archiveMany([id], false)
      const answered = extra.replyTo && messageOf(id, extra.replyTo.id)
      post(id, body, answered ? { ...extra, replyTo: quoteOf(answered) } : extra)
    },
    receive: (id, text) =>
      change(id, (thread) => {
        const line: ChatMessage = { id: `them-${id}-${thread.messages.length}`, mine: false, text, at: serverNow() }
        const seen = thread.messages.map((message) => (message.mine && !message.seen ? { ...message, seen: true } : message))
        return { ...thread, messages: [...seen, line] }
      }),
    retry: (id, messageId) => sendAgain(id, messageId),

    deleteMessage: (id, messageId) => {
      if (withdraw(messageId)) return
      const message = messageOf(id, messageId)
      if (!message || message.deleted) return
      change(id, (thread) => replaceMessage(thread, erased(message)))
      if (serverId(message)) queueMessageChange({ threadId: id, id: message.id, text: null, at: serverNow(), before: message })
    },

    edit: (id, messageId, text) => {
      const message = messageOf(id, messageId)
      const words = text.trim()
      if (!words || !message || !editable(message) || message.text === words) return
      const at = serverNow()
      change(id, (thread) => replaceMessage(thread, { ...message, text: words, editedAt: at }))
      if (serverId(message)) queueMessageChange({ threadId: id, id: message.id, text: words, at, before: message })
    },

    react: (id, messageId, emoji) => {
      const message = messageOf(id, messageId)
      const { official, blocked } = threadOf(id) ?? {}
      if (!message || blocked) return
      const had = myReactionOf(message, official)
      const next = had === emoji ? null : emoji
      changeOne(id, message.id, (now) => withMyReaction(now, next, official))
      if (serverId(message)) queueReaction({ threadId: id, id: message.id, emoji: next, had, isChannel: official })
    },

    setCap: (cap) => {
      if (cap) set(() => ({ capServer: { cap: cap.cap, left: cap.left, resetsAt: cap.resets_at } }))
    },
    measurePhoto: (id, messageId, size) => changeOne(id, messageId, (message) => ({ ...message, photo: withSize(message.photo, size) })),
    markPlayed: (id, messageId) =>
      changeOne(id, messageId, (message) =>
        message.voice && !message.voice.played ? { ...message, voice: { ...message.voice, played: true } } : message,
      ),

    forward: (id, messageId, to) => {
      const message = messageOf(id, messageId)
      if (!message || !forwardable(message)) return []
      const { text, photo, voice, post: shared, sticker } = message
      const extra: SendExtra = { photo, voice: voice && { ...voice, played: undefined }, post: shared, sticker }
      const places = get().threads.filter((target) => to.includes(target.id) && isOpen(target))
      for (const target of places) get().send(target.id, sticker ? '' : text, extra)
      return places.map((target) => target.id)
    },
  }
}
