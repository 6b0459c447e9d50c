import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { failureText } from '#/core/net/failure'
import { queuedWrite } from '#/core/net/writeQueue'
import { storedIds } from '#/core/session/withoutAccount'
import { persisted, perUserMemory, resetPerUser } from '#/core/storage/persistedStore'
import { fieldsOf, listOf, numberOf } from '#/lib/readFields'
import { SECOND } from '#/lib/time'
import { logActivity } from '#/people/activityLog'
import { onBlocked } from '#/people/blocked'
import type { TextKey } from '#/ui/i18n/translate'
import { showAlertText } from '#/ui/kit/showAlertText'
import { isOnServer } from './isOnServer'
import { reloadPost } from './loadPost'
import type { Post } from './post'
import { cachedPost, usePostRecords } from './postRecords'

interface PostActionsState {
  /** Whether the user likes a post. Dropped once the post's record contains it. */
  liked: Record<number, boolean>
  /** The view count that an own post had before the server first counted its owner's view. */
  ownViews: Record<number, number>
  shared: Record<number, number>
  /** `post:conversation` for each share; the conversation is 0 for a share outside the app. */
  sentOn: ReadonlySet<string>
  voted: Record<number, number>
  tally: Record<number, { counts: number[]; total: number }>
  hidden: ReadonlySet<number>

  toggleLike: (id: number, liked: boolean) => void
  /** Adds a like but never removes one. For the double tap. */
  like: (id: number, liked: boolean) => void
  ownViewed: (id: number, views: number) => void
  /** The post was sent into conversations. */
  markShared: (id: number, shares: number, threads: readonly number[]) => void
  /** The post was shared outside the app. */
  shareOut: (id: number, shares: number) => void
  vote: (id: number, option: number) => void
  hide: (id: number) => void
  /** Hides a post without a request, because the server no longer has it. */
  drop: (id: number) => void
}

interface PostWrite {
  id: number
}
const dedupeKey = ({ id }: PostWrite) => id

/** When the server last confirmed a like or unlike, by post. */
const confirmedAt = perUserMemory(() => new Map<number, number>())
/** The same for the owner's view of a post, and for shares. */
const counted = perUserMemory(() => ({ ownViews: new Map<number, number>(), shared: new Map<number, number>() }))
/** A share into a conversation is assumed to reach the server within this time. */
const ARRIVES_MS = 5 * SECOND
const likes = queuedWrite<PostWrite & { liked: boolean; author?: number }>('post.like', {
  dedupeKey,
  call: ({ id, liked }) => ({ method: liked ? 'POST' : 'DELETE', path: `/posts/${id}/like` }),
  onSuccess: ({ id }) => {
    confirmedAt().set(id, performance.now())
    forgetKnownLikes()
  },
  onRefused: ({ id }) => forgetLike(id),
})
const forgetLike = (id: number) => usePostActions.setState(({ liked }) => ({ liked: without(liked, id) }))
const sharings = queuedWrite<PostWrite>('post.share', {
  call: ({ id }) => ({ path: `/posts/${id}/share` }),
  onSuccess: ({ id }, reply) => {
    const count = numberOf(fieldsOf(reply).shares)
    if (count === null) return
    counted().shared.set(id, performance.now())
    usePostActions.setState(({ shared }) => ({ shared: { ...shared, [id]: count } }))
  },
})
const votes = queuedWrite<PostWrite & { option: number; ask?: string; label?: string }>('post.vote', {
  dedupeKey,
  /** Nobody can take a vote back. Meanwhile, the author may have changed the poll, or the user has voted on another phone. */
  isStillValid: async ({ id, option, ask, label }) => {
    await reloadPost(id)
    const vote = cachedPost(id)?.vote
    const isNew = vote?.mine == null
    const isSame = (ask === undefined || vote?.ask === ask) && (label === undefined || vote?.options[option]?.label === label)
    if (isNew && isSame) return true
    forgetVote(id)
    if (isNew) sayUncounted('explore.vote.changed')
    return false
  },
  call: ({ id, option }) => ({ path: `/posts/${id}/vote`, json: { option } }),
  onSuccess: ({ id }, reply) => {
    const { counts, total } = fieldsOf(reply)
    const [all, each] = [numberOf(total), listOf<number>(counts, 'number')]
    if (all !== null && each) usePostActions.setState(({ tally }) => ({ tally: { ...tally, [id]: { counts: each, total: all } } }))
  },
  onRefused: ({ id }, error) => {
    forgetVote(id)
    const closesAt = cachedPost(id)?.vote?.closesAt
    sayUncounted(closesAt && closesAt <= serverNow() ? 'explore.vote.closed' : failureText(error))
  },
})
const sayUncounted = (body: TextKey) => showAlertText({ id: 'post.vote', title: 'explore.vote.refused', body, tone: 'warning' })
const forgetVote = (id: number) => usePostActions.setState(({ voted }) => ({ voted: without(voted, id) }))
const hides = queuedWrite<PostWrite>('post.hide', { dedupeKey, call: ({ id }) => ({ path: `/posts/${id}/hide` }) })

const without = <T>(known: Record<number, T>, id: number) => {
  const { [id]: _, ...others } = known
  return others
}

