import type { ChatMessage, ChatThread, SharedPost, ThreadId } from '#/messages/records'
import type { Bilingual } from '#/ui/i18n/locale'
import type { CapState } from './firstMessages'
import type { SendExtra } from './outboxStore'

export type PeerActivity = 'text' | 'voice'

interface MessagesData extends CapState {
  /** All conversations, in the order of the server's list; who shows them sorts them. */
  threads: ChatThread[]
  inbox: 'loading' | 'ready' | 'failed'
  /** What the other one is doing now, by conversation: writing or speaking. */
  activity: Record<number, PeerActivity>
}

/** What happens to single messages. The conversation comes first, and one that isn't here changes nothing. */
export interface MessageActions {
  setInbox: (inbox: MessagesData['inbox']) => void
  setActivity: (id: ThreadId, activity: PeerActivity | null) => void
  hydrate: (threads: ChatThread[]) => void
  /** The other one has read up to a message. */
  seenUpTo: (id: ThreadId, upTo: number) => void
  /** The person has the conversation before them. */
  read: (id: ThreadId) => void
  receiveWire: (id: ThreadId, message: ChatMessage, clientId?: string | null) => void
  changeWire: (id: ThreadId, message: ChatMessage) => void
  /** Shows a message at once and sends it, however long that takes. It refuses nothing: `useCapLeft` tells whether one may write. */
  send: (id: ThreadId, text: string, extra?: SendExtra) => void
  /** A line that somebody seems to say, in a conversation that only this phone knows. */
  receive: (id: ThreadId, text: Bilingual) => void
  deleteMessage: (id: ThreadId, messageId: string) => void
  retry: (id: ThreadId, messageId: string) => void
  /** The same emoji again takes it back. */
  react: (id: ThreadId, messageId: string, emoji: string) => void
  edit: (id: ThreadId, messageId: string, text: string) => void
  /** As the server tells it. */
  setCap: (cap: { cap: number | null; left: number | null; resets_at: number } | null) => void
  /** The size of a picture, where the server hasn't told it. */
  measurePhoto: (id: ThreadId, messageId: string, size: { w: number; h: number }) => void
  markPlayed: (id: ThreadId, messageId: string) => void
  /** Sends a copy to other conversations, and gives those that get one. See `forwardable`. */
  forward: (id: ThreadId, messageId: string, to: ThreadId[]) => ThreadId[]
}

/** What happens to whole conversations. */
export interface ThreadActions {
  accept: (id: ThreadId) => void
  decline: (id: ThreadId) => void
  /** Screens go through `blockUser` and `unblockUser`, which also know people without a conversation. */
  block: (id: ThreadId) => void
  unblock: (id: ThreadId) => void
  toggleMute: (id: ThreadId) => void
  toggleArchive: (id: ThreadId) => void
  clearThread: (id: ThreadId) => void
  setSkin: (id: ThreadId, skin: string | undefined) => void
  setPattern: (id: ThreadId, pattern: string | undefined) => void
  /** The pinned message again frees it. */
  pin: (id: ThreadId, messageId: string) => void
  archiveMany: (ids: ThreadId[], archived: boolean) => void
  muteMany: (ids: ThreadId[], muted: boolean) => void
  readMany: (ids: ThreadId[]) => void
  clearMany: (ids: ThreadId[]) => void
  /** One more first message for a watched video. False: there are no more today. */
  watchForMessage: () => boolean
  /** Gives the conversations to which the post went. */
  sendPost: (ids: ThreadId[], post: SharedPost, caption: string) => ThreadId[]
}

export type MessagesState = MessagesData & MessageActions & ThreadActions

export type SetMessages = (change: (state: MessagesState) => Partial<MessagesState>) => void
export type GetMessages = () => MessagesState
