import { SearchCache } from '#/core/net/reading/searchCache'
import { apiRequest } from '#/core/net/request/apiClient'
import { fieldsOf } from '#/lib/readFields'
import { isBlocked } from './blocked'
import { type Person, toPeople } from './person'

export interface FoundPeople {
  people: Person[]
  /** Usernames by id. */
  handles: Record<number, string>
}
export const NOBODY_FOUND: FoundPeople = { people: [], handles: {} }

export const peopleSearchCache = new SearchCache<FoundPeople>()

/** Finds people by name or username, from two letters on, without blocked ones. Throws if the request fails. */
export async function searchPeople(query: string, signal?: AbortSignal): Promise<FoundPeople> {
  const { people, handles } = await requestSearch(query, signal)
  return { people: people.filter(({ id }) => !isBlocked(id)), handles }
}

async function requestSearch(query: string, signal?: AbortSignal): Promise<FoundPeople> {
  const wanted = query.trim().replace(/^@/, '').toLowerCase()
  if (wanted.length < 2) return NOBODY_FOUND
  const known = peopleSearchCache.get(wanted)
  if (known) return known
  const people = toPeople(fieldsOf(await apiRequest(`/search/users?q=${encodeURIComponent(wanted)}`, { reads: [], signal })).data)
  const found = { people, handles: Object.fromEntries(people.flatMap(({ id, username }) => (username ? [[id, username]] : []))) }
  peopleSearchCache.set(wanted, found)
  return found
}
