import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { apiRequest } from '#/core/net/apiClient'
import { deedKind } from '#/core/net/deeds'
import { useSessionStore } from '#/core/net/sessionStore'
import { whileHere } from '#/core/net/visit'
import { amongSamples } from '#/core/net/withoutAccount'
import { afterFirstContent } from '#/lib/firstContent'
import { kept } from '#/lib/keptStore'
import { fieldsOf, idOf, numberOf, readList } from '#/lib/readFields'
import { listed, maybe, number, orNull, record, type Shape, shaped, text } from '#/lib/shapes'

type FollowOutcome = { ok: true } | { ok: false; why: 'blocked' | 'offline' }
type FollowRelation = 'none' | 'following' | 'friends'

const LISTS = ['following', 'followers'] as const
type List = (typeof LISTS)[number]

interface FollowState {
  /** Ids of people, in the order in which the person began to follow them. */
  following: number[]
  followers: number[]
  /** Where reading goes on in a list that this phone hasn't read to its end; null once it has. */
  unread: Partial<Record<List, string | null>>
  /** While a list is read again: those whom no page has named yet. They may have been let go on another phone. */
  doubtful: Partial<Record<List, number[]>>
  /** How many more the server counts in a list than it names. */
  uncounted: Partial<Record<List, number>>
  follow: (id: number) => Promise<FollowOutcome>
  unfollow: (id: number) => Promise<FollowOutcome>
  /** Neither follows the other any more: a block ends that, at the server too. */
  part: (id: number) => void
  /** Takes the server's lists over, but for what it hasn't heard yet. */
  hydrate: (following: number[], followers: number[]) => void
  /** Followers that came with other data, as long as none are known. */
  seedFollowers: (ids: number[]) => void
  reset: () => void
}

const put = (ids: number[], id: number, on: boolean) =>
  ids.includes(id) === on ? ids : on ? [...ids, id] : ids.filter((other) => other !== id)

interface FollowNews {
  id: number
  follows: boolean
}

/** What the server refuses to begin is taken back here. Who was let go stays so; the server's next list has the last word. */
const news = deedKind<FollowNews>('follow', {
  about: ({ id }) => id,
  call: ({ id, follows }) => ({ method: follows ? 'POST' : 'DELETE', path: `/users/${id}/follow` }),
  refused: ({ id, follows }) => {
    if (!follows) return
    tellFollow(id, false)
    useFollowStore.setState(({ following }) => ({ following: put(following, id, false) }))
  },
})

/** What the server hasn't heard yet. */
export const unheardFollows = (): FollowNews[] => news.waiting().map(({ data }) => data)

type Followed = (news: FollowNews) => void
const followed = new Set<Followed>()
/** Hears whom the person begins to follow or lets go, and of what is taken back. Gives what ends it. */
export function onFollow(listener: Followed): () => void {
  followed.add(listener)
  return () => followed.delete(listener)
}

function tellFollow(id: number, follows: boolean): void {
  if (useFollowStore.getState().following.includes(id) !== follows) for (const listener of followed) listener({ id, follows })
}

/** What the server hasn't heard yet counts too, and what it hadn't heard when it was `askedAt`. */
const withNews = (ids: number[], askedAt?: number) =>
  news.waiting(askedAt).reduce((all, { data: { id, follows } }) => put(all, id, follows), ids)

const ofLists = <T>(shape: Shape<T>) => record({ following: maybe(shape), followers: maybe(shape) })
const UNREAD = { unread: {}, doubtful: {}, uncounted: {} }

/** Who follows whom, as far as the buttons have to know. */
export const useFollowStore = create<FollowState>()(
  kept(
    (set): FollowState => {
      const change = async (id: number, follows: boolean): Promise<FollowOutcome> => {
        if (amongSamples()) return { ok: false, why: 'offline' }
        tellFollow(id, follows)
        set(({ following, doubtful }) => ({
          following: put(following, id, follows),
          doubtful: { ...doubtful, following: put(doubtful.following ?? [], id, false) },
        }))
        const told = await news.tell({ id, follows })
        if (told.is !== 'refused') return { ok: true }
        return { ok: false, why: told.error.code === 'blocked' ? 'blocked' : 'offline' }
      }
      return {
        following: [],
        followers: [],
        ...UNREAD,
        follow: (id) => change(id, true),
        unfollow: (id) => change(id, false),
        part: (id) => {
          void news.drop({ id, follows: false })
          tellFollow(id, false)
          set(({ following, followers }) => ({ following: put(following, id, false), followers: put(followers, id, false) }))
        },
        hydrate: (server, followers) =>
          set({
            following: withNews(server),
            followers,
          }),
        seedFollowers: (ids) => set(({ followers }) => (followers.length ? {} : { followers: ids })),
        reset: () => set({ following: [], followers: [], ...UNREAD }),
      }
    },
    {
      name: 'kv.follow',
      version: 1,
      spare: true,
      read: shaped({
        following: listed(number),
        followers: listed(number),
        unread: ofLists(orNull(text)),
        doubtful: ofLists(listed(number)),
        uncounted: ofLists(number),
      }),
    },
  ),
)

