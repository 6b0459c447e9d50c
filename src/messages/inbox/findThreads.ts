import { useEffect, useState } from 'react'
import { includesFolded } from '#/core/text/match'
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

/** Whether a name or a message of the conversation contains the search text, which must already be normalized. */
export function matchesSearch({ request, blocked, person, last, messages }: ChatThread, wanted: string): boolean {
  if (request || blocked) return false
  return (
    includesFolded(foldedOf(person), wanted) ||
    (!!last && includesFolded(foldedOf(last), wanted)) ||
    messages.some((message) => !message.deleted && includesFolded(foldedOf(message), wanted))
  )
}

/** Longest time for which the search may block the page, because the user is still typing. */
const SLICE_MS = 8

interface Found {
  wanted: string
  threads: ChatThread[]
  isDone: boolean
}

/** The conversations that match the search, as they are found. Null without a search text. */
export function useFoundThreads(threads: readonly ChatThread[], query: string): Found | null {
  const wanted = normalizeText(query)
  const [found, setFound] = useState<Found>({ wanted: '', threads: [], isDone: false })
  useEffect(() => {
    if (!wanted) return
    let isOver = false
    const searchThreads = async () => {
      const here: ChatThread[] = []
      let from = performance.now()
      for (const thread of threads) {
        if (matchesSearch(thread, wanted)) here.push(thread)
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
