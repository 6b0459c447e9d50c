import { apiRequest } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { failureOf } from '#/core/net/request/failure'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { perUserMemory } from '#/core/storage/persistedStore'
import { cutText } from '#/core/text/cutText'
import { fieldsOf } from '#/lib/readFields'
import { MINUTE, SECOND } from '#/lib/time'
import { logActivity } from '#/people/activityLog'
import { renewPost } from '../loadPost'
import { cachedPost } from '../postRecords'
import { applyPendingChanges, commentRoute, deletions } from './commentChanges'
import { type CommentLine, commentFromWire, commentsFromWire } from './commentLine'
import { COMMENT_PAGE, type CommentThread, changeThread, patchLine, replaceId, threadsStore, withLine } from './commentThreads'

/** How long a comment may still arrive after an attempt to send it has begun. */
const LATEST_MS = 30 * SECOND

/** A comment that the server hasn't stored yet. */
interface UnsentComment {
  post: number
  line: CommentLine
  gif?: number
  /** The authors of the post and of the answered comment, whom the server notifies. */
  told: readonly (number | undefined)[]
  /** Comments with the same text that were already there. So none of them is this one. */
  others: readonly number[]
  /** When it was last sent, if it may have arrived. */
  sentAt?: number
}

const showFailed = ({ post, line }: UnsentComment, error?: unknown) =>
  patchLine(post, line.id, () => ({ send: 'failed', why: error ? failureOf(error) : undefined }))

export function logComment(post: number, { id, body }: Pick<CommentLine, 'id' | 'body'>, owner?: number): void {
  const route = commentRoute(post, id)
  logActivity({ kind: 'post.comment', subject: cutText(body, 90), photo: cachedPost(post)?.src, who: owner, route })
}

export const unsent = queuedWrite<UnsentComment>('comment', {
  changes: ['comments', 'posts'],
  dedupeKey: ({ line }) => line.id,
  call: ({ post, line: { body, parent }, gif }) => ({
    path: '/comments',
    json: { post_id: post, body, parent_id: parent !== null && parent > 0 ? parent : undefined, gif_id: gif },
  }),
  isStillValid: async ({ post, line }) => {
    patchLine(post, line.id, () => ({ send: 'sending', why: undefined }))
    return true
  },
  isValidResponse: (reply) => commentFromWire(fieldsOf(reply).data) !== null,
  onSuccess: ({ post, line: { id, body, gif, parent }, told: [owner] }, reply, isRepeated) => {
    const arrived = commentFromWire(fieldsOf(reply).data)!
    arrivedNow().add(arrived.id)
    const sent = { ...arrived, clientId: id, body: arrived.body || body, gif: arrived.gif ?? gif, mine: true }
    changeThread(post, ({ by: { [id]: _, ...by }, ids, kids }) => ({
      by: { ...by, [sent.id]: sent },
      ids: replaceId(ids, id, sent.id),
      kids: parent === null ? kids : { ...kids, [parent]: replaceId(kids[parent], id, sent.id) },
    }))
    logComment(post, { id: sent.id, body }, owner)
    // The server's count may have included it already when this phone added it.
    if (isRepeated) void threadsStore.getState().refreshLoaded(post)
  },
  onSettled: () => {
    for (const { data } of unsent.pending()) showFailed(data)
  },
  onRefused: (comment, error) => {
    showFailed(comment, error)
    // The answered comment may be gone. The post's record shows whether the post is, or whether its comments are closed.
    if (error.status === 404) void threadsStore.getState().refreshLoaded(comment.post)
    renewPost(comment.post).catch(() => {})
    return 'stays'
  },
  // An old comment may no longer fit, so only the user sends it.
  onExpired: (comment) => {
    showFailed(comment)
    return 'stays'
  },
})

/** The ids of comments that were sent in this run. */
const arrivedNow = perUserMemory(() => new Set<number>())

/** All unsent comments, as they are shown. */
export const unsentComments = (): UnsentComment[] => [
  ...unsent.pending().map(({ data, sentAt }) => ({ ...data, sentAt })),
  ...unsent.refused().map(({ data, sentAt, error }) => ({
    ...data,
    line: { ...data.line, send: 'failed' as const, why: failureOf(error) },
    sentAt: isRefusal(error) ? undefined : sentAt,
  })),
]
export const unsentComment = (id: number) => unsentComments().find(({ line }) => line.id === id)

/** Whether a comment on the server was written here, and its response is late or was lost. */
const hasArrived = (
  { line, others: sameText, sentAt = 0 }: UnsentComment,
  { id, mine: isMine, parent, removed, body, at }: CommentLine,
): boolean =>
  isMine &&
  !removed &&
  body === line.body &&
  parent === line.parent &&
  !sameText.includes(id) &&
  !arrivedNow().has(id) &&
  at > line.at - MINUTE &&
  at <= sentAt + LATEST_MS
/** Leaves out comments that are already here as unsent ones, and applies the user's own changes. */
export const readLines = (post: number, list: unknown) => {
  const sent = [...unsentComments(), ...withdrawals.pending().map(({ data }) => data)]
  return commentsFromWire(list)
    .filter((line) => !sent.some((comment) => comment.post === post && hasArrived(comment, line)))
    .map((line) => applyPendingChanges(post, line))
}

/** Adds the unsent comments on the post, which may be from the last run. */
export const withUnsent = (post: number, thread: CommentThread): CommentThread =>
  unsentComments().reduce((now, comment) => (comment.post === post ? withLine(now, comment.line) : now), thread)

/** Comments that were deleted here, although they may have arrived. They are looked for on the server, and deleted there. */
export const withdrawals = queuedWrite<UnsentComment>('comment.withdraw', {
  changes: [],
  call: () => ({ path: '/comments' }),
  isStillValid: async (comment) => {
    const { post, line } = comment
    // It may still be on its way.
    await unsent.send()
    const query = new URLSearchParams({
      limit: String(COMMENT_PAGE),
      ...(line.parent === null ? { sort: 'new' } : { parent: String(line.parent) }),
    })
    const candidates = commentsFromWire(fieldsOf(await apiRequest(`/posts/${post}/comments?${query}`, { reads: [] })).data)
      .map((answer) => applyPendingChanges(post, answer))
      .filter((answer) => hasArrived(comment, answer))
    // There may be several with the same text.
    const [found] = candidates.sort((a, b) => Math.abs(a.at - line.at) - Math.abs(b.at - line.at))
    // The post may have been read meanwhile, whose count includes it.
    if (found)
      void deletions
        .enqueue({ post, id: found.id, body: found.body, gif: found.gif })
        .then(() => threadsStore.getState().refreshLoaded(post))
    return false
  },
  onRefused: null,
})
