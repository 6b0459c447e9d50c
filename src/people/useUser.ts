import { useEffect, useState } from 'react'
import { create } from 'zustand'
import { apiRequest, isRefusal } from '#/core/net/apiClient'
import { resyncSession } from '#/core/net/resync'
import { useHasSession } from '#/core/net/tokens'
import { resetPerUser } from '#/lib/persistedStore'
import { fieldsOf } from '#/lib/readFields'
import { named } from './named'
import { type Person, toPeople } from './person'

/** The people looked up in this run, by the id or username that was used. */
const useLookups = create<{ people: ReadonlyMap<string, Person> }>()(() => ({ people: new Map() }))
resetPerUser(useLookups)

function keep(handle: string, person: Person | undefined): void {
  const people = new Map(useLookups.getState().people)
  if (person) people.set(handle, person)
  else people.delete(handle)
  useLookups.setState({ people })
}

/** `gone`: the server doesn't have this person, or doesn't show them. `offline`: there was no response. */
type LookupFailure = 'gone' | 'offline'

async function lookUp(handle: string): Promise<LookupFailure | null> {
  try {
    const { data } = fieldsOf(await apiRequest(`/users/${encodeURIComponent(handle)}`))
    const [person] = toPeople([data])
    keep(handle, person)
    return person ? null : 'gone'
  } catch (error) {
    if (!isRefusal(error)) return 'offline'
    keep(handle, undefined)
    return 'gone'
  }
}

/** A person by id or username: first as last known, then as the server has them now. `fallback`: a record that the caller already has. */
export function useUser(id: string | number | null | undefined, fallback?: Person | null) {
  const handle = String(id ?? '')
  const signedIn = useHasSession()
  const known = useLookups(({ people }) => people.get(handle))
  const [answer, setAnswer] = useState<{ handle: string; failure: LookupFailure | null }>()
  const [tries, setTries] = useState(0)
  const asks = signedIn && !!handle

  // biome-ignore lint/correctness/useExhaustiveDependencies: every try asks again
  useEffect(() => {
    if (!asks) return
    let left = false
    void lookUp(handle).then((failure) => {
      if (!left) setAnswer({ handle, failure })
    })
    return () => {
      left = true
    }
  }, [asks, handle, tries])

  const person = known ?? fallback ?? null
  const answered = answer?.handle === handle
  return {
    person: person && named(person),
    pending: asks && !answered && !person,
    // Without a session nobody can be looked up. That happens to guests whose phone hasn't reached the server.
    failure: answered ? answer.failure : signedIn || !handle ? null : 'offline',
    retry: () => {
      // Creates the guest's account first.
      if (!signedIn) void resyncSession()
      setAnswer(undefined)
      setTries((count) => count + 1)
    },
  }
}
