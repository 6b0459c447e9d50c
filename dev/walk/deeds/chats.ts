import { quoteOf } from '#/messages/records'
import { myReactionOf } from '#/messages/store/change/reactions'
import type { Phone } from '../phone'
import { markOf } from '../wishes'
import { type Deeds, pickNth } from './deed'

/** A conversation with its oldest and latest messages on the phone, and what can be done with it. */
function readChat({ app, others }: Phone, n: number) {
  const { threads, ...chat } = app.useMessages.getState()
  const thread = pickNth(
    threads.filter(({ person, blocked }) => !blocked && others.includes(person.id)),
    n,
  )
  const all = thread?.messages.filter(({ deleted, kind }) => !deleted && !kind) ?? []
  const messages = all.filter((_, k) => k < 2 || k >= all.length - 4)
  return { id: thread?.id ?? 0, thread, messages, own: messages.filter(({ mine }) => mine), ...chat }
}

export const inChats: Deeds = {
  writes: (phone, n, { newText, phones }) => {
    const { id, thread, messages, send } = readChat(phone, n)
    // Nobody writes to a person whom they have just blocked on their other phone.
    const isBlocked = phones.some(
      ({ app, user }) => user === phone.user && app.useBlocksStore.getState().ids.includes(thread?.person.id ?? 0),
    )
    if (!id || isBlocked) return
    const text = newText('message')
    const answered = (n >> 8) % 2 ? pickNth(messages, n >> 4) : undefined
    send(id, text, { replyTo: answered && quoteOf(answered) })
    return { [`texts.${text}`]: text }
  },
  edits: (phone, n) => {
    const { id, own, edit } = readChat(phone, n)
    const message = pickNth(own, n >> 4)
    if (!message || !phone.app.editable(message)) return
    const text = `${markOf(message.text)} edited ${n}`
    edit(id, message.id, text)
    return { [`texts.${markOf(text)}`]: text }
  },
  deletes: (phone, n) => {
    const { id, own, deleteMessage } = readChat(phone, n)
    const message = pickNth(own, n >> 4)
    if (!message) return
    deleteMessage(id, message.id)
    return { [`texts.${markOf(message.text)}`]: null }
  },
  hidesMessage: (phone, n) => {
    const { id, messages, deleteMessage } = readChat(phone, n)
    const message = pickNth(
      messages.filter(({ mine }) => !mine),
      n >> 4,
    )
    if (message) deleteMessage(id, message.id)
  },
  reacts: (phone, n, { together, phones }) => {
    // The same emoji again removes it, so two phones whose requests arrive at the same moment would undo each other.
    const isUnsent = ({ app, runOnPhone }: Phone) => runOnPhone(() => app.queuedKinds().includes('message.reaction'))
    if (together || phones.some((other) => other !== phone && other.user === phone.user && isUnsent(other))) return
    const { id, messages, react } = readChat(phone, n)
    const message = pickNth(messages, n >> 4)
    if (!message) return
    const emoji = pickNth(['love', 'fire'], n >> 8)!
    react(id, message.id, emoji)
    return { [`reacted.${message.id}`]: myReactionOf(message) !== emoji && emoji }
  },
  reads: (phone, n) => {
    const { id, read } = readChat(phone, n)
    read(id)
  },
  scrollsUp: async (phone, n) => {
    await phone.app.loadOlder(readChat(phone, n).id)
  },
  mutesChat: (phone, n) => {
    const { id, thread, toggleMute } = readChat(phone, n)
    toggleMute(id)
    return { [`chats.${id}.muted`]: !thread?.muted }
  },
  archivesChat: (phone, n) => {
    const { id, toggleArchive } = readChat(phone, n)
    toggleArchive(id)
  },
  deletesChat: (phone, n, { wishes }) => {
    const { id, clearThread } = readChat(phone, n)
    if (!id) return
    // Messages that are still being sent are withdrawn.
    wishes.ignoreNames(/^texts\.message/)
    clearThread(id)
  },
}
