import { useEffect, useState } from 'react'
import { fromServer } from '#/core/net/withoutAccount'
import { findPeople } from './findPeople'
import type { Person } from './person'
import { searchPeople } from './searchPeople'

const ASKS_AFTER_MS = 220
const SHORTEST = 2

/** Whom the server knows by this name. Who was found before stays as long as the name still fits. */
export function usePeopleByName(query: string): readonly Person[] {
  const [found, setFound] = useState<{ query: string; people: readonly Person[] }>({ query: '', people: [] })
  const wanted = query.trim().replace(/^@/, '')
  const asks = wanted.length >= SHORTEST
  useEffect(() => {
    if (!asks) return
    const asking = new AbortController()
    const timer = setTimeout(() => {
      void fromServer(null, () => searchPeople(wanted, asking.signal)).then((answer) => {
        if (answer && !asking.signal.aborted) setFound({ query: wanted, people: answer.people })
      })
    }, ASKS_AFTER_MS)
    return () => {
      clearTimeout(timer)
      asking.abort()
    }
  }, [asks, wanted])
  if (!asks) return []
  return found.query === wanted ? found.people : findPeople(found.people, wanted)
}
