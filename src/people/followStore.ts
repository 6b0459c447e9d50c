import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { apiRequest } from '#/core/net/request/apiClient'
import { type Failure, failureOf } from '#/core/net/request/failure'
import { isSampleId } from '#/core/net/request/sampleIds'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { duringSession } from '#/core/session/sessionChange'
import { useSessionStore } from '#/core/session/sessionStore'
import { persisted } from '#/core/storage/persistedStore'
import { afterFirstContent } from '#/lib/firstContent'
import { fieldsOf, idOf, numberOf, readList } from '#/lib/readFields'
import { array, fields, nullable, number, object, optional, type Schema, string } from '#/lib/schema'
import { takeBackActivity } from './activityLog'
import { sendBlocksFirst, useBlocksStore } from './blocksStore'

type FollowOutcome = { ok: true } | { ok: false; why: 'blocked' | Failure }
type FollowRelation = 'none' | 'following' | 'friends'

const LISTS = ['following', 'followers'] as const
type List = (typeof LISTS)[number]

interface FollowState {
  /** Ids of people, in the order in which the user has followed them. */
  following: number[]
  followers: number[]
  /** Where reading a list continues; null once this phone has read it to its end. */
  unread: Partial<Record<List, string | null>>
  /** While a list is read again: ids that no page has contained yet. The user may have removed them on another phone. */
  doubtful: Partial<Record<List, number[]>>
  /** How many more people the server counts in a list than it sends. */
  uncounted: Partial<Record<List, number>>
  follow: (id: number) => Promise<FollowOutcome>
  unfollow: (id: number) => Promise<FollowOutcome>
  /** Ends the following in both directions, as a block does on the server. */
  endBothFollows: (id: number) => void
  /** Replaces both lists with the server's, except for what the user has changed. */
  hydrate: (following: number[], followers: number[]) => void
  reset: () => void
}

const setListed = (ids: number[], id: number, on: boolean) =>
  ids.includes(id) === on ? ids : on ? [...ids, id] : ids.filter((other) => other !== id)

interface FollowNews {
  id: number
  follows: boolean
}

/** If the server refuses a follow, it is undone here. A refused unfollow isn't undone, and the server's next list decides. */
const followWrites = queuedWrite<FollowNews>('follow', {
  changes: ['friends'],
  dedupeKey: ({ id }) => id,
  isStillValid: sendBlocksFirst,
  call: ({ id, follows }) => ({ method: follows ? 'POST' : 'DELETE', path: `/users/${id}/follow` }),
  onRefused: ({ id, follows }) => {
    if (!follows) return
    notifyFollow(id, false)
    useFollowStore.setState(({ following }) => ({ following: setListed(following, id, false) }))
  },
})

/** Changes that the server doesn't know yet. */
export const pendingFollows = (): FollowNews[] => followWrites.pending().map(({ data }) => data)

type Followed = (change: FollowNews) => void
const followed = new Set<Followed>()
/** Calls the listener when the user follows or unfollows somebody, and when a follow is undone. Returns a function that removes it. */
export function onFollow(listener: Followed): () => void {
  followed.add(listener)
  return () => followed.delete(listener)
}

function notifyFollow(id: number, follows: boolean): void {
  if (useFollowStore.getState().following.includes(id) !== follows) for (const listener of followed) listener({ id, follows })
}

/** Adds the user's pending changes to a list from the server. A block ends the follows in both directions. */
function withOwnChanges(list: List, ids: number[]): number[] {
  const follows = list === 'following' ? followWrites.pending().map(({ data }) => data) : []
  const ended = useBlocksStore.getState().ids.map((id) => ({ id, follows: false }))
  return [...follows, ...ended].reduce((all, { id, follows }) => setListed(all, id, follows), ids)
}

const listsSchema = <T>(shape: Schema<T>) => object({ following: optional(shape), followers: optional(shape) })

/** The user's followers, and the people that the user follows. */
export const useFollowStore = create<FollowState>()(
  persisted(
    (set, _, store): FollowState => {
      const changeFollow = async (id: number, follows: boolean): Promise<FollowOutcome> => {
        if (isSampleId(id)) return { ok: false, why: 'account' }
        notifyFollow(id, follows)
        if (!follows) takeBackActivity('follow', `/u/${id}`)
        set(({ following, doubtful }) => ({
          following: setListed(following, id, follows),
          doubtful: { ...doubtful, following: setListed(doubtful.following ?? [], id, false) },
        }))
        const { refusal } = await followWrites.enqueue({ id, follows })
        if (!refusal) return { ok: true }
        return { ok: false, why: refusal.code === 'blocked' ? 'blocked' : failureOf(refusal) }
      }
      return {
        following: [],
        followers: [],
        unread: {},
        doubtful: {},
        uncounted: {},
        follow: (id) => changeFollow(id, true),
        unfollow: (id) => changeFollow(id, false),
        endBothFollows: (id) => {
          void followWrites.cancel({ id, follows: false })
          notifyFollow(id, false)
          set(({ following, followers }) => ({ following: setListed(following, id, false), followers: setListed(followers, id, false) }))
        },
        hydrate: (following, followers) =>
          set({ following: withOwnChanges('following', following), followers: withOwnChanges('followers', followers) }),
        reset: () => set(store.getInitialState()),
      }
    },
    {
      name: 'kv.follow',
      scope: 'account',
      version: 1,
      isCache: true,
      read: fields({
        following: array(number),
        followers: array(number),
        unread: listsSchema(nullable(string)),
        doubtful: listsSchema(array(number)),
        uncounted: listsSchema(number),
      }),
    },
  ),
)

