import type { ChatMessage } from '#/messages/records'

/** How many messages are drawn, or left out, together: so few that drawing them costs no frame. */
export const STRETCH = 10

/** It stays the same when a message gets its number. */
export const rowKey = ({ id, clientId = id }: ChatMessage): string => clientId

/**
 * Which messages begin a stretch. Those that did go on doing so, whatever comes before and after them, so that nothing that is drawn
 * is drawn anew. Gives `known` itself when nothing has changed.
 */
export function startsOf(messages: readonly ChatMessage[], known: ReadonlySet<string>): ReadonlySet<string> {
  const starts = new Set<string>()
  let length = 0
  for (const message of messages) {
    const key = rowKey(message)
    if (!length || length === STRETCH || known.has(key)) {
      starts.add(key)
      length = 0
    }
    length++
  }
  return starts.size === known.size && [...starts].every((key) => known.has(key)) ? known : starts
}

/** The messages by stretches. */
export function cutAt(messages: readonly ChatMessage[], starts: ReadonlySet<string>): ChatMessage[][] {
  const stretches: ChatMessage[][] = []
  for (const message of messages) {
    if (!stretches.length || starts.has(rowKey(message))) stretches.push([])
    stretches.at(-1)!.push(message)
  }
  return stretches
}
