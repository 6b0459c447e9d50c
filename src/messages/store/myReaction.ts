import type { ChatMessage } from '../records'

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
