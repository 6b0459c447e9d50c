import type { ChatMessage, ChatThread, KnownThread, SharedPost, ThreadId } from '#/messages/records'
import type { CapState } from './firstMessages'
import type { SendExtra } from './send/outboxStore'

export type PeerActivity = 'text' | 'voice'

export interface KnownData extends CapState {
  /** All conversations. Those with the newest messages come first. */
  threads: KnownThread[]
  inbox: 'loading' | 'ready' | 'failed'
  /** A list has arrived since the start. Until then, the stored conversations may lack new messages. */
  hasList: boolean
  /** The other user's current activity, by conversation: typing or recording. */
  activity: Record<number, PeerActivity>
}

export interface MessagesData extends KnownData {
  threads: ChatThread[]
}

/** Actions on single messages. They take the conversation's id first, and do nothing if it isn't loaded. */
export interface MessageActions {
  setInbox: (inbox: MessagesData['inbox']) => void
  setActivity: (id: ThreadId, activity: PeerActivity | null) => void
  hydrate: (threads: ChatThread[]) => void
  /** The other user has read everything up to this message. */
  seenUpTo: (id: ThreadId, upTo: number) => void
  receiveWire: (id: ThreadId, message: ChatMessage, clientId?: string | null) => void
  changeWire: (id: ThreadId, message: ChatMessage) => void
  /** Shows a message at once and sends it, however long that takes. It checks no limits: see `useCapLeft`. */
  send: (id: ThreadId, text: string, extra?: SendExtra) => void
  /** Returns the ids of the conversations that get the post. */
  sendPost: (ids: ThreadId[], post: SharedPost, caption: string) => ThreadId[]
  /** Adds a line that appears to come from the other user, in a conversation that exists only on this phone. */
  receive: (id: ThreadId, text: string) => void
  deleteMessage: (id: ThreadId, messageId: string) => void
  retry: (id: ThreadId, messageId: string) => void
  /** The same emoji again removes the reaction. */
  react: (id: ThreadId, messageId: string, emoji: string) => void
  edit: (id: ThreadId, messageId: string, text: string) => void
  /** As sent by the server. */
  setCap: (cap: { cap: number | null; left: number | null; resets_at: number } | null) => void
  /** Sets the size of a picture if the server hasn't sent it. */
  measurePhoto: (id: ThreadId, messageId: string, size: { w: number; h: number }) => void
  markPlayed: (id: ThreadId, messageId: string) => void
  /** Sends a copy to other conversations, and returns the ids of those that get one. See `isForwardable`. */
  forward: (id: ThreadId, messageId: string, to: ThreadId[]) => ThreadId[]
}

/** Actions on whole conversations. */
export interface ThreadActions {
  accept: (id: ThreadId) => void
  decline: (id: ThreadId) => void
  /** Screens call `blockUser` and `unblockUser`, which also work for people without a conversation. */
  block: (id: ThreadId) => void
  unblock: (id: ThreadId) => void
  toggleMute: (id: ThreadId) => void
  toggleArchive: (id: ThreadId) => void
  clearThread: (id: ThreadId) => void
  setSkin: (id: ThreadId, skin: string | undefined) => void
  setPattern: (id: ThreadId, pattern: string | undefined) => void
  /** Pinning the pinned message again unpins it. */
  pin: (id: ThreadId, messageId: string) => void
  archiveMany: (ids: ThreadId[], archived: boolean) => void
  muteMany: (ids: ThreadId[], muted: boolean) => void
  /**
   * The user has seen all messages, or only the one in a notice from `shownAt`. The phone's tray also shows a few before it. Their sender is
   * told: see `readMarks.ts`.
   */
  read: (id: ThreadId, shownAt?: number, isInTray?: boolean) => void
  /** The user marks them as read. See `read`. */
  readMany: (ids: ThreadId[]) => void
  clearMany: (ids: ThreadId[]) => void
  /** Adds one first message for a watched video. False: no more videos count today. */
  watchForMessage: () => boolean
}

export type MessagesState = MessagesData & MessageActions & ThreadActions
