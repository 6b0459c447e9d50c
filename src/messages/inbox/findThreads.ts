import { useEffect, useState } from 'react'
import { pause } from '#/lib/time'
import type { ChatThread, ThreadLast } from '#/messages/records'
import { useLocale } from '#/ui/i18n/hooks'
import type { Bilingual, Locale } from '#/ui/i18n/locale'
import { pick } from '#/ui/i18n/translate'
import { holdsFolded } from '#/ui/text/match'
import { normalizeText } from '#/ui/text/normalize'

/** Folding every message of years takes seconds, so each text is folded once. It is known by the record that holds it. */
const folded: Record<Locale, WeakMap<object, string>> = { fa: new WeakMap(), en: new WeakMap() }
function foldedOf(record: Bilingual | ThreadLast, locale: Locale): string {
  const known = folded[locale].get(record) ?? normalizeText('text' in record ? record.text : pick(record, locale))
  folded[locale].set(record, known)
  return known
}

/** Whether a name or a message of the conversation holds what one looks for, which is folded already. */
export function holds({ request, blocked, person, last, messages }: ChatThread, wanted: string, locale: Locale): boolean {
  if (request || blocked) return false
  return (
    holdsFolded(foldedOf(person.name, locale), wanted) ||
    (!!last && holdsFolded(foldedOf(last, locale), wanted)) ||
    messages.some(({ text, deleted }) => !deleted && holdsFolded(foldedOf(text, locale), wanted))
  )
}

/** One still types meanwhile. */
const SLICE_MS = 8

interface Found {
  wanted: string
  threads: ChatThread[]
  isDone: boolean
}

/** Conversations in which one finds what one looks for, as they are found. Null: nothing is looked for. */
export function useFoundThreads(threads: readonly ChatThread[], query: string): Found | null {
  const locale = useLocale()
  const wanted = normalizeText(query)
  const [found, setFound] = useState<Found>({ wanted: '', threads: [], isDone: false })
  useEffect(() => {
    if (!wanted) return
    let isOver = false
    const look = async () => {
      const here: ChatThread[] = []
      let from = performance.now()
      for (const thread of threads) {
        if (holds(thread, wanted, locale)) here.push(thread)
        if (performance.now() - from < SLICE_MS) continue
        // What was found before stays until there is more to show.
        setFound((before) =>
          before.wanted === wanted && before.threads.length > here.length ? before : { wanted, threads: [...here], isDone: false },
        )
        await pause(0)
        if (isOver) return
        from = performance.now()
      }
      setFound({ wanted, threads: here, isDone: true })
    }
    void look()
    return () => {
      isOver = true
    }
  }, [threads, wanted, locale])
  if (!wanted) return null
  return found.wanted === wanted ? found : { wanted, threads: [], isDone: false }
}
