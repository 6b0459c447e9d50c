import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { apiRequest } from '#/core/net/apiClient'
import { shouldRefetch } from '#/core/net/shouldRefetch'
import type { Topic } from '#/core/net/topics'
import { onSessionChange } from '#/core/session/sessionChange'
import { useSessionStore } from '#/core/session/sessionStore'
import { type Fields, fieldsOf, idOf, listOf, mapOf, numberOf, textOf } from '#/lib/readFields'
import { orElse } from '#/lib/rethrowBug'
import { MINUTE } from '#/lib/time'
import { useWithoutBlocked } from './blocked'
import { applyServerFollows } from './followStore'
import { named } from './named'
import { type Person, toPeople } from './person'

export type PeopleListKind = 'views' | 'views_today' | 'likes' | 'friends' | 'followers' | 'following'

/** A person of whom only the picture may be shown. */
export interface BareFace {
  src: string | null
  name: ''
  avatar: string | null
  n?: number
  at?: number
}

interface PeoplePage {
  people: Person[]
  /** Replaces the people if the server doesn't reveal who they are. */
  faces?: BareFace[]
  /** Total number of people, if the server sends it. */
  total: number | null
  totals?: Record<string, number>
  /** Cursor of the next page; null at the end. */
  cursor: string | null
}

export interface PeopleList extends PeoplePage {
  loading: boolean
  failed: boolean
  /** When the first page was last loaded; 0 if the list has changed since, or couldn't be loaded again. */
  at: number | null
}

const TOPICS: Record<PeopleListKind, readonly Topic[]> = {
  views: [],
  views_today: [],
  likes: ['likes'],
  friends: ['friends'],
  followers: ['followers'],
  following: ['friends'],
}

const PAGE = 20
const FRESH_MS = MINUTE
const EMPTY: PeopleList = { people: [], total: null, cursor: null, loading: false, failed: false, at: null }
const NONE: Record<PeopleListKind, PeopleList> = {
  views: EMPTY,
  views_today: EMPTY,
  likes: EMPTY,
  friends: EMPTY,
  followers: EMPTY,
  following: EMPTY,
}

const ownId = () => useSessionStore.getState().userId

/** Null if the list needs a user id and nobody is signed in. */
export function peopleListPath(kind: PeopleListKind, userId = ownId()): string | null {
  if (kind === 'views' || kind === 'views_today') return '/me/viewers'
  if (kind === 'likes') return '/me/liked-by'
  if (kind === 'friends') return '/me/friends'
  return userId && `/users/${userId}/${kind}`
}

const readFace = ({ src, avatar, n, at }: Fields): BareFace => ({
  src: textOf(src),
  name: '',
  avatar: textOf(avatar),
  n: numberOf(n) ?? undefined,
  at: numberOf(at) ?? undefined,
})

export async function fetchPeopleList(kind: PeopleListKind, cursor: string | null = null): Promise<PeoplePage> {
  const path = peopleListPath(kind)
  if (!path) return { people: [], total: null, cursor: null }
  const query = new URLSearchParams({ limit: String(PAGE) })
  if (cursor) query.set('cursor', cursor)
  if (kind === 'views_today') query.set('scope', 'today')
  const { data, meta } = fieldsOf(await apiRequest(`${path}?${query}`, { reads: TOPICS[kind] }))
  const { faces, total, totals, cursor: next } = fieldsOf(meta)
  return {
    people: toPeople(data).map(named),
    faces: listOf(faces, readFace) ?? undefined,
    total: numberOf(total),
    totals: mapOf(totals, numberOf),
    cursor: idOf(next),
  }
}

interface PeopleListsState {
  lists: Record<PeopleListKind, PeopleList>
  /** Loads the first page, unless it was loaded within the last minute. Returns false if there was no response. */
  load: (kind: PeopleListKind, force?: boolean) => Promise<boolean>
  /** Lets the next `load` ask the server, however recent the list is. */
  markOutdated: (kind: PeopleListKind) => void
  /** Returns false if the next page couldn't be loaded. */
  more: (kind: PeopleListKind) => Promise<boolean>
  /** Loads all lists that the user's own page shows. */
  loadAll: (force?: boolean) => Promise<boolean>
  reset: () => void
}

const withoutDuplicates = (people: Person[], before: readonly Person[] = []): Person[] => {
  const ids = new Set(before.map(({ id }) => id))
  return people.filter(({ id }) => !ids.has(id) && ids.add(id))
}

/** The people around the user's profile: visitors, those who like them, friends and followers. Loaded again in every run. */
export const usePeopleListsStore = create<PeopleListsState>()((set, get) => {
  const updateList = (kind: PeopleListKind, fields: Partial<PeopleList>) =>
    set(({ lists }) => ({ lists: { ...lists, [kind]: { ...lists[kind], ...fields } } }))

  /** Lists that have changed since their pending request was sent. */
  const again = new Set<PeopleListKind>()

  async function readPage(
    kind: PeopleListKind,
    cursor: string | null,
    applyPage: (page: PeoplePage) => Partial<PeopleList>,
  ): Promise<boolean> {
    updateList(kind, { loading: true, failed: false })
    const list = kind === 'friends' || kind === 'followers' || kind === 'following' ? kind : null
    const page = await fetchPeopleList(kind, cursor).catch(orElse(null))
    const { at } = get().lists[kind]
    updateList(kind, { loading: false, ...(page ? applyPage(page) : { failed: true, at: at && 0 }) })
    if (again.delete(kind)) void get().load(kind, true)
    if (page && list)
      applyServerFollows(
        list,
        page.people.map(({ id }) => id),
      )
    return !!page
  }

  return {
    lists: NONE,
    load: async (kind, force = false) => {
      const { loading, at } = get().lists[kind]
      if (loading && force) again.add(kind)
      // Another caller's request may still fail.
      if (loading) return force
      return (
        !shouldRefetch(at, FRESH_MS, TOPICS[kind], force) ||
        readPage(kind, null, (page) => {
          const { people, cursor } = get().lists[kind]
          const fresh = withoutDuplicates(page.people)
          // The user may have read further down, so the new page only replaces the entries down to the last one that it contains. Repeated
          // visitors have moved up from below.
          const known = people.findLastIndex(({ id, visit }) => fresh.some((person) => person.id === id && person.visit?.at === visit?.at))
          // Without a cursor, the page is the whole list.
          const rest = known < 0 || !page.cursor ? [] : withoutDuplicates(people.slice(known + 1), fresh)
          return { ...page, people: [...fresh, ...rest], cursor: rest.length ? cursor : page.cursor, at: serverNow() }
        })
      )
    },
    markOutdated: (kind) => {
      const { at, loading } = get().lists[kind]
      if (loading) again.add(kind)
      else if (at !== null) updateList(kind, { at: 0 })
    },
    more: async (kind) => {
      const { loading, cursor } = get().lists[kind]
      if (loading || !cursor) return true
      return readPage(kind, cursor, (page) => {
        const { people, total } = get().lists[kind]
        return { people: [...people, ...withoutDuplicates(page.people, people)], total: page.total ?? total, cursor: page.cursor }
      })
    },
    loadAll: async (force) => {
      const all = await Promise.all((['views_today', 'views', 'likes', 'friends'] as const).map((kind) => get().load(kind, force)))
      return all.every(Boolean)
    },
    reset: () => set({ lists: NONE }),
  }
})

onSessionChange(() => usePeopleListsStore.getState().reset())

/** A list as the user may see it, without blocked people. */
export const usePeopleList = (kind: PeopleListKind): PeopleList => useWithoutBlocked(usePeopleListsStore(({ lists }) => lists[kind]))
