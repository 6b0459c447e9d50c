import type { ChatMessage } from '#/messages/records'

/** Number of messages that are rendered or replaced together. It is small enough that rendering them doesn't cost a frame. */
export const CHUNK_SIZE = 10

/** Stays the same when a message gets its id from the server. */
export const rowKey = ({ id, clientId = id }: ChatMessage): string => clientId

/**
 * The keys of the messages that start a stretch. Existing starts remain when messages are added before or after them, so that nothing
 * renders again. Returns `known` itself if nothing has changed.
 */
export function chunkStarts(messages: readonly ChatMessage[], known: ReadonlySet<string>): ReadonlySet<string> {
  const starts = new Set<string>()
  let length = 0
  for (const message of messages) {
    const key = rowKey(message)
    if (!length || length === CHUNK_SIZE || known.has(key)) {
      starts.add(key)
      length = 0
    }
    length++
  }
  return starts.size === known.size && [...starts].every((key) => known.has(key)) ? known : starts
}

/** Splits the messages into stretches. */
export function splitIntoChunks(messages: readonly ChatMessage[], starts: ReadonlySet<string>): ChatMessage[][] {
  const stretches: ChatMessage[][] = []
  for (const message of messages) {
    if (!stretches.length || starts.has(rowKey(message))) stretches.push([])
    stretches.at(-1)!.push(message)
  }
  return stretches
}
