import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { ApiError, apiRequest } from '#/core/net/apiClient'
import { useSessionStore } from '#/core/net/sessionStore'
import { currentVisit, useTokenStore } from '#/core/net/tokens'
import { kept } from '#/lib/keptStore'

export type FollowOutcome = { ok: true } | { ok: false; why: 'blocked' | 'offline' }
export type FollowRelation = 'none' | 'following' | 'friends'

interface FollowState {
  /** Ids of people, in the order in which the person began to follow them. */
  following: number[]
  followers: number[]
  follow: (id: number) => Promise<FollowOutcome>
  unfollow: (id: number) => Promise<FollowOutcome>
  /** Takes the server's lists over, but for what is still on its way there. */
  hydrate: (following: number[], followers: number[]) => void
  /** Followers that came with other data, as long as none are known. */
  seedFollowers: (ids: number[]) => void
  reset: () => void
}

const put = (ids: number[], id: number, on: boolean) =>
  ids.includes(id) === on ? ids : on ? [...ids, id] : ids.filter((other) => other !== id)

/** Changes on their way, by person. */
const running = new Map<number, Promise<FollowOutcome>>()

/** Who follows whom, as far as the buttons have to know. */
export const useFollowStore = create<FollowState>()(
  kept(
    (set): FollowState => {
      const change = (id: number, on: boolean) => {
        set(({ following }) => ({ following: put(following, id, on) }))
        let run = running.get(id)
        if (!run) {
          run = settle(id).finally(() => running.get(id) === run && running.delete(id))
          running.set(id, run)
        }
        return run
      }
      return {
        following: [],
        followers: [],
        follow: (id) => change(id, true),
        unfollow: (id) => change(id, false),
        hydrate: (server, followers) =>
          set(({ following }) => ({
            following: [...running.keys()].reduce((ids, id) => put(ids, id, following.includes(id)), server),
            followers,
          })),
        seedFollowers: (ids) => set(({ followers }) => (followers.length ? {} : { followers: ids })),
        reset: () => set({ following: [], followers: [] }),
      }
    },
    { name: 'kv.follow', version: 1, spare: true },
  ),
)

const isFollowed = (id: number) => useFollowStore.getState().following.includes(id)

/** Tells the server, one call at a time, until it knows the last tap: quick ones can't overtake each other. */
async function settle(id: number): Promise<FollowOutcome> {
  const visit = currentVisit()
  for (;;) {
    const wanted = isFollowed(id)
    try {
      await apiRequest(`/users/${id}/follow`, { method: wanted ? 'POST' : 'DELETE' })
      if (visit !== currentVisit()) return { ok: true }
    } catch (error) {
      if (visit !== currentVisit()) return { ok: false, why: 'offline' }
      if (isFollowed(id) !== wanted) continue
      // Who was let go stays so here; the server's next list has the last word.
      if (wanted) useFollowStore.setState(({ following }) => ({ following: put(following, id, false) }))
      return { ok: false, why: error instanceof ApiError && error.code === 'blocked' ? 'blocked' : 'offline' }
    }
    if (isFollowed(id) === wanted) return { ok: true }
  }
}

// Whoever enters next has nothing to do with what was on its way.
useTokenStore.subscribe(({ visit }, before) => {
  if (visit !== before.visit) running.clear()
})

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
  const reply = (await apiRequest(`/users/${userId}/${list}?limit=${MOST_READ}`)) as {
    data?: { id: number }[]
    meta?: { cursor?: unknown }
  }
  return { ids: (reply?.data ?? []).map(({ id }) => id).slice(0, MOST_READ), whole: !reply?.meta?.cursor }
}

/** Reads both lists of the signed-in person. Of long ones only the newest are read, and what is known of the others stays. */
export async function syncFollows(): Promise<void> {
  const { userId } = useSessionStore.getState()
  const visit = currentVisit()
  if (!userId) return
  const [following, followers] = await Promise.all([idsOf(userId, 'following'), idsOf(userId, 'followers')])
  if (visit !== currentVisit()) return
  const known = useFollowStore.getState()
  const merge = ({ ids, whole }: typeof following, before: number[]) => (whole ? ids : [...new Set([...ids, ...before])])
  known.hydrate(merge(following, known.following), merge(followers, known.followers))
}