export const useFollowRelation = (id: number | null | undefined): FollowRelation =>
  useFollowStore(({ following, followers }) => {
    if (id == null || !following.includes(id)) return 'none'
    return followers.includes(id) ? 'friends' : 'following'
  })

/** The people whom the user follows and who follow back. */
export const useFriendIds = (): number[] =>
  useFollowStore(
    useShallow(({ following, followers }) => {
      const back = new Set(followers)
      return following.filter((id) => back.has(id))
    }),
  )

const mergeIds = (ids: number[], more: readonly number[]) => (more.every((id) => ids.includes(id)) ? ids : [...new Set([...ids, ...more])])

/** Takes over a page of one of the user's lists. */
export function applyServerFollows(list: List | 'friends', ids: readonly number[]): void {
  useFollowStore.setState(({ following, followers }) => ({
    following: list === 'followers' ? following : withOwnChanges('following', mergeIds(following, ids)),
    followers: list === 'following' ? followers : withOwnChanges('followers', mergeIds(followers, ids)),
  }))
}

const PAGE = 50
/** Number of older pages to read per start. A list of thousands takes several starts, so that none of them is slowed down. */
const MORE_PAGES = 10

/** A page of a list, with the user's own changes. */
interface Page {
  ids: number[]
  cursor: string | null
  total: number | null
}

async function fetchPage(userId: string, list: List, cursor?: string): Promise<Page> {
  const query = new URLSearchParams({ limit: String(PAGE), ...(cursor && { cursor }) })
  const { data, meta } = fieldsOf(await apiRequest(`/users/${userId}/${list}?${query}`, { reads: ['blocks', 'friends'] }))
  const { cursor: next, total } = fieldsOf(meta)
  const ids = readList(data, ({ id }) => numberOf(id)).slice(0, PAGE)
  return { ids: withOwnChanges(list, ids), cursor: idOf(next), total: numberOf(total) }
}

const changeList = (list: List, next: (ids: number[]) => number[]) => useFollowStore.setState((known) => ({ [list]: next(known[list]) }))

/** Takes over the first page of a list. If the server counts more or fewer people than this phone, the older pages are read again. */
function applyNewestPage(list: List, { ids, cursor, total }: Page): void {
  changeList(list, (before) => (cursor ? mergeIds(ids, before) : ids))
  const { unread, doubtful, uncounted, [list]: known } = useFollowStore.getState()
  if (unread[list]) return
  const isRead = unread[list] === null
  if (isRead && (!cursor || total === null || total === known.length + (uncounted[list] ?? 0))) return
  useFollowStore.setState({
    unread: { ...unread, [list]: cursor },
    doubtful: { ...doubtful, [list]: isRead ? known.filter((id) => !ids.includes(id)) : [] },
  })
}

/** Continues to read a list. At its end, people whom no page has contained are removed. */
async function readNextPage(userId: string, list: List): Promise<void> {
  for (let pages = 0; pages < MORE_PAGES; pages++) {
    const from = useFollowStore.getState().unread[list]
    if (!from) return
    const { ids, cursor, total } = await fetchPage(userId, list, from)
    const { unread, doubtful, uncounted } = useFollowStore.getState()
    // Another call has moved the position meanwhile. Continuing here could skip pages, and remove the people on them.
    if (unread[list] !== from) return
    const left = (doubtful[list] ?? []).filter((id) => !ids.includes(id))
    changeList(list, (before) => mergeIds(cursor ? before : before.filter((id) => !left.includes(id)), ids))
    const off = (total ?? 0) - useFollowStore.getState()[list].length
    useFollowStore.setState({
      unread: { ...unread, [list]: cursor },
      doubtful: { ...doubtful, [list]: cursor ? left : [] },
      uncounted: cursor ? uncounted : { ...uncounted, [list]: off },
    })
  }
}

/** Reads both lists of the signed-in user: first the newest people, then the older ones that this phone lacks. */
export async function syncFollows(): Promise<void> {
  const { userId } = useSessionStore.getState()
  if (!userId) return
  // Each list is stored as soon as it arrives. Waiting for the other one would undo what the user changes meanwhile.
  await Promise.all(LISTS.map(async (list) => applyNewestPage(list, await fetchPage(userId, list))))
  const { unread } = useFollowStore.getState()
  if (!unread.following && !unread.followers) return
  // Waits for the first photos, which hundreds of people would slow down.
  await duringSession(() => new Promise<void>((resolve) => void afterFirstContent(resolve)))
  for (const list of LISTS) await readNextPage(userId, list)
}
