import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { apiRequest } from '#/core/net/apiClient'
import { deedKind } from '#/core/net/deeds'
import { useSessionStore } from '#/core/net/sessionStore'
import { hasSession } from '#/core/net/tokens'
import { whileHere } from '#/core/net/visit'
import { afterFirstContent } from '#/lib/firstContent'
import { kept } from '#/lib/keptStore'
import { fieldsOf, idOf, numberOf, readList } from '#/lib/readFields'

type FollowOutcome = { ok: true } | { ok: false; why: 'blocked' | 'offline' }
type FollowRelation = 'none' | 'following' | 'friends'

type List = 'following' | 'followers'

interface FollowState {
  /** Ids of people, in the order in which the person began to follow them. */
  following: number[]
  followers: number[]
  /** Where reading goes on in a list that this phone has never read to its end; null once it has. */
  unread: Partial<Record<List, string | null>>
  follow: (id: number) => Promise<FollowOutcome>
  unfollow: (id: number) => Promise<FollowOutcome>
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
  refused: ({ id, follows }) => follows && useFollowStore.setState(({ following }) => ({ following: put(following, id, false) })),
})

/** Reads what tells whom the person follows: again, where that changed meanwhile. */
export const readFollows = news.undisturbed

/** What the server hasn't heard yet counts too. */
const withNews = (ids: number[]) => news.waiting().reduce((all, { data: { id, follows } }) => put(all, id, follows), ids)

/** Who follows whom, as far as the buttons have to know. */
export const useFollowStore = create<FollowState>()(
  kept(
    (set): FollowState => {
      const change = async (id: number, follows: boolean): Promise<FollowOutcome> => {
        if (!hasSession()) return { ok: false, why: 'offline' }
        set(({ following }) => ({ following: put(following, id, follows) }))
        const told = await news.tell({ id, follows })
        if (told.is !== 'refused') return { ok: true }
        return { ok: false, why: told.error.code === 'blocked' ? 'blocked' : 'offline' }
      }
      return {
        following: [],
        followers: [],
        unread: {},
        follow: (id) => change(id, true),
        unfollow: (id) => change(id, false),
        hydrate: (server, followers) =>
          set({
            following: withNews(server),
            followers,
          }),
        seedFollowers: (ids) => set(({ followers }) => (followers.length ? {} : { followers: ids })),
        reset: () => set({ following: [], followers: [], unread: {} }),
      }
    },
    { name: 'kv.follow', version: 1, spare: true },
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

/** Takes in what a page of one of the person's lists tells. */
export function learnFollows(list: List | 'friends', ids: readonly number[]): void {
  useFollowStore.setState(({ following, followers }) => ({
    following: list === 'followers' ? following : withNews(joined(following, ids)),
    followers: list === 'following' ? followers : joined(followers, ids),
  }))
}

const PAGE = 50
/** So many pages of an old list at one start: with thousands it takes a few, and no start pays for all. */
const MORE_PAGES = 10

async function pageOf(userId: string, list: List, cursor?: string): Promise<{ ids: number[]; cursor: string | null }> {
  const query = new URLSearchParams({ limit: String(PAGE), ...(cursor && { cursor }) })
  const { data, meta } = fieldsOf(await apiRequest(`/users/${userId}/${list}?${query}`))
  return { ids: readList(data, ({ id }) => numberOf(id)).slice(0, PAGE), cursor: idOf(fieldsOf(meta).cursor) }
}

/** Goes on in a list from where this phone stands in it. */
async function readOn(userId: string, list: List): Promise<void> {
  for (let pages = 0; pages < MORE_PAGES; pages++) {
    const from = useFollowStore.getState().unread[list]
    if (!from) return
    const { ids, cursor } = await pageOf(userId, list, from)
    learnFollows(list, ids)
    useFollowStore.setState(({ unread }) => ({ unread: { ...unread, [list]: cursor } }))
  }
}

/** Reads both lists of the signed-in person: the newest, and on a new phone the older ones after them. */
export async function syncFollows(): Promise<void> {
  const { userId } = useSessionStore.getState()
  if (!userId) return
  const read = () => Promise.all([pageOf(userId, 'following'), pageOf(userId, 'followers')])
  const [following, followers] = await readFollows(read)
  const known = useFollowStore.getState()
  const merge = ({ ids, cursor }: typeof following, before: number[]) => (cursor ? joined(ids, before) : ids)
  known.hydrate(merge(following, known.following), merge(followers, known.followers))
  useFollowStore.setState({ unread: { following: following.cursor, followers: followers.cursor, ...known.unread } })
  const { unread } = useFollowStore.getState()
  if (!unread.following && !unread.followers) return
  // Hundreds of people would take the line from the first photos.
  await whileHere(() => new Promise<void>((resolve) => void afterFirstContent(resolve)))
  for (const list of ['following', 'followers'] as const) await readOn(userId, list)
}
