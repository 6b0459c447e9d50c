import { ApiError, isRefusal } from '#/core/net/apiClient'
import { serverNow } from '#/core/net/serverClock'
import { type ApiMessage, type ChatMessage, type ChatThread, toChatMessage } from '#/messages/records'
import { bilingual } from '#/ui/i18n/bilingual'
import { deleteServerMessage, patchMessage, postReaction } from './chatApi'
import { chatUser } from './chatUser'
import { isWhole } from './continuity'
import { countMessage, isFirstMessage } from './firstMessages'
import { changeMessage, newestServerId, putMessage, replaceMessage, seenUpTo, serverId } from './merge'
import { isWithdrawn, post, recognise, retryEntry, type SendExtra, settle, withdraw } from './outbox'
import { myReactionOf, withMyReaction } from './reactions'
import { markRead } from './readMarks'
import { sayTrouble } from './sayTrouble'
import type { GetMessages, MessageActions, SetMessages } from './state'
import { isChanging, noteChange, wish } from './turns'

/** How long after sending a message its words can be changed. */
export const EDIT_WINDOW_MS = 15 * 60_000

export const editable = ({ mine, deleted, state, kind, at }: ChatMessage, now = serverNow()): boolean =>
  mine && !deleted && !state && (kind === undefined || kind === 'photo') && now - at <= EDIT_WINDOW_MS

/** Whether another conversation can have a copy. Games, notices and the app's own lines belong where they are. */
export const forwardable = ({ state, deleted, kind, text, photo, voice, post, sticker }: ChatMessage): boolean =>
  !state && !deleted && (kind ? !!(photo ?? voice ?? post ?? sticker?.code) : !!text.fa)

/** Where the person can write. */
const isOpen = ({ official, blocked, request }: ChatThread) => !official && !blocked && !request

const erased = (message: ChatMessage): ChatMessage => ({
  ...message,
  deleted: true,
  text: bilingual(''),
  kind: undefined,
  voice: undefined,
  photo: undefined,
  game: undefined,
  post: undefined,
  sticker: undefined,
  reactions: undefined,
})

export function messageActions(set: SetMessages, get: GetMessages): MessageActions {
  const threadOf = (id: number) => get().threads.find((thread) => thread.id === id)
  const messageOf = (id: number, messageId: string) => threadOf(id)?.messages.find((message) => message.id === messageId)
  const change = (id: number, to: (thread: ChatThread) => ChatThread) =>
    set((state) => {
      const before = state.threads.find((thread) => thread.id === id)
      const after = before && to(before)
      return after === before ? state : { threads: state.threads.map((thread) => (thread === before ? after! : thread)) }
    })
  const changeOne = (id: number, messageId: string, to: (message: ChatMessage) => ChatMessage) =>
    change(id, (thread) => changeMessage(thread, messageId, to))
  const copyOf = (message: ApiMessage) => toChatMessage(message, chatUser(), null)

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
    read: (id) => {
      const thread = threadOf(id)
      if (!thread?.unread) return
      const newest = Math.max(newestServerId(thread.messages), Number(thread.last?.id ?? 0))
      if (newest > 0) markRead(id, newest)
      change(id, (now) => ({ ...now, unread: 0 }))
    },

    receiveWire: (id, message, clientId) => {
      const named = message.mine && clientId ? { ...message, clientId } : message
      if (isWithdrawn(id, named)) return
      if (named.clientId) settle(named.clientId)
      else if (named.mine) recognise(id, named)
      change(id, (thread) => putMessage(thread, named, isWhole(id)))
    },
    changeWire: (id, message) => {
      change(id, (thread) => {
        const shown = isChanging(message.id) && !message.deleted && thread.messages.find((one) => one.id === message.id)
        if (!shown) return replaceMessage(thread, message)
        // What the person has just done to it holds; of the others' doings there are only reactions.
        const { reactions, reactionCounts, myReaction } = message
        const mine = myReactionOf(shown, thread.official)
        return replaceMessage(thread, withMyReaction({ ...shown, reactions, reactionCounts, myReaction }, mine, thread.official))
      })
      noteChange(message.id)
    },

    send: (id, text, extra: SendExtra = {}) => {
      const thread = threadOf(id)
      const body = text.trim()
      const { voice, photo, post: shared, game, sticker } = extra
      if (!thread || !(body || voice || photo || shared || game || sticker)) return
      get().read(id)
      set((state) => countMessage(state, isFirstMessage(thread)))
      post(id, body, extra)
    },
    receive: (id, text) =>
      change(id, (thread) => {
        const line: ChatMessage = { id: `them-${id}-${thread.messages.length}`, mine: false, text, at: Date.now() }
        const seen = thread.messages.map((message) => (message.mine && !message.seen ? { ...message, seen: true } : message))
        return { ...thread, messages: [...seen, line] }
      }),
    retry: (_, messageId) => retryEntry(messageId, true),

    deleteMessage: (id, messageId) => {
      if (withdraw(messageId)) return
      const [message, pinnedId] = [messageOf(id, messageId), threadOf(id)?.pinnedId]
      if (!message || message.deleted) return
      change(id, (thread) => replaceMessage(thread, erased(message)))
      if (!serverId(message)) return
      wish(message, {
        ask: async (key) => {
          await deleteServerMessage(id, messageId, key)
          return erased(message)
        },
        undo: (known, error) => {
          if (error instanceof ApiError && error.status === 404) return
          change(id, (thread) => ({ ...replaceMessage(thread, known), pinnedId: thread.pinnedId ?? pinnedId }))
          sayTrouble('lost')
        },
      })
    },

    edit: (id, messageId, text) => {
      const message = messageOf(id, messageId)
      const words = text.trim()
      if (!words || !message || !editable(message) || (message.text.fa === words && message.text.en === words)) return
      change(id, (thread) => replaceMessage(thread, { ...message, text: bilingual(words), editedAt: Date.now() }))
      if (!serverId(message)) return
      wish(message, {
        ask: async (key) => copyOf(await patchMessage(id, messageId, words, key)),
        undo: (known, error) => {
          // A later edit has its own turn.
          if (messageOf(id, messageId)?.text.fa !== words) return
          changeOne(id, messageId, (now) => ({ ...now, text: known.text, editedAt: known.editedAt }))
          sayTrouble(isRefusal(error) ? 'tooLate' : 'lost')
        },
      })
    },

    react: (id, messageId, emoji) => {
      const message = messageOf(id, messageId)
      if (!message) return
      const official = threadOf(id)?.official
      const shown = () => myReactionOf(messageOf(id, messageId) ?? message, official)
      const show = (mine: string | null) => changeOne(id, messageId, (now) => withMyReaction(now, mine, official))
      show(shown() === emoji ? null : emoji)
      if (!serverId(message)) return
      wish(message, {
        ask: async (key, known) => {
          const [wanted, had] = [shown(), myReactionOf(known, official)]
          // Quick taps have led back to where the server is.
          if (wanted === had) return undefined
          return copyOf(await postReaction(id, messageId, wanted ?? had!, key))
        },
        undo: (known) => show(myReactionOf(known, official)),
      })
    },

    setCap: (cap) => {
      if (cap) set(() => ({ capServer: { cap: cap.cap, left: cap.left, resetsAt: cap.resets_at } }))
    },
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
      for (const target of places) get().send(target.id, sticker ? '' : text.fa, extra)
      return places.map((target) => target.id)
    },
  }
}
