import { DAY } from '#/lib/time'
import type { ChatMessage, ChatThread } from '#/messages/records'
import { opened as hasWritten } from '#/messages/store/firstMessages'
import type { SeenMatches } from '#/messages/store/list/newMatches'
import { lastOf } from '#/messages/store/receive/merge'

/** A conversation without messages for this long moves to the quiet section, unless some are unread. */
const QUIET_MS = 7 * DAY

interface Inbox {
  main: ChatThread[]
  quiet: ChatThread[]
  /** Conversations without messages. */
  fresh: ChatThread[]
  archived: ChatThread[]
  requests: ChatThread[]
}

/** The message that a row shows and that decides its place. Skips the line about how two people met. */
export function lastShownMessage(thread: ChatThread): ChatMessage | undefined {
  const last = lastOf(thread, true)
  if (!last?.system || !thread.unread) return last
  // What somebody has written during a block stands above the line about its end.
  return lastOf({ ...thread, messages: thread.messages.filter(({ system }) => !system) })
}

/** The message that a row shows as not sent. Later ones that are still on their way don't hide it. */
export function lastFailedMessage(thread: ChatThread): ChatMessage | undefined {
  const last = lastShownMessage({ ...thread, messages: thread.messages.filter(({ state }) => !state || state === 'failed') })
  return last?.state === 'failed' ? last : undefined
}

export const isWaiting = ({ unread, muted }: ChatThread): boolean => unread > 0 && !muted

function placeOf(thread: ChatThread, now: number, openedAt = Number.NEGATIVE_INFINITY): keyof Inbox {
  if (thread.request) return 'requests'
  if (thread.archived) return 'archived'
  const last = lastShownMessage(thread)
  // If the user has opened it recently, perhaps to write a message, it stays in the main list.
  if (!last) return now - openedAt > QUIET_MS ? 'fresh' : 'main'
  if (thread.support || thread.official) return 'main'
  return isWaiting(thread) || now - last.at <= QUIET_MS ? 'main' : 'quiet'
}

/** Declining a game isn't an answer, or each stranger who has invited the user would count as a friend. */
const hasAnswered = (thread: ChatThread) =>
  hasWritten({ ...thread, messages: thread.messages.filter(({ game }) => game?.state !== 'declined') })

const NOBODY: ReadonlySet<number> = new Set()

/**
 * Sorts the conversations into the parts of the inbox. `opened`: when the user opened those that have no messages yet. `chosen`: the people
 * whom the user follows or likes. Their unread messages come first, as do those of people to whom the user has written. Strangers don't, or
 * many first messages would bury the friends.
 */
export function sortThreads(
  threads: readonly ChatThread[],
  now: number,
  opened: SeenMatches['opened'] = {},
  chosen: ReadonlySet<number> = NOBODY,
): Inbox {
  const lastAt = (thread: ChatThread) => lastShownMessage(thread)?.at ?? opened[thread.id] ?? 0
  const byTime = (a: ChatThread, b: ChatThread) => lastAt(b) - lastAt(a)
  const inbox: Inbox = { main: [], quiet: [], fresh: [], archived: [], requests: [] }
  for (const thread of threads) if (!thread.blocked) inbox[placeOf(thread, now, opened[thread.id])].push(thread)
  const isKnown = (thread: ChatThread) =>
    thread.official || thread.support || chosen.has(thread.person.id) || thread.last?.mine || hasAnswered(thread)
  const first = new Set(inbox.main.filter((thread) => isWaiting(thread) && isKnown(thread)))
  inbox.main.sort((a, b) => Number(b.priority) - Number(a.priority) || Number(first.has(b)) - Number(first.has(a)) || byTime(a, b))
  inbox.fresh.sort((a, b) => Number(b.person.online) - Number(a.person.online) || b.person.match - a.person.match)
  inbox.quiet.sort(byTime)
  inbox.archived.sort(byTime)
  return inbox
}
