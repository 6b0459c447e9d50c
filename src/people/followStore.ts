import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { apiRequest } from '#/core/net/apiClient'
import { deedKind } from '#/core/net/deeds'
import { useSessionStore } from '#/core/net/sessionStore'
import { hasSession } from '#/core/net/tokens'
import { kept } from '#/lib/keptStore'
import { fieldsOf, numberOf, readList } from '#/lib/readFields'

export type FollowOutcome = { ok: true } | { ok: false; why: 'blocked' | 'offline' }
export type FollowRelation = 'none' | 'following' | 'friends'

interface FollowState {
  /** Ids of people, in the order in which the person began to follow them. */
  following: number[]
  followers: number[]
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
        follow: (id) => change(id, true),
        unfollow: (id) => change(id, false),
        hydrate: (server, followers) =>
          set({
            following: news.waiting().reduce((ids, { data: { id, follows } }) => put(ids, id, follows), server),
            followers,
          }),
        seedFollowers: (ids) => set(({ followers }) => (followers.length ? {} : { followers: ids })),
        reset: () => set({ following: [], followers: [] }),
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
  useFollowStore(useShallow(({ following, followers }) => following.filter((id) => followers.includes(id))))

const MOST_READ = 50

async function idsOf(userId: string, list: 'following' | 'followers'): Promise<{ ids: number[]; whole: boolean }> {
  const { data, meta } = fieldsOf(await apiRequest(`/users/${userId}/${list}?limit=${MOST_READ}`))
  return { ids: readList(data, ({ id }) => numberOf(id)).slice(0, MOST_READ), whole: !fieldsOf(meta).cursor }
}

/** Reads both lists of the signed-in person. Of long ones only the newest are read, and what is known of the others stays. */
export async function syncFollows(): Promise<void> {
  const { userId } = useSessionStore.getState()
  if (!userId) return
  const read = () => Promise.all([idsOf(userId, 'following'), idsOf(userId, 'followers')])
  const [following, followers] = await news.undisturbed(read)
  const known = useFollowStore.getState()
  const merge = ({ ids, whole }: typeof following, before: number[]) => (whole ? ids : [...new Set([...ids, ...before])])
  known.hydrate(merge(following, known.following), merge(followers, known.followers))
}
