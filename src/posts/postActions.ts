import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import type { TextKey } from '#/core/i18n/translate'
import { failureText } from '#/core/net/request/failure'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { resetPerUser } from '#/core/storage/persistedStore'
import { fieldsOf, listOf, numberOf } from '#/lib/readFields'
import { SECOND } from '#/lib/time'
import { logActivity, takeBackActivity } from '#/people/activityLog'
import { isBlocked } from '#/people/blocked'
import { showAlertText } from '#/ui/kit/notices/showAlertText'
import { isOnServer } from './isOnServer'
import { reloadPost } from './loadPost'
import type { Post } from './post'
import { cachedPost, usePostRecords } from './postRecords'

export interface PollTally {
  counts: readonly number[]
  total: number
}

interface PostActionsState {
  /** Whether the user likes a post, if they have changed that. */
  liked: Record<number, boolean>
  /** The view count that an own post had before the server first counted its owner's view. */
  ownViews: Record<number, number>
  /** The share count of a post, including the user's shares. */
  shared: Record<number, number>
  /** `post:conversation` for each share, because repeated ones don't count. The conversation is 0 for a share outside the app. */
  sentOn: ReadonlySet<string>
  /** The index of the chosen answer to a poll. */
  voted: Record<number, number>
  /** The votes of a poll, from the response to the user's vote. */
  tally: Record<number, PollTally>

  toggleLike: (id: number, liked: boolean) => void
  /** Adds a like but never removes one. For the double tap. */
  like: (id: number, liked: boolean) => void
  ownViewed: (id: number, views: number) => void
  /** The post was sent into conversations. */
  markShared: (id: number, shares: number, threads: readonly number[]) => void
  /** The post was shared outside the app. */
  shareOut: (id: number, shares: number) => void
  vote: (id: number, option: number) => void
}

/** A like by mistake can be taken back before its author is notified. */
export const LIKE_PAUSE_MS = 3 * SECOND

const likes = queuedWrite<{ id: number; liked: boolean; author?: number }>('post.like', {
  // Each like would let the feed be read again. Instead, the user's choice stays on top of records that may lack it: see below.
  changes: [],
  dedupeKey: ({ id }) => id,
  pause: LIKE_PAUSE_MS,
  /** A blocked person isn't notified of a like that was waiting for the network. */
  isStillValid: async ({ id, liked, author }) => {
    if (!liked || !isBlocked(author)) return true
    undoAction('liked', id)
    return false
  },
  call: ({ id, liked }) => ({ method: liked ? 'POST' : 'DELETE', path: `/posts/${id}/like` }),
  onRefused: ({ id }) => undoAction('liked', id),
})
const shares = queuedWrite<{ id: number }>('post.share', {
  changes: ['posts'],
  call: ({ id }) => ({ path: `/posts/${id}/share` }),
  onSuccess: ({ id }, response) => {
    const count = numberOf(fieldsOf(response).shares)
    if (count !== null) usePostActions.setState(({ shared }) => ({ shared: { ...shared, [id]: count } }))
  },
  onRefused: null,
})
const votes = queuedWrite<{ id: number; option: number; ask?: string; label?: string }>('post.vote', {
  changes: ['posts'],
  dedupeKey: ({ id }) => id,
  /** Nobody can take a vote back. Meanwhile, the author may have changed the poll, or the user has voted on another phone. */
  isStillValid: async ({ id, option, ask, label }) => {
    await reloadPost(id)
    const vote = cachedPost(id)?.vote
    const isNew = vote?.mine == null
    const isSame = (ask === undefined || vote?.ask === ask) && (label === undefined || vote?.options[option]?.label === label)
    if (isNew && isSame) return true
    undoAction('voted', id)
    if (isNew) showVoteError('explore.vote.changed')
    return false
  },
  call: ({ id, option }) => ({ path: `/posts/${id}/vote`, json: { option } }),
  onSuccess: ({ id }, response) => {
    const counts = listOf<number>(fieldsOf(response).counts, 'number')
    const total = numberOf(fieldsOf(response).total)
    if (counts && total !== null) usePostActions.setState(({ tally }) => ({ tally: { ...tally, [id]: { counts, total } } }))
  },
  onRefused: ({ id }, error) => {
    undoAction('voted', id)
    const closesAt = cachedPost(id)?.vote?.closesAt
    const reason = error.status === 404 ? 'post.gone' : failureText(error)
    showVoteError(closesAt && closesAt <= serverNow() ? 'explore.vote.closed' : reason)
  },
})
const showVoteError = (body: TextKey) => showAlertText({ id: 'post.vote', title: 'explore.vote.refused', body, tone: 'warning' })

