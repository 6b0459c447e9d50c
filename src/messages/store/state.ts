import type { ChatMessage, ChatThread, SharedPost } from '#/messages/records'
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
  setActivity: (id: number, activity: PeerActivity | null) => void
  hydrate: (threads: ChatThread[]) => void
  /** The other one has read up to a message. */
  seenUpTo: (id: number, upTo: number) => void
  /** The person has the conversation before them. */
  read: (id: number) => void
  receiveWire: (id: number, message: ChatMessage, clientId?: string | null) => void
  changeWire: (id: number, message: ChatMessage) => void
  /** Shows a message at once and sends it, however long that takes. It refuses nothing: `useCapLeft` tells whether one may write. */
  send: (id: number, text: string, extra?: SendExtra) => void
  /** A line that somebody seems to say, in a conversation that only this phone knows. */
  receive: (id: number, text: Bilingual) => void
  deleteMessage: (id: number, messageId: string) => void
  retry: (id: number, messageId: string) => void
  /** The same emoji again takes it back. */
  react: (id: number, messageId: string, emoji: string) => void
  edit: (id: number, messageId: string, text: string) => void
  /** As the server tells it. */
  setCap: (cap: { cap: number | null; left: number | null; resets_at: number } | null) => void
  /** The size of a picture, where the server hasn't told it. */
  measurePhoto: (id: number, messageId: string, size: { w: number; h: number }) => void
  markPlayed: (id: number, messageId: string) => void
  /** Sends a copy to other conversations, and gives those that get one. See `forwardable`. */
  forward: (id: number, messageId: string, to: number[]) => number[]
}

/** What happens to whole conversations. */
export interface ThreadActions {
  accept: (id: number) => void
  decline: (id: number) => void
  /** Screens go through `blockUser` and `unblockUser`, which also know people without a conversation. */
  block: (id: number) => void
  unblock: (id: number) => void
  toggleMute: (id: number) => void
  toggleArchive: (id: number) => void
  clearThread: (id: number) => void
  setSkin: (id: number, skin: string | undefined) => void
  setPattern: (id: number, pattern: string | undefined) => void
  /** The pinned message again frees it. */
  pin: (id: number, messageId: string) => void
  archiveMany: (ids: number[], archived: boolean) => void
  muteMany: (ids: number[], muted: boolean) => void
  readMany: (ids: number[]) => void
  clearMany: (ids: number[]) => void
  /** One more first message for a watched video. False: there are no more today. */
  watchForMessage: () => boolean
  /** Gives the conversations to which the post went. */
  sendPost: (ids: number[], post: SharedPost, caption: string) => number[]
}

export type MessagesState = MessagesData & MessageActions & ThreadActions

export type SetMessages = (change: (state: MessagesState) => Partial<MessagesState>) => void
export type GetMessages = () => MessagesState
