import { serverNow } from '#/core/clock/serverClock'
import { isForwardable, kindOf } from '#/messages/kinds'
import { type ChatMessage, type ChatThread, renewQuote } from '#/messages/records'
import { useWalletStore } from '#/rewards/walletStore'
import { capLeft, countMessage, isFirstMessage } from '../firstMessages'
import { acceptChange, acceptMessages } from '../receive/acceptMessages'
import { changeMessage, replaceMessage, seenUpTo, serverId, withSize } from '../receive/merge'
import { queueMessage, resendMessage, withdrawMessages } from '../send/outbox'
import type { MessageActions } from '../state'
import { allThreads, changeThread, knownData, showNewMessage, threadById } from '../threads'
import { editable, eraseMessage, queueMessageChange } from './messageChanges'
import { myReactionOf, queueReaction, withMyReaction } from './reactions'
import { threadActions } from './threadActions'

/** Nobody can write to the app's channel, to a blocked person, or to an account that has ended. */
export const canWriteIn = (thread?: ChatThread): boolean => !thread?.official && !thread?.blocked && !thread?.ended
const canChatIn = (thread: ChatThread) => canWriteIn(thread) && !thread.request

/** Also finds a message by its client id, which a menu opened before the message was stored still uses. */
const messageOf = (id: number, messageId: string) =>
  threadById(id)?.messages.find((message) => message.id === messageId || message.clientId === messageId)
const changeOne = (id: number, messageId: string, change: (message: ChatMessage) => ChatMessage) =>
  changeThread(id, (thread) => changeMessage(thread, messageId, change))

const send: MessageActions['send'] = (id, text, extra = {}) => {
  const thread = threadById(id)
  const body = text.trim()
  if (!thread || !(body || kindOf(extra))) return
  knownData.setState((state) => countMessage(state, isFirstMessage(thread)))
  // The server does the same, but an earlier choice may still wait to be sent.
  if (thread.archived) threadActions.archiveMany([id], false)
  queueMessage(id, body, { ...extra, replyTo: renewQuote(extra.replyTo, thread.messages) })
}

export const messageActions: MessageActions = {
  setInbox: (inbox) => knownData.setState({ inbox }),
  setActivity: (id, activity) =>
    knownData.setState((state) => {
      if ((state.activity[id] ?? null) === activity) return state
      const { [id]: _, ...others } = state.activity
      return { activity: activity ? { ...others, [id]: activity } : others }
    }),
  setCap: (cap) => {
    if (cap) knownData.setState({ capServer: { cap: cap.cap, left: cap.left, resetsAt: cap.resets_at } })
  },
  hydrate: (threads) => knownData.setState({ threads }),
  seenUpTo: (id, upTo) => changeThread(id, (thread) => seenUpTo(thread, upTo)),

  receiveWire: (id, message, clientId) => {
    const sent = message.mine && clientId ? messageOf(id, clientId) : undefined
    const named = message.mine && clientId ? { ...message, clientId } : message
    for (const copy of acceptMessages(id, [named], performance.now())) {
      // A new message brings a conversation back from the archive. For a message from this phone, `send` did it.
      if (!sent && !copy.deleted && threadById(id)?.archived) threadActions.archiveMany([id], false)
      showNewMessage(id, copy)
    }
  },
  changeWire: (id, message) => {
    // The user may have deleted it only for themselves.
    const isDeleted = messageOf(id, message.id)?.deleted
    for (const copy of acceptChange(id, message)) if (!isDeleted) changeThread(id, (thread) => replaceMessage(thread, copy))
  },

  send,
  sendPost: (ids, post, caption) => {
    let left = capLeft(knownData.getState(), useWalletStore.getState().gold)
    const chosen = allThreads().filter((thread) => {
      const { id, request, blocked, official, support } = thread
      if (!ids.includes(id) || request || blocked || official || support) return false
      return !isFirstMessage(thread) || left-- > 0
    })
    for (const { id } of chosen) send(id, caption, { post })
    return chosen.map(({ id }) => id)
  },
  forward: (id, messageId, to) => {
    const message = messageOf(id, messageId)
    if (!message || !isForwardable(message)) return []
    const { text, kind } = message
    const places = allThreads().filter((target) => to.includes(target.id) && canChatIn(target))
    for (const target of places) send(target.id, text, kind && { [kind]: message[kind] })
    return places.map((target) => target.id)
  },
  retry: resendMessage,
  receive: (id, text) =>
    changeThread(id, (thread) => {
      const line: ChatMessage = { id: `them-${id}-${thread.messages.length}`, mine: false, text, at: serverNow() }
      const seen = thread.messages.map((message) => (message.mine && !message.seen ? { ...message, seen: true } : message))
      return { ...thread, messages: [...seen, line] }
    }),

  deleteMessage: (id, messageId) => {
    if (withdrawMessages(messageId)) return
    const message = messageOf(id, messageId)
    if (!message || message.deleted) return
    changeThread(id, (thread) => replaceMessage(thread, eraseMessage(message)))
    if (serverId(message)) queueMessageChange({ threadId: id, id: message.id, text: null, at: serverNow(), before: message })
  },
  edit: (id, messageId, text) => {
    const message = messageOf(id, messageId)
    const words = text.trim()
    if (!words || !message || !editable(message) || message.text === words) return
    const at = serverNow()
    changeThread(id, (thread) => replaceMessage(thread, { ...message, text: words, editedAt: at }))
    if (serverId(message)) queueMessageChange({ threadId: id, id: message.id, text: words, at, before: message })
  },
  react: (id, messageId, emoji) => {
    const message = messageOf(id, messageId)
    const { official, blocked } = threadById(id) ?? {}
    if (!message || blocked) return
    const had = myReactionOf(message, official)
    const next = had === emoji ? null : emoji
    changeOne(id, message.id, (now) => withMyReaction(now, next, official))
    if (serverId(message)) queueReaction({ threadId: id, id: message.id, emoji: next, had, isChannel: official })
  },

  measurePhoto: (id, messageId, size) => changeOne(id, messageId, (message) => ({ ...message, photo: withSize(message.photo, size) })),
  markPlayed: (id, messageId) =>
    changeOne(id, messageId, (message) =>
      message.voice && !message.voice.played ? { ...message, voice: { ...message.voice, played: true } } : message,
    ),
}