const filterById = <T>(known: Record<number, T>, isKept: (id: number) => boolean): Record<number, T> =>
  Object.fromEntries(Object.entries(known).filter(([id]) => isKept(Number(id))))
const undoAction = (action: 'liked' | 'voted', id: number) =>
  usePostActions.setState((actions) => ({ [action]: filterById<boolean | number>(actions[action], (other) => other !== id) }))

/** What the user has done to posts. It is shown on top of the post records, which it never changes. */
export const usePostActions = create<PostActionsState>()((set, get) => ({
  liked: {},
  ownViews: {},
  shared: {},
  sentOn: new Set(),
  voted: {},
  tally: {},

  toggleLike: (id, recorded) => {
    const { liked } = get()
    const now = !(liked[id] ?? recorded)
    set({ liked: { ...liked, [id]: now } })
    const post = cachedPost(id)
    if (now && post) logActivity({ kind: 'post.like', subject: post.caption, photo: post.src, who: post.author.id, route: `/post/${id}` })
    if (!now) takeBackActivity('post.like', `/post/${id}`)
    if (isOnServer(id)) void likes.enqueue({ id, liked: now, author: post?.author.id })
  },
  like: (id, recorded) => {
    if (!(get().liked[id] ?? recorded)) get().toggleLike(id, recorded)
  },
  ownViewed: (id, views) => set(({ ownViews }) => (id in ownViews ? {} : { ownViews: { ...ownViews, [id]: views } })),
  markShared: (id, shares, threads) => {
    const { sentOn, shared } = get()
    const marks = new Set([...sentOn, ...threads.map((thread) => `${id}:${thread}`)])
    const added = marks.size - sentOn.size
    if (added) set({ sentOn: marks, shared: { ...shared, [id]: Math.max(shares, shared[id] ?? 0) + added } })
  },
  shareOut: (id, count) => {
    get().markShared(id, count, [0])
    if (isOnServer(id)) void shares.enqueue({ id })
  },
  vote: (id, option) => {
    const { voted } = get()
    if (id in voted) return
    set({ voted: { ...voted, [id]: option } })
    const vote = cachedPost(id)?.vote
    if (isOnServer(id)) void votes.enqueue({ id, option, ask: vote?.ask, label: vote?.options[option]?.label })
  },
}))
resetPerUser(usePostActions, 'account')

// Actions that hadn't reached the server when the app was closed still show.
usePostActions.setState({
  liked: Object.fromEntries(likes.pending().map(({ data: { id, liked } }) => [id, liked])),
  voted: Object.fromEntries(votes.pending().map(({ data: { id, option } }) => [id, option])),
})

// A record may lack what the user has chosen since its request. Otherwise it decides, because they may change that on another phone.
usePostRecords.subscribe(({ byId, requestedAt }, before) => {
  if (byId === before.byId) return
  const { liked } = usePostActions.getState()
  const newer = Object.fromEntries(likes.newerThan(requestedAt).map(({ data }) => [data.id, data.liked]))
  const isRead = (id: number) => byId[id] !== before.byId[id] && isOnServer(id)
  if (Object.keys({ ...liked, ...newer }).some((id) => isRead(Number(id))))
    usePostActions.setState({ liked: { ...filterById(liked, (id) => !isRead(id)), ...filterById(newer, isRead) } })
})

// The displayed numbers of a post: those of its record, with the user's actions.

type Shown<Field extends keyof Post> = Pick<Post, 'id' | Field>

export const isLikedNow = ({ liked }: Pick<PostActionsState, 'liked'>, post: Shown<'liked'>): boolean => liked[post.id] ?? post.liked

export const likesNow = (actions: Pick<PostActionsState, 'liked'>, post: Shown<'likes' | 'liked'>): number =>
  Math.max(0, post.likes + Number(isLikedNow(actions, post)) - Number(post.liked))

export const viewsNow = ({ ownViews }: Pick<PostActionsState, 'ownViews'>, { id, views }: Shown<'views'>): number =>
  id in ownViews ? Math.max(views, ownViews[id]! + 1) : views

export const sharesNow = ({ shared }: Pick<PostActionsState, 'shared'>, { id, shares }: Shown<'shares'>): number =>
  Math.max(shares, shared[id] ?? 0)
