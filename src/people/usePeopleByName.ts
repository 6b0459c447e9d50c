import { useEffect, useState } from 'react'
import { hasSession } from '#/core/net/tokens'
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
    if (!asks || !hasSession()) return
    const asking = new AbortController()
    const timer = setTimeout(() => {
      searchPeople(wanted, asking.signal).then(
        ({ people }) => asking.signal.aborted || setFound({ query: wanted, people }),
        () => {},
      )
    }, ASKS_AFTER_MS)
    return () => {
      clearTimeout(timer)
      asking.abort()
    }
  }, [asks, wanted])
  if (!asks) return []
  return found.query === wanted ? found.people : findPeople(found.people, wanted)
}
