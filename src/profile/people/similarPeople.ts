import { useLoad } from '#/core/net/reading/useLoad'
import { apiRequest } from '#/core/net/request/apiClient'
import { fieldsOf } from '#/lib/readFields'
import { useIsBlocked } from '#/people/blocked'
import { named } from '#/people/named'
import { type Person, toPeople } from '#/people/person'

const SHOWN = 3

/** Returns a few other people, without the person `to`. */
export function useSimilarPeople(to: number): Person[] {
  const isBlocked = useIsBlocked()
  const fetchPeople = async () =>
    toPeople(fieldsOf(await apiRequest(`/around?limit=${2 * SHOWN}&scope=everywhere&peek=1`, { reads: [] })).data).map(named)
  const { data = [] } = useLoad(fetchPeople, [to])
  return data.filter(({ id }) => id !== to && !isBlocked(id)).slice(0, SHOWN)
}
