import { useEffect, useEffectEvent, useState } from 'react'
import { failureOf } from '#/core/net/failure'
import { findPeople } from './findPeople'
import type { Person } from './person'
import { NOBODY_FOUND, searchPeople } from './searchPeople'

const ASKS_AFTER_MS = 220
const MIN_LENGTH = 2

export interface PeopleByName {
  people: readonly Person[]
  /** The name is long enough for a search. */
  isSearching: boolean
  /** `known`: the server has responded. `lost`: it couldn't be reached. */
  state: 'known' | 'waiting' | 'lost'
  retry: () => Promise<unknown>
}

/** The people whom the server finds by this name. Earlier results stay as long as they still match. */
export function usePeopleByName(query: string): PeopleByName {
  const [found, setFound] = useState<{ query: string; people: readonly Person[]; lost?: string }>({ query: '', people: [] })
  const wanted = query.trim().replace(/^@/, '')
  const isSearching = wanted.length >= MIN_LENGTH

  async function searchByName(signal?: AbortSignal): Promise<void> {
    const answer = await searchPeople(wanted, signal).catch((error) => (failureOf(error) === 'account' ? NOBODY_FOUND : null))
    if (!signal?.aborted) setFound((before) => (answer ? { query: wanted, people: answer.people } : { ...before, lost: wanted }))
  }
  const begin = useEffectEvent(searchByName)
  useEffect(() => {
    if (!isSearching || !wanted) return
    const search = new AbortController()
    const timer = setTimeout(() => void begin(search.signal), ASKS_AFTER_MS)
    return () => {
      clearTimeout(timer)
      search.abort()
    }
  }, [isSearching, wanted])

  const isKnown = !isSearching || found.query === wanted
  return {
    isSearching,
    people: !isSearching ? [] : isKnown ? found.people : findPeople(found.people, wanted),
    state: isKnown ? 'known' : found.lost === wanted ? 'lost' : 'waiting',
    retry: () => searchByName(),
  }
}
