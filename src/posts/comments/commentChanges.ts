import { isMe } from '#/account/ownIdentity'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { forgetActivity } from '#/people/activityLog'
import { isBlocked } from '#/people/blocked'
import { LIKE_PAUSE_MS } from '../postActions'
import { cachedPost } from '../postRecords'
import type { CommentLine } from './commentLine'
import { changeThread, patchLine } from './commentThreads'

/** The path that opens a comment. */
export const commentRoute = (post: number, id: number): string => `/post/${post}?c=1&comment=${id}`

export const GONE = { removed: true, body: '', gif: null } as const
export const applyLike = (post: number, line: CommentLine, on: boolean): CommentLine => ({
  ...line,
  liked: on,
  likes: Math.max(0, line.likes + (on ? 1 : -1)),
  authorLiked: isMe(cachedPost(post)?.author.id) ? on : line.authorLiked,
})

export const commentLikes = queuedWrite<{ post: number; id: number; liked: boolean; author?: number }>('comment.like', {
  changes: ['comments'],
  dedupeKey: ({ id }) => id,
  pause: LIKE_PAUSE_MS,
  /** A blocked person isn't notified of a like that was waiting for the network. */
  isStillValid: async ({ liked, author }) => !liked || !isBlocked(author),
  call: ({ id, liked }) => ({ method: liked ? 'POST' : 'DELETE', path: `/comments/${id}/like` }),
  onSuccess: ({ post, id }, reply) => {
    const { likes, liked } = fieldsOf(reply)
    const count = numberOf(likes)
    if (count !== null) patchLine(post, id, () => ({ likes: count, liked: liked === true }))
  },
  // A like that can't be removed may never have arrived, so it doesn't come back.
  onRefused: ({ post, id, liked }) => liked && patchLine(post, id, (now) => (now.liked ? applyLike(post, now, false) : {})),
})
export const deletions = queuedWrite<{ post: number; id: number } & Pick<CommentLine, 'body' | 'gif'>>('comment.delete', {
  changes: ['comments', 'posts', 'notifications'],
  dedupeKey: ({ id }) => id,
  call: ({ id }) => ({ method: 'DELETE', path: `/comments/${id}` }),
  onSuccess: ({ post, id }) => forgetActivity(commentRoute(post, id)),
  onRefused: ({ post, id, body, gif }, { status }) => {
    // It had already been deleted.
    if (status === 404) return forgetActivity(commentRoute(post, id))
    patchLine(post, id, () => ({ removed: false, body, gif }))
    changeThread(post, ({ total }) => ({ total: total + 1 }))
  },
})

/** Applies the user's like or deletion that the server doesn't know yet. */
export function applyPendingChanges(post: number, line: CommentLine): CommentLine {
  if (deletions.pending().some(({ data }) => data.id === line.id)) return { ...line, ...GONE }
  const wish = commentLikes.pending().find(({ data }) => data.id === line.id)?.data
  return wish && wish.liked !== line.liked ? applyLike(post, line, wish.liked) : line
}
