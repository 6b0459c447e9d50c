import { useEffect, useState } from 'react'
import { includesFolded, matchRange } from '#/core/text/match'
import { normalizeText } from '#/core/text/normalize'
import { pause } from '#/lib/time'
import type { ChatMessage, ChatThread, ThreadLast } from '#/messages/records'
import type { Person } from '#/people/person'

/** Normalizing years of messages takes seconds, so each text is normalized once and cached by its record. */
const folded = new WeakMap<object, string>()
function foldedOf(record: Person | ChatMessage | ThreadLast): string {
  const known = folded.get(record) ?? normalizeText('text' in record ? record.text : record.name)
  folded.set(record, known)
  return known
}

/** Whether a text contains the search text, or each of its words at the start of a word. */
function hasWords(record: Person | ChatMessage | ThreadLast, wanted: string): boolean {
  const text = foldedOf(record)
  return includesFolded(text, wanted) || wanted.split(' ').every((word) => ` ${text}`.includes(` ${word}`))
}

/** Whether the user may be looking for this person. A username must begin with the search text, because many contain numbers. */
const isNamed = (person: Person, wanted: string) => hasWords(person, wanted) || !!person.username?.toLowerCase().startsWith(wanted)

/** The search begins with the people whose names match, or a friend would come after everybody who has written about them. */
export const namedFirst = (threads: readonly ChatThread[], wanted: string): ChatThread[] => [
  ...new Set([...threads.filter(({ person }) => isNamed(person, wanted)), ...threads]),
]

/** A row has room for more letters than these. */
const IN_SIGHT = 20

/** The text from shortly before the searched words, if the row would cut them off. */
function excerptOf(text: string, wanted: string): string {
  const [start] = matchRange(text, wanted) ?? matchRange(text, wanted.split(' ')[0]) ?? [0]
  return start > IN_SIGHT ? `…${text.slice(text.lastIndexOf(' ', start - 2) + 1)}` : text
}

export interface FoundThread {
  thread: ChatThread
  /** The newest message with the searched words, as the row shows it. Absent if the person's name has them, or this phone lacks the message. */
  message?: ChatMessage
}

/** Null if neither the name nor a message of the conversation contains the search text, which must already be normalized. */
export function searchThread(thread: ChatThread, wanted: string): FoundThread | null {
  const { request, blocked, person, last, messages } = thread
  if (request || blocked) return null
  if (isNamed(person, wanted)) return { thread }
  const message = messages.findLast((other) => !other.deleted && hasWords(other, wanted))
  if (message) return { thread, message: { ...message, text: excerptOf(message.text, wanted) } }
  return last && hasWords(last, wanted) ? { thread } : null
}

/** Longest time for which the search may block the page, because the user is still typing. */
const SLICE_MS = 8

interface Found {
  wanted: string
  threads: FoundThread[]
  isDone: boolean
}

/** The conversations that match the search, as they are found. Null without a search text. */
export function useFoundThreads(threads: readonly ChatThread[], query: string): Found | null {
  const wanted = normalizeText(query).replace(/^@/, '')
  const [found, setFound] = useState<Found>({ wanted: '', threads: [], isDone: false })
  useEffect(() => {
    if (!wanted) return
    let isOver = false
    const searchThreads = async () => {
      const here: FoundThread[] = []
      let from = performance.now()
      for (const thread of namedFirst(threads, wanted)) {
        const match = searchThread(thread, wanted)
        if (match) here.push(match)
        if (performance.now() - from < SLICE_MS) continue
        // Earlier results stay until there are more to show.
        setFound((before) =>
          before.wanted === wanted && before.threads.length > here.length ? before : { wanted, threads: [...here], isDone: false },
        )
        await pause(0)
        if (isOver) return
        from = performance.now()
      }
      setFound({ wanted, threads: here, isDone: true })
    }
    void searchThreads()
    return () => {
      isOver = true
    }
  }, [threads, wanted])
  if (!wanted) return null
  return found.wanted === wanted ? found : { wanted, threads: [], isDone: false }
}
