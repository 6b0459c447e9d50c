import { useState } from 'react'
import { useSearch } from '#/core/net/reading/useSearch'
import { failureOf } from '#/core/net/request/failure'
import { findPeople } from './findPeople'
import type { Person } from './person'
import { type FoundPeople, NOBODY_FOUND, searchPeople } from './searchPeople'

const MIN_LENGTH = 2

export interface PeopleByName {
  people: readonly Person[]
  /** The name is long enough for a search. */
  isSearching: boolean
  /** `known`: the server has responded. `lost`: it couldn't be reached. */
  state: 'known' | 'waiting' | 'lost'
  retry: () => unknown
}

function findNobodyWithoutAccount(error: unknown): FoundPeople {
  if (failureOf(error) === 'account') return NOBODY_FOUND
  throw error
}

/** The people whom the server finds by this name. Earlier results stay as long as they still match, also after a failed search. */
export function usePeopleByName(query: string): PeopleByName {
  const wanted = query.trim().replace(/^@/, '')
  const isSearching = wanted.length >= MIN_LENGTH
  const { found, ...search } = useSearch(isSearching ? wanted : null, (signal) =>
    searchPeople(wanted, signal).catch(findNobodyWithoutAccount),
  )
  const [{ people }, setLastFound] = useState(NOBODY_FOUND)
  if (found && found.people !== people) setLastFound(found)
  const matching = search.state === 'known' ? people : findPeople(people, wanted)
  return { ...search, isSearching, people: isSearching ? matching : [] }
}
