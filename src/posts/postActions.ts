import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { forgetWithOwner } from '#/lib/keptStore'
import type { Post } from './post'

interface PostActionsState {
  /** Where the person's like differs from what the post's record says. */
  liked: Record<number, boolean>
  /** The views that a post of one's own had when the server first counted the look of its owner. */
  ownViews: Record<number, number>
  shared: Record<number, number>
  /** "post:conversation" for each sending, with 0 for the world outside. */
  sentOn: ReadonlySet<string>
  voted: Record<number, number>
  tally: Record<number, { counts: number[]; total: number }>
  hidden: ReadonlySet<number>

  toggleLike: (id: number, liked: boolean) => void
  /** Likes and never takes back, for the double tap. */
  like: (id: number, liked: boolean) => void
  ownViewed: (id: number, views: number) => void
  /** The post was sent into conversations. */
  markShared: (id: number, shares: number, threads: readonly number[]) => void
  /** The post left the app. */
  shareOut: (id: number, shares: number) => void
  vote: (id: number, option: number) => void
  hide: (id: number) => void
  /** Hides a post that is gone anyway. */
  drop: (id: number) => void
}

/** The last call about each post. */
const calls = new Map<number, Promise<unknown>>()

/** A like and its undoing reach the server in the order of the taps. What fails stays as it is shown; posts of this phone alone tell nobody. */
async function tell(id: number, path: string, method: 'POST' | 'DELETE' = 'POST', json?: unknown): Promise<Record<string, unknown>> {
  if (id <= 0) return {}
  const call = (calls.get(id) ?? Promise.resolve()).then(() => apiRequest(path, { method, json })).catch(() => null)
  calls.set(id, call)
  return ((await call) ?? {}) as Record<string, unknown>
}

const without = (liked: Record<number, boolean>, id: number) => {
  const { [id]: _, ...others } = liked
  return others
}

/** What the person has done to posts since the app started. It lies over the records of the posts, which never change by it. */
export const usePostActions = create<PostActionsState>()((set, get) => ({
  liked: {},
  ownViews: {},
  shared: {},
  sentOn: new Set(),
  voted: {},
  tally: {},
  hidden: new Set(),

  toggleLike: (id, recorded) => {
    const { liked } = get()
    const now = liked[id] ?? recorded
    set({ liked: !now === recorded ? without(liked, id) : { ...liked, [id]: !now } })
    void tell(id, `/posts/${id}/like`, now ? 'DELETE' : 'POST')
  },
  like: (id, recorded) => {
    const { liked } = get()
    const before = liked[id] ?? recorded
    if (before) return
    set({ liked: recorded ? without(liked, id) : { ...liked, [id]: true } })
    void tell(id, `/posts/${id}/like`)
  },
  ownViewed: (id, views) => set(({ ownViews }) => (id in ownViews ? {} : { ownViews: { ...ownViews, [id]: views } })),
  markShared: (id, shares, threads) => {
    const { sentOn, shared } = get()
    const fresh = new Set(threads.map((thread) => `${id}:${thread}`).filter((mark) => !sentOn.has(mark)))
    if (fresh.size)
      set({ sentOn: new Set([...sentOn, ...fresh]), shared: { ...shared, [id]: Math.max(shares, shared[id] ?? 0) + fresh.size } })
  },
  shareOut: (id, shares) => {
    get().markShared(id, shares, [0])
    void tell(id, `/posts/${id}/share`).then((reply) => {
      if (typeof reply.shares === 'number') set({ shared: { ...get().shared, [id]: reply.shares } })
    })
  },
  vote: (id, option) => {
    const { voted } = get()
    if (id in voted) return
    set({ voted: { ...voted, [id]: option } })
    void tell(id, `/posts/${id}/vote`, 'POST', { option }).then(({ counts, total }) => {
      if (Array.isArray(counts) && typeof total === 'number') set({ tally: { ...get().tally, [id]: { counts, total } } })
    })
  },
  hide: (id) => {
    get().drop(id)
    void tell(id, `/posts/${id}/hide`)
  },
  drop: (id) => set(({ hidden }) => ({ hidden: new Set(hidden).add(id) })),
}))
forgetWithOwner(usePostActions)

// What a post shows now: its own figures with the person's actions over them.

type Shown<Field extends keyof Post> = Pick<Post, 'id' | Field>

export const isLikedNow = ({ liked }: Pick<PostActionsState, 'liked'>, post: Shown<'liked'>): boolean => liked[post.id] ?? post.liked

export const likesNow = ({ liked }: Pick<PostActionsState, 'liked'>, { id, likes }: Shown<'likes'>): number =>
  id in liked ? Math.max(0, likes + (liked[id] ? 1 : -1)) : likes

export const viewsNow = ({ ownViews }: Pick<PostActionsState, 'ownViews'>, { id, views }: Shown<'views'>): number =>
  id in ownViews ? Math.max(views, ownViews[id]! + 1) : views

export const sharesNow = ({ shared }: Pick<PostActionsState, 'shared'>, { id, shares }: Shown<'shares'>): number =>
  Math.max(shares, shared[id] ?? 0)
