import { useEffect, useRef, useState } from 'react'
import { create } from 'zustand'
import { apiRequest, isRefusal } from '#/core/net/apiClient'
import { sharedRead } from '#/core/net/sharedRead'
import { useHasSession } from '#/core/net/tokens'
import { whenBack } from '#/core/net/whenBack'
import { resetPerUser } from '#/lib/persistedStore'
import { fieldsOf, idOf, numberOf } from '#/lib/readFields'
import { useIsBlocked, useWithoutBlocked } from '#/people/blocked'
import { loadSamplePeople } from '#/people/loadSamplePeople'
import { type Person, toPeople } from '#/people/person'
import type { Liker } from '../post'
import { usePostRecords } from '../postRecords'

const PAGE = 30
const MOST_SAMPLES = 24

interface PeoplePage {
  people: Person[]
  /** Total number of people, if the server sends it. */
  total: number | null
  cursor: string | null
}

async function fetchPeople(path: string): Promise<PeoplePage> {
  const { data, meta } = fieldsOf(await apiRequest(path))
  const { total, cursor } = fieldsOf(meta)
  return { people: toPeople(data), total: numberOf(total), cursor: idOf(cursor) }
}

/** Calls `run` when a newer record of the post has another count, so that the list behind it is outdated. Returns a function that stops this. */
const onCountChanged = (id: number, count: 'likes' | 'views', run: () => unknown): (() => void) =>
  usePostRecords.subscribe(({ byId }, before) => {
    const [now, known] = [byId[id], before.byId[id]]
    if (now && known && now[count] !== known[count]) run()
  })

/** Reads one after another, so that an older response never replaces a newer one. */
const readPeople = sharedRead(fetchPeople)

interface PostViewers {
  people: readonly Person[]
  total: number | null
  ready: boolean
}
const NO_VIEWERS: PostViewers = { people: [], total: null, ready: false }

/** The people who have seen a post. */
export function usePostViewers(id: number | null): PostViewers {
  const signedIn = useHasSession()
  const [answer, setAnswer] = useState<{ id: number; viewers: PostViewers }>()
  useEffect(() => {
    if (id === null || !signedIn) return
    let left = false
    const read = async () => {
      const page = await fetchPeople(`/posts/${id}/viewers?limit=${PAGE}`).catch(() => null)
      if (left) return
      if (page) setAnswer({ id, viewers: { people: page.people, total: page.total, ready: true } })
      else setAnswer((known) => known ?? { id, viewers: { ...NO_VIEWERS, ready: true } })
    }
    void read()
    const ends = [whenBack(read), onCountChanged(id, 'views', read)]
    return () => {
      left = true
      for (const end of ends) end()
      setAnswer(undefined)
    }
  }, [id, signedIn])
  return useWithoutBlocked(answer?.id === id ? answer.viewers : NO_VIEWERS)
}

/** What the caller already knows of the post: its author, and the displayed number of likes. */
interface LikersHint {
  authorId: number
  likes?: number
}

interface Likers extends PeoplePage {
  ready: boolean
  loading: boolean
  failed: boolean
  /** The post no longer exists. */
  gone: boolean
}
const NOBODY: Likers = { people: [], total: null, cursor: null, ready: false, loading: false, failed: false, gone: false }

const sampleLikers = async (id: number, { authorId, likes = 0 }: LikersHint): Promise<Likers> => {
  const { demoPeopleFor } = await loadSamplePeople()
  return { ...NOBODY, people: demoPeopleFor(id, authorId, Math.min(likes, MOST_SAMPLES)), total: likes || null, ready: true }
}

const together = (first: readonly Person[], others: readonly Person[]): Person[] => {
  const known = new Set(first.map(({ id }) => id))
  return [...first, ...others.filter(({ id }) => !known.has(id))]
}

/** The people who like a post, page by page. */
export function usePostLikers(id: number | null, hint?: LikersHint) {
  const signedIn = useHasSession()
  const [likers, setLikers] = useState(NOBODY)
  const [tries, setTries] = useState(0)
  const { authorId = 0, likes = 0 } = hint ?? {}
  const sampled = signedIn ? 0 : likes
  /** A new object for each list, by which late responses for an earlier list are recognized. */
  const list = useRef({})

  // biome-ignore lint/correctness/useExhaustiveDependencies: every try asks again
  useEffect(() => {
    if (id === null) return
    let left = false
    setLikers({ ...NOBODY, loading: signedIn })
    const first = signedIn
      ? fetchPeople(`/posts/${id}/likers?limit=${PAGE}`).then((page) => ({ ...NOBODY, ...page, ready: true }))
      : sampleLikers(id, { authorId, likes: sampled })
    const shown = first
      .catch((error) => ({ ...NOBODY, ready: true, failed: !isRefusal(error), gone: isRefusal(error) }))
      .then((answer) => {
        if (!left) setLikers(answer)
      })
    const renew = async () => {
      const page = signedIn && (await readPeople.afresh(`/posts/${id}/likers?limit=${PAGE}`).catch(() => null))
      await shown
      if (!page || left) return
      // Keeps the known people, because the next page continues after them.
      setLikers((now) =>
        now.people.length && page.cursor
          ? { ...now, people: together(page.people, now.people), total: page.total }
          : { ...NOBODY, ...page, ready: true },
      )
    }
    const ends = [whenBack(renew), onCountChanged(id, 'likes', renew)]
    return () => {
      left = true
      for (const end of ends) end()
      list.current = {}
      setLikers(NOBODY)
    }
  }, [id, signedIn, authorId, sampled, tries])

  async function more(): Promise<boolean> {
    const { cursor, loading } = likers
    const asked = list.current
    if (!signedIn || loading || !cursor) return true
    setLikers({ ...likers, loading: true })
    const page = await fetchPeople(`/posts/${id}/likers?limit=${PAGE}&cursor=${encodeURIComponent(cursor)}`).catch(() => null)
    if (asked !== list.current) return true
    setLikers((now) => ({
      ...now,
      loading: false,
      ...(page && { people: together(now.people, page.people), total: page.total ?? now.total, cursor: page.cursor }),
    }))
    return !!page
  }

  return { ...useWithoutBlocked(likers), more, retry: () => signedIn && setTries((count) => count + 1) }
}

export type TopLiker = Liker & { avatar: string | null }
const NO_LIKERS: readonly TopLiker[] = []

const useTop = create<{ byPost: Readonly<Record<number, readonly TopLiker[]>> }>()(() => ({ byPost: {} }))
resetPerUser(useTop)

async function loadTop(id: number): Promise<void> {
  const page = await readPeople.afresh(`/posts/${id}/likers?limit=3`).catch(() => null)
  if (!page) return
  const top = page.people.slice(0, 3).map(({ id: person, name, photos }) => ({ id: person, name: name.fa, avatar: photos[0] || null }))
  useTop.setState(({ byPost }) => ({ byPost: { ...byPost, [id]: top } }))
}

/** Three people who represent everybody who likes a post. */
export function useTopLikers(id: number | null): readonly TopLiker[] {
  const signedIn = useHasSession()
  const top = useTop(({ byPost }) => (id === null ? undefined : byPost[id]))
  const missing = id !== null && signedIn && !top
  useEffect(() => {
    if (missing) void loadTop(id)
  }, [missing, id])
  useEffect(() => (id !== null && signedIn ? onCountChanged(id, 'likes', () => loadTop(id)) : undefined), [id, signedIn])
  const isBlocked = useIsBlocked()
  return ((signedIn && top) || NO_LIKERS).filter((liker) => !isBlocked(liker.id))
}
