import { useLoad } from '#/core/net/reading/useLoad'
import { apiRequest } from '#/core/net/request/apiClient'
import { fieldsOf } from '#/lib/readFields'
import { isBlockedOrMuted, useBlocksStore } from '#/people/blocksStore'
import { named } from '#/people/named'
import { type Person, toPeople } from '#/people/person'

const SHOWN = 3

/** Returns a few other people, without the person `to`. */
export function useSimilarPeople(to: number): Person[] {
  const { ids, muted } = useBlocksStore()
  const fetchPeople = async () =>
    toPeople(fieldsOf(await apiRequest(`/around?limit=${2 * SHOWN}&scope=everywhere&peek=1`, { reads: [] })).data).map(named)
  const { data = [] } = useLoad(fetchPeople, [to])
  return data.filter(({ id }) => id !== to && !isBlockedOrMuted(ids, muted, id)).slice(0, SHOWN)
}