export const useFollowRelation = (id: number | null | undefined): FollowRelation =>
  useFollowStore(({ following, followers }) => {
    if (id == null || !following.includes(id)) return 'none'
    return followers.includes(id) ? 'friends' : 'following'
  })

/** Those who follow back. */
export const useFriendIds = (): number[] =>
  useFollowStore(
    useShallow(({ following, followers }) => {
      const back = new Set(followers)
      return following.filter((id) => back.has(id))
    }),
  )

const joined = (ids: number[], more: readonly number[]) => (more.every((id) => ids.includes(id)) ? ids : [...new Set([...ids, ...more])])

/** Takes in what a page of one of the person's lists tells, as it was `askedAt`. */
export function learnFollows(list: List | 'friends', ids: readonly number[], askedAt: number): void {
  useFollowStore.setState(({ following, followers }) => ({
    following: list === 'followers' ? following : withNews(joined(following, ids), askedAt),
    followers: list === 'following' ? followers : joined(followers, ids),
  }))
}

const PAGE = 50
/** So many pages of an old list at one start: with thousands it takes a few, and no start pays for all. */
const MORE_PAGES = 10

/** With what the person has done since it was asked for. */
interface Page {
  ids: number[]
  cursor: string | null
  total: number | null
}

async function pageOf(userId: string, list: List, cursor?: string): Promise<Page> {
  const query = new URLSearchParams({ limit: String(PAGE), ...(cursor && { cursor }) })
  const askedAt = performance.now()
  const { data, meta } = fieldsOf(await apiRequest(`/users/${userId}/${list}?${query}`))
  const { cursor: next, total } = fieldsOf(meta)
  const ids = readList(data, ({ id }) => numberOf(id)).slice(0, PAGE)
  return { ids: list === 'following' ? withNews(ids, askedAt) : ids, cursor: idOf(next), total: numberOf(total) }
}

const changeList = (list: List, next: (ids: number[]) => number[]) => useFollowStore.setState((known) => ({ [list]: next(known[list]) }))

/** Takes over the newest of a list. Where the server counts otherwise than this phone, the older ones are to be read again. */
function takeNewest(list: List, { ids, cursor, total }: Page): void {
  changeList(list, (before) => (cursor ? joined(ids, before) : ids))
  const { unread, doubtful, uncounted, [list]: known } = useFollowStore.getState()
  if (unread[list]) return
  const isRead = unread[list] === null
  if (isRead && (!cursor || total === null || total === known.length + (uncounted[list] ?? 0))) return
  useFollowStore.setState({
    unread: { ...unread, [list]: cursor },
    doubtful: { ...doubtful, [list]: isRead ? known.filter((id) => !ids.includes(id)) : [] },
  })
}

/** Goes on in a list from where this phone stands in it. At its end, whom no page has named is gone. */
async function readOn(userId: string, list: List): Promise<void> {
  for (let pages = 0; pages < MORE_PAGES; pages++) {
    const from = useFollowStore.getState().unread[list]
    if (!from) return
    const { ids, cursor, total } = await pageOf(userId, list, from)
    const { unread, doubtful, uncounted } = useFollowStore.getState()
    const left = (doubtful[list] ?? []).filter((id) => !ids.includes(id))
    changeList(list, (before) => joined(cursor ? before : before.filter((id) => !left.includes(id)), ids))
    const off = (total ?? 0) - useFollowStore.getState()[list].length
    useFollowStore.setState({
      unread: { ...unread, [list]: cursor },
      doubtful: { ...doubtful, [list]: cursor ? left : [] },
      uncounted: cursor ? uncounted : { ...uncounted, [list]: off },
    })
  }
}

/** Reads both lists of the signed-in person: the newest, and after them the older ones that this phone doesn't know. */
export async function syncFollows(): Promise<void> {
  const { userId } = useSessionStore.getState()
  if (!userId) return
  // Each is taken over as it comes: what is done until the other one is there would be undone.
  await Promise.all(LISTS.map(async (list) => takeNewest(list, await pageOf(userId, list))))
  const { unread } = useFollowStore.getState()
  if (!unread.following && !unread.followers) return
  // Hundreds of people would take the line from the first photos.
  await whileHere(() => new Promise<void>((resolve) => void afterFirstContent(resolve)))
  for (const list of LISTS) await readOn(userId, list)
}
