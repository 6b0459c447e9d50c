import { useEffect, useState } from 'react'
import { apiRequest } from '#/core/net/apiClient'
import { useHasSession } from '#/core/net/tokens'
import { fieldsOf } from '#/lib/readFields'
import { useIsBlocked } from '#/people/blocked'
import { named } from '#/people/named'
import { type Person, toPeople } from '#/people/person'

const SHOWN = 3

/** Returns a few other people, without the person `to`. */
export function useSimilarPeople(to: number | null): Person[] {
  const signedIn = useHasSession()
  const isBlocked = useIsBlocked()
  const [people, setPeople] = useState<Person[]>([])
  useEffect(() => {
    if (!signedIn || to === null) return
    const gone = new AbortController()
    apiRequest(`/around?limit=${2 * SHOWN}&scope=everywhere&peek=1`, { signal: gone.signal })
      .then((reply) => setPeople(toPeople(fieldsOf(reply).data).map(named)))
      .catch(() => {})
    return () => gone.abort()
  }, [signedIn, to])
  return people.filter(({ id }) => id !== to && !isBlocked(id)).slice(0, SHOWN)
}
