import { create } from 'zustand'
import { joinEntries, NOT_REQUESTED, pagedRequests, type RequestState, requestPage, withFirstPage } from '#/core/net/reading/pagedRequests'
import type { Topic } from '#/core/net/request/topics'
import { onSessionChange } from '#/core/session/sessionChange'
import { useSessionStore } from '#/core/session/sessionStore'
import { type Fields, listOf, mapOf, numberOf, textOf } from '#/lib/readFields'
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

export interface PeopleList extends PeoplePage, RequestState {}

const TOPICS: Record<PeopleListKind, readonly Topic[]> = {
  views: [],
  views_today: [],
  likes: ['likes'],
  friends: ['friends'],
  followers: ['followers'],
  following: ['friends'],
}

const KINDS = Object.keys(TOPICS) as PeopleListKind[]
const perKind = <T>(create: (kind: PeopleListKind) => T) =>
  Object.fromEntries(KINDS.map((kind) => [kind, create(kind)])) as Record<PeopleListKind, T>
const NONE = perKind((): PeopleList => ({ people: [], total: null, cursor: null, ...NOT_REQUESTED }))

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

export async function fetchPeopleList(kind: PeopleListKind, from: string | null = null): Promise<PeoplePage> {
  const path = peopleListPath(kind)
  if (!path) return { people: [], total: null, cursor: null }
  const query = kind === 'views_today' ? 'limit=20&scope=today' : 'limit=20'
  const { data, meta, cursor } = await requestPage(`${path}?${query}`, from, TOPICS[kind])
  const people = toPeople(data).map(named)
  if (kind === 'friends' || kind === 'followers' || kind === 'following')
    applyServerFollows(
      kind,
      people.map(({ id }) => id),
    )
  return {
    people,
    faces: listOf(meta.faces, readFace) ?? undefined,
    total: numberOf(meta.total),
    totals: mapOf(meta.totals, numberOf),
    cursor,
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

/** The people around the user's profile: visitors, those who like them, friends and followers. Loaded again in every run. */
export const usePeopleListsStore = create<PeopleListsState>()((set, get) => {
  const updateList = (kind: PeopleListKind, change: Partial<PeopleList>) =>
    set(({ lists }) => ({ lists: { ...lists, [kind]: { ...lists[kind], ...change } } }))

  const requests = perKind((kind) =>
    pagedRequests({
      fetchPage: (cursor) => fetchPeopleList(kind, cursor),
      getState: () => get().lists[kind],
      setState: (change) => updateList(kind, change),
      // Visitors who have returned move to the top.
      showFirst: (page) =>
        updateList(
          kind,
          withFirstPage('people', get().lists[kind], page, ({ id, visit }) => `${id} ${visit?.at}`),
        ),
      showNext: ({ people, total, cursor }) => {
        const list = get().lists[kind]
        updateList(kind, { people: joinEntries(list.people, people), total: total ?? list.total, cursor })
      },
      freshMs: MINUTE,
      reads: TOPICS[kind],
    }),
  )

  return {
    lists: NONE,
    load: (kind, force) => requests[kind].load(force),
    markOutdated: (kind) => updateList(kind, { at: get().lists[kind].at && 0 }),
    more: (kind) => requests[kind].loadMore(),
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
