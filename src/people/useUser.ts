import { create } from 'zustand'
import { useLoad } from '#/core/net/reading/useLoad'
import { apiRequest } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { resyncSession } from '#/core/session/resync'
import { useHasSession } from '#/core/session/tokens'
import { useIsFormerSample } from '#/core/session/withoutAccount'
import { resetPerUser } from '#/core/storage/persistedStore'
import { fieldsOf } from '#/lib/readFields'
import { named } from './named'
import { type Person, toPeople } from './person'

/** The people looked up in this run, by the id or username that was used. */
const useLookups = create<{ people: ReadonlyMap<string, Person> }>()(() => ({ people: new Map() }))
resetPerUser(useLookups)

function storeLookup(handle: string, person: Person | undefined): void {
  const people = new Map(useLookups.getState().people)
  if (person) people.set(handle, person)
  else people.delete(handle)
  useLookups.setState({ people })
}

/** `exists` is false if the server doesn't have this person, or doesn't show them. `useLoad` would take a plain `false` for a failure. */
async function fetchPerson(handle: string): Promise<{ exists: boolean }> {
  const response = await apiRequest(`/users/${encodeURIComponent(handle)}`, { reads: [] }).catch((error) => {
    if (!isRefusal(error)) throw error
  })
  const [person] = toPeople([fieldsOf(response).data])
  storeLookup(handle, person)
  return { exists: !!person }
}

/**
 * A person by id or username: first as last known, then as the server has them now. `fallback`: a record that the caller already has.
 * `open`: for a sheet, which reads the person each time it opens.
 */
export function useUser(id: string | number | null | undefined, fallback?: Person | null, open = true) {
  const handle = String(id ?? '')
  const signedIn = useHasSession()
  const known = useLookups(({ people }) => people.get(handle))
  const isFormerSample = useIsFormerSample(handle)
  const canFetch = open && signedIn && !!handle && !isFormerSample

  const { data, isLoading, failed, reload } = useLoad(canFetch && (() => fetchPerson(handle)), [handle])

  const isGone = isFormerSample || data?.exists === false
  const person = isGone ? null : (known ?? fallback ?? null)
  return {
    person: person && named(person),
    pending: isLoading && !person,
    /**
     * `gone`: the server doesn't have this person, or doesn't show them. `offline`: there was no response. Without a session nobody can be
     * looked up. That happens to guests whose phone hasn't reached the server.
     */
    failure: isGone ? ('gone' as const) : failed || (!signedIn && handle) ? ('offline' as const) : null,
    // Creates the guest's account first.
    retry: () => (signedIn ? reload() : resyncSession()),
  }
}
