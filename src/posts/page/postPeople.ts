import { useEffect, useEffectEvent } from 'react'
import { create } from 'zustand'
import { requestPage } from '#/core/net/reading/pagedRequests'
import { useFurtherPages } from '#/core/net/reading/useFurtherPages'
import { useLoad } from '#/core/net/reading/useLoad'
import { onRequestSucceeded } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { isSampleId, sampleNumber } from '#/core/net/request/sampleIds'
import { resetPerUser } from '#/core/storage/persistedStore'
import { numberOf } from '#/lib/readFields'
import { useIsBlocked, useWithoutBlocked } from '#/people/blocked'
import { loadSamplePeople } from '#/people/loadSamplePeople'
import { type Person, toPeople } from '#/people/person'
import { isOnServer } from '../isOnServer'
import type { Liker } from '../post'
import { usePostRecords } from '../postRecords'

const PAGE = 30
const MAX_SAMPLES = 24

interface PeoplePage {
  people: Person[]
  /** Total number of people, if the server sends it. */
  total: number | null
  cursor: string | null
}

async function fetchPeople(path: string, from: string | null = null): Promise<PeoplePage> {
  const { data, meta, cursor } = await requestPage(path, from, [])
  return { people: toPeople(data), total: numberOf(meta.total), cursor }
}

/** Calls `run` when the list behind a count is outdated: a newer record of the post has another one, or the user's own like has arrived. */
function useCountChanged(id: number | null, count: 'likes' | 'views', run: () => unknown): void {
  const renew = useEffectEvent(run)
  useEffect(() => {
    if (id === null) return
    const stops = [
      usePostRecords.subscribe(({ byId }, before) => {
        const [now, known] = [byId[id], before.byId[id]]
        if (now && known && now[count] !== known[count]) renew()
      }),
      onRequestSucceeded((_, path) => path === `/posts/${id}/like` && renew()),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [id, count])
}

/** Reads one after another, so that an older response never replaces a newer one. */
const readPeople = dedupe(fetchPeople)

const NOBODY: PeoplePage = { people: [], total: null, cursor: null }

/** The people who have seen a post, page by page. */
export function usePostViewers(id: number) {
  const path = `/posts/${id}/viewers?limit=${PAGE}`
  const { data, failed, reload } = useLoad(isOnServer(id) && (() => fetchPeople(path)), [id], { refreshes: true })
  useCountChanged(id, 'views', reload)
  const { list, loadMore: more } = useFurtherPages(path, 'people', data ?? NOBODY, (from) => fetchPeople(path, from))
  return { ...useWithoutBlocked(list), ready: !!data, failed: failed && !data, more, retry: reload }
}

/** Data from the caller: the post's author, and the displayed number of likes. */
interface LikersHint {
  authorId: number
  likes?: number
}

const sampleLikers = async (id: number, authorId: number, likes: number): Promise<PeoplePage> => {
  const { demoPeopleFor } = await loadSamplePeople()
  return { people: demoPeopleFor(sampleNumber(id), authorId, Math.min(likes, MAX_SAMPLES)), total: likes || null, cursor: null }
}

function toGone(error: unknown): 'gone' {
  if (isRefusal(error)) return 'gone'
  throw error
}

/** The people who like a post, page by page. */
export function usePostLikers(id: number | null, hint?: LikersHint) {
  const { authorId = 0, likes = 0 } = hint ?? {}
  const isSample = isSampleId(id)
  const sampled = isSample ? likes : 0
  const path = `/posts/${id}/likers?limit=${PAGE}`
  const fetchLikers = () => (isSample ? sampleLikers(id!, authorId, sampled) : fetchPeople(path).catch(toGone))
  const { data, failed, reload } = useLoad(id !== null && fetchLikers, [id, authorId, sampled], { refreshes: true })
  useCountChanged(id, 'likes', reload)

  const isGone = data === 'gone'
  const { list, loadMore: more } = useFurtherPages(path, 'people', data && !isGone ? data : NOBODY, (from) => fetchPeople(path, from))
  const isBlocked = useIsBlocked()
  // The post counts blocked people, too.
  const people = list.people.filter((person) => !isBlocked(person.id))

  return { ...list, people, ready: !!data || failed, failed: failed && !data, isGone, more, retry: reload }
}

export type TopLiker = Liker & { avatar: string | null }
const NO_LIKERS: readonly TopLiker[] = []

const useTopLikersStore = create<{ byPost: Readonly<Record<number, readonly TopLiker[]>> }>()(() => ({ byPost: {} }))
resetPerUser(useTopLikersStore)

async function loadTop(id: number): Promise<void> {
  const page = await readPeople.runAgain(`/posts/${id}/likers?limit=3`)
  const top = page.people.slice(0, 3).map(({ id: person, name, photos }) => ({ id: person, name, avatar: photos[0] || null }))
  useTopLikersStore.setState(({ byPost }) => ({ byPost: { ...byPost, [id]: top } }))
}

/** Three people who represent everybody who likes a post. */
export function useTopLikers(id: number | null): readonly TopLiker[] {
  const postId = id !== null && isOnServer(id) ? id : null
  const top = useTopLikersStore(({ byPost }) => (postId === null ? undefined : byPost[postId]))
  useLoad(postId !== null && !top && (() => loadTop(postId)), [postId])
  useCountChanged(postId, 'likes', () => loadTop(postId!).catch(() => {}))
  const isBlocked = useIsBlocked()
  return (top ?? NO_LIKERS).filter((liker) => !isBlocked(liker.id))
}
