import { queuedWrite } from '#/core/net/writing/writeQueue'
import { perUserMemory } from '#/core/storage/persistedStore'
import type { ChatMessage } from '#/messages/records'
import { fetchMessage } from '../chatApi'
import { chatUserId } from '../chatUserId'
import { changeMessage } from '../receive/merge'
import { changeThread, threadById } from '../threads'

const emptyToUndefined = <T>(list: T[]) => (list.length ? list : undefined)

/** The current user's reaction. */
export const myReactionOf = ({ reactions, myReaction }: ChatMessage, official = false): string | null =>
  (official ? myReaction : reactions?.find(({ mine }) => mine)?.emoji) ?? null

function moveCount(counts: ChatMessage['reactionCounts'], before: string | null, after: string | null): ChatMessage['reactionCounts'] {
  const totals = new Map(counts?.map(({ emoji, count }) => [emoji, count]))
  if (before) totals.set(before, (totals.get(before) ?? 1) - 1)
  if (after) totals.set(after, (totals.get(after) ?? 0) + 1)
  const list = [...totals].flatMap(([emoji, count]) => (count > 0 ? { emoji, count } : []))
  return emptyToUndefined(list.sort((a, b) => b.count - a.count))
}

/**
 * Returns the message with this reaction of the current user. In a channel only the counts change. Between two people it is listed next to
 * the other user's.
 */
export function withMyReaction(message: ChatMessage, emoji: string | null, official = false): ChatMessage {
  const before = myReactionOf(message, official)
  if (before === emoji) return message
  if (official) return { ...message, myReaction: emoji, reactionCounts: moveCount(message.reactionCounts, before, emoji) }
  const others = message.reactions?.filter(({ mine }) => !mine) ?? []
  return { ...message, reactions: emptyToUndefined(emoji ? [...others, { emoji, mine: true }] : others) }
}

/** The reaction that the user wants a message to have. */
interface ReactionChange {
  threadId: number
  id: string
  /** Null: none. */
  emoji: string | null
  /** The reaction before the change, as far as this phone knows. */
  had: string | null
  isChannel?: boolean
}

/** Shows the reaction that the server has, if it isn't the wanted one. */
const showReaction = ({ threadId, id, isChannel }: ReactionChange, emoji: string | null) =>
  changeThread(threadId, (thread) => changeMessage(thread, id, (message) => withMyReaction(message, emoji, isChannel)))

/** Ids of messages whose wish was sent, perhaps without a response. */
const sent = perUserMemory(() => new Set<string>())

/**
 * The server has no request that sets a reaction: the same emoji again removes it. So its reaction is read before each attempt. A repeated
 * attempt has the same idempotency key and switches nothing back.
 */
const reactions = queuedWrite<ReactionChange>('message.reaction', {
  // `acceptMessages` adds what a page lacks.
  changes: [],
  dedupeKey: ({ id }) => id,
  call: ({ threadId, id, emoji, had }) => ({ path: `/conversations/${threadId}/messages/${id}/react`, json: { emoji: emoji ?? had } }),
  isStillValid: async (wish) => {
    const { id, emoji, had, threadId, isChannel } = wish
    if (threadById(threadId)?.blocked) return false
    const message = await fetchMessage(threadId, id, chatUserId())
    const isReplaced = !reactions.pending().some(({ data }) => data === wish)
    if (!message || isReplaced) return false
    // For channels, some servers send only the counts.
    const now = isChannel && message.myReaction === undefined ? had : myReactionOf(message, isChannel)
    const isChosenElsewhere = now !== had && sent().has(id)
    if (now === emoji || isChosenElsewhere) {
      showReaction(wish, now)
      return false
    }
    if (emoji === null && now !== had) {
      // Only the emoji that is there can be removed.
      void reactions.enqueue({ ...wish, had: now })
      return false
    }
    sent().add(id)
    return true
  },
  onRefused: (wish) => showReaction(wish, wish.had),
})

export function queueReaction(wish: ReactionChange): void {
  const earlier = reactions.pending().find(({ data }) => data.id === wish.id)?.data
  // Setting and removing an emoji is the same request, which the queue would take for a repetition.
  void reactions.cancel(wish)
  sent().delete(wish.id)
  void reactions.enqueue({ ...wish, had: earlier ? earlier.had : wish.had })
}

/** The server's copy with the user's reaction that it may lack. */
export function withReaction(message: ChatMessage, requestedAt: number): ChatMessage {
  const wish = reactions.newerThan(requestedAt).find(({ data }) => data.id === message.id)?.data
  // If a channel doesn't say which reaction is the user's, its counts may include it.
  const isUnclear = wish?.isChannel && message.myReaction === undefined
  return wish && !message.deleted && !isUnclear ? withMyReaction(message, wish.emoji, wish.isChannel) : message
}
