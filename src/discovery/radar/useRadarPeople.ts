/*
 * Loads the people of a scope or searched rectangle and hands them to React together with their
 * loading state. The hook reduces scope and bounds to strings, so equal values in new objects
 * don't restart its effect. A run fetches its pages under a retry helper, and the cleanup's abort
 * signal keeps a superseded run from replacing newer people.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { retryUntilSuccess } from '#/core/net/connection/retry'
import { apiRequest } from '#/core/net/request/apiClient'
import { useHasSession } from '#/core/session/tokens'
import { type DiscoveryScope, scopeCityId } from '#/discovery/deck/discoveryStore'
import { fieldsOf, idOf, readList } from '#/lib/readFields'
import { type ApiUser, type Person, toPerson } from '#/people/person'
import type { Bounds } from './radarView'

const RADAR_PAGES = 3
const PAGE = 40

interface Load {
  /** The server's name of the scope: `city`, `near` or `everywhere`. */
  scope: string
  cityId: number | null
  bbox: string
  signal: AbortSignal
}

/**
 * Loads the people with a known place, without duplicates. After a failure it returns what has loaded so far, and throws if there is
 * nothing.
 */
async function fetchPeoplePages({ scope, cityId, bbox, signal }: Load): Promise<Person[]> {
  const found = new Map<number, Person>()
  let cursor: string | null = null
  try {
    // Asks for at most 3 × 40 = 120 entries. Fewer people may come out, since those without a
    // place and repeated ids are dropped.
    for (let page = 0; page < RADAR_PAGES; page++) {
      const query = new URLSearchParams({ limit: String(PAGE), scope, peek: '1', place: '1' })
      if (cityId !== null) query.set('city_id', String(cityId))
      if (bbox) query.set('bbox', bbox)
      if (cursor) query.set('cursor', cursor)
      const response = fieldsOf(await apiRequest(`/around?${query}`, { reads: [], signal }))
      for (const user of readList<ApiUser>(response.data, 'object')) {
        const person = toPerson(user)
        if (person.at && !found.has(person.id)) found.set(person.id, person)
      }
      cursor = idOf(fieldsOf(response.meta).cursor)
      if (!cursor) break
    }
  } catch (error) {
    // An aborted load returns instead of throwing, so the retry helper gets no failure to repeat.
    if (!found.size && !signal.aborted) throw error
  }
  return [...found.values()]
}

const scopeKey = (scope: DiscoveryScope) =>
  scope.mode === 'city' ? `city:${scope.cityId}` : scope.mode === 'nearby' ? 'near' : 'everywhere'

const NOBODY = { people: [] as Person[], ready: false, searching: false }

/** The people of a scope, or of the area that was searched last. */
export function useRadarPeople(scope: DiscoveryScope, bounds: Bounds | null) {
  const signedIn = useHasSession()
  const key = scopeKey(scope)
  // Three decimals are about 110 m of latitude: 51.38912 becomes 51.389, and a smaller shift often
  // causes no new load. Without bounds the string is empty and the parameter is left out.
  const bbox = bounds?.map((degrees) => degrees.toFixed(3)).join() ?? ''
  const [state, setState] = useState(NOBODY)
  const cityId = useEffectEvent(() => scopeCityId(scope))
  useEffect(() => {
    if (!signedIn) return setState(NOBODY)
    const load = new AbortController()
    // Keeps the earlier people while new ones load, so the map doesn't go blank.
    setState(({ people }) => ({ people, ready: false, searching: true }))
    const [name = ''] = key.split(':')
    void retryUntilSuccess(async () => {
      if (load.signal.aborted) return
      const people = await fetchPeoplePages({ scope: name, cityId: cityId(), bbox, signal: load.signal })
      if (!load.signal.aborted) setState({ people, ready: true, searching: false })
    })
    return () => load.abort()
  }, [signedIn, key, bbox])
  return state
}