/** The user's actions on posts since the app started. They are applied on top of the post records, which they never change. */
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
    const now = !(liked[id] ?? recorded)
    set({ liked: { ...liked, [id]: now } })
    const post = cachedPost(id)
    if (now && post)
      logActivity({
        kind: 'post.like',
        subject: post.caption,
        photo: post.src,
        who: post.author.id,
        route: `/post/${id}`,
      })
    if (isOnServer(id)) void likes.enqueue({ id, liked: now, author: post?.author.id })
  },
  like: (id, recorded) => {
    if (!(get().liked[id] ?? recorded)) get().toggleLike(id, recorded)
  },
  ownViewed: (id, views) => {
    counted().ownViews.set(id, performance.now())
    set(({ ownViews }) => (id in ownViews ? {} : { ownViews: { ...ownViews, [id]: views } }))
  },
  markShared: (id, shares, threads) => {
    const { sentOn, shared } = get()
    const fresh = new Set(threads.map((thread) => `${id}:${thread}`).filter((mark) => !sentOn.has(mark)))
    if (!fresh.size) return
    counted().shared.set(id, performance.now() + ARRIVES_MS)
    set({ sentOn: new Set([...sentOn, ...fresh]), shared: { ...shared, [id]: Math.max(shares, shared[id] ?? 0) + fresh.size } })
  },
  shareOut: (id, shares) => {
    get().markShared(id, shares, [0])
    if (isOnServer(id)) void sharings.enqueue({ id })
  },
  vote: (id, option) => {
    const { voted } = get()
    if (id in voted) return
    set({ voted: { ...voted, [id]: option } })
    const vote = cachedPost(id)?.vote
    if (isOnServer(id)) void votes.enqueue({ id, option, ask: vote?.ask, label: vote?.options[option]?.label })
  },
  hide: (id) => {
    get().drop(id)
    if (isOnServer(id)) void hides.enqueue({ id })
  },
  drop: (id) => set(({ hidden }) => ({ hidden: new Set(hidden).add(id) })),
}))
resetPerUser(usePostActions, 'account')

// A blocked person isn't notified of a like that still waits for the network.
onBlocked((person) => {
  for (const { data } of likes.pending()) {
    if (!data.liked || data.author !== person) continue
    void likes.cancel(data)
    forgetLike(data.id)
  }
})

const MAX_HIDDEN = 500

/** Posts that the user has hidden. The server leaves them out of the feed, but not everywhere. */
const useHiddenPosts = create<{ ids: number[] }>()(
  persisted((): { ids: number[] } => ({ ids: [] }), {
    name: 'kv.posts.hidden',
    scope: 'account',
    read: ({ ids }) => ({ ids: storedIds(ids) }),
  }),
)

// Actions that hadn't reached the server when the app was closed still show.
usePostActions.setState({
  liked: Object.fromEntries(likes.pending().map(({ data: { id, liked } }) => [id, liked])),
  voted: Object.fromEntries(votes.pending().map(({ data: { id, option } }) => [id, option])),
  hidden: new Set(useHiddenPosts.getState().ids),
})
usePostActions.subscribe(({ hidden }, before) => {
  if (hidden === before.hidden || (!hidden.size && !useHiddenPosts.getState().ids.length)) return
  // Posts that exist only on this phone get new ids at each start.
  useHiddenPosts.setState({ ids: [...hidden].filter((id) => id > 0).slice(-MAX_HIDDEN) })
})

/**
 * Drops a local like once the post's record agrees with it, or was requested after the server confirmed it. Then only the record counts,
 * because the user may change their mind on another phone.
 */
function forgetKnownLikes(): void {
  const { liked } = usePostActions.getState()
  const { asOf } = usePostRecords.getState()
  const waiting = new Set(likes.pending().map(({ data }) => data.id))
  const known = Object.keys(liked)
    .map(Number)
    .filter((id) => !waiting.has(id) && (cachedPost(id)?.liked === liked[id] || asOf[id]! > confirmedAt().get(id)!))
  if (known.length) usePostActions.setState({ liked: known.reduce(without, liked) })
}

/** Drops the user's own views and shares once a record was requested after the server had counted them. */
function forgetCounted(): void {
  const { asOf } = usePostRecords.getState()
  for (const field of ['ownViews', 'shared'] as const) {
    const since = counted()[field]
    const known = [...since].flatMap(([id, at]) => (asOf[id]! > at ? id : []))
    if (!known.length) continue
    for (const id of known) since.delete(id)
    usePostActions.setState((actions) => ({ [field]: known.reduce(without, actions[field]) }))
  }
}
usePostRecords.subscribe(({ byId }, before) => {
  if (byId === before.byId) return
  forgetKnownLikes()
  forgetCounted()
})

// The displayed counts of a post: those of its record, with the user's actions applied.

type Shown<Field extends keyof Post> = Pick<Post, 'id' | Field>

export const isLikedNow = ({ liked }: Pick<PostActionsState, 'liked'>, post: Shown<'liked'>): boolean => liked[post.id] ?? post.liked

/** A newer record may already include the user's like. */
export const likesNow = (actions: Pick<PostActionsState, 'liked'>, post: Shown<'likes' | 'liked'>): number =>
  Math.max(0, post.likes + Number(isLikedNow(actions, post)) - Number(post.liked))

export const viewsNow = ({ ownViews }: Pick<PostActionsState, 'ownViews'>, { id, views }: Shown<'views'>): number =>
  id in ownViews ? Math.max(views, ownViews[id]! + 1) : views

export const sharesNow = ({ shared }: Pick<PostActionsState, 'shared'>, { id, shares }: Shown<'shares'>): number =>
  Math.max(shares, shared[id] ?? 0)
