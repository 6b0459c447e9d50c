import { serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { showAlertText } from '#/ui/kit/notices/showAlertText'
import { isOnServer } from '../isOnServer'
import { cachedPost } from '../postRecords'
import { applyLike, commentLikes, deletions, GONE } from './commentChanges'
import { editComment } from './commentDrafts'
import type { CommentLine } from './commentLine'
import {
  type CommentsState,
  cachedComment,
  changeThread,
  EMPTY_THREAD,
  isUnsent,
  omitId,
  patchLine,
  threadsStore,
  withLine,
} from './commentThreads'
import { logComment, unsent, unsentComment, unsentComments, withdrawals, withUnsent } from './unsentComments'

/** The latest id of a new comment, negative until the server assigns one. Unsent comments of the last run keep theirs. */
let lastId = Math.min(-1_000_000, ...unsentComments().map(({ line }) => line.id))

/** The actions that change comments. Changes show at once, and are undone if the server refuses them. */
export const writeActions: Pick<CommentsState, 'write' | 'retry' | 'like' | 'remove' | 'drop' | 'editUnsent'> = {
  write: (post, { body, parent: answered, author, gif }) => {
    const id = --lastId
    const parent = answered && (cachedComment(post, answered)?.id ?? answered)
    const goesOut = isOnServer(post)
    const line: CommentLine = {
      id,
      parent,
      author,
      body,
      gif: gif ? { url: gif.url, w: gif.w, h: gif.h } : null,
      at: serverNow(),
      likes: 0,
      liked: false,
      replies: 0,
      authorLiked: false,
      removed: false,
      mine: true,
      send: goesOut ? 'sending' : 'ok',
    }
    const { threads } = threadsStore.getState()
    const thread = threads[post] ?? withUnsent(post, EMPTY_THREAD)
    // Leaves the status as it is. If the other comments failed to load, they still have to be loaded.
    threadsStore.setState({ threads: { ...threads, [post]: withLine(thread, line) } })
    if (!goesOut) {
      logComment(post, line, cachedPost(post)?.author.id)
      return id
    }
    const notified = [cachedPost(post)?.author.id, cachedComment(post, parent ?? 0)?.author.id]
    const sameText = Object.values(thread.by).flatMap((comment) => (comment.mine && comment.body === body ? comment.id : []))
    // After a restart, it counts as failed until the next attempt.
    void unsent.enqueue({ post, line: { ...line, send: 'failed' }, gif: gif?.id, told: notified, others: sameText })
    return id
  },
  retry: (_, id) => {
    const comment = unsentComment(id)
    if (comment) void unsent.enqueue(comment)
  },
  like: (post, known) => {
    const line = cachedComment(post, known)
    if (!line || line.removed || line.send !== 'ok') return
    const { id } = line
    const on = !line.liked
    patchLine(post, id, (now) => applyLike(post, now, on))
    if (id > 0) void commentLikes.enqueue({ post, id, liked: on, author: line.author.id })
  },
  remove: async (post, known) => {
    const line = cachedComment(post, known)
    if (!line || line.removed) return
    const { id } = line
    if (isUnsent(line)) return threadsStore.getState().drop(post, id)
    patchLine(post, id, () => GONE)
    changeThread(post, ({ total }) => ({ total: Math.max(0, total - 1) }))
    if (id > 0) await deletions.enqueue({ post, id, body: line.body, gif: line.gif })
  },
  drop: (post, id) => {
    const comment = unsentComment(id)
    if (comment?.sentAt) void withdrawals.enqueue(comment)
    if (comment) void unsent.cancel(comment)
    changeThread(post, ({ by: { [id]: line, ...by }, ids, kids, total }) => {
      if (!line) return null
      const { parent } = line
      return {
        by,
        ids: omitId(ids, id),
        kids: parent === null ? kids : { ...kids, [parent]: omitId(kids[parent], id) },
        total: Math.max(0, total - 1),
      }
    })
  },
  editUnsent: (post, id) => {
    const line = cachedComment(post, id)
    if (!line) return
    if (editComment(post, line, unsentComment(id)?.gif, cachedComment(post, line.parent ?? 0))) threadsStore.getState().drop(post, id)
    else {
      haptic('warning')
      showAlertText({ id: 'comment.edit', title: 'explore.comment.editFull', tone: 'warning' })
    }
  },
}
