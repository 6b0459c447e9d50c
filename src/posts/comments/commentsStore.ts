import type { UnsentData } from '#/core/session/leaving'
import { isBlocked, onBlocked } from '#/people/blocked'
import { renewPost } from '../loadPost'
import { cancelAnswer, useCommentDrafts, writtenCommentDrafts } from './commentDrafts'
import type { CommentLine } from './commentLine'
import { type CommentThread, cachedComment, EMPTY_THREAD, threadsStore } from './commentThreads'
import { readActions } from './readComments'
import { unsent, unsentComments } from './unsentComments'
import { writeActions } from './writeComments'

/*
 * Where to find what happens to comments. `commentThreads` holds them, by post, and everything below changes them there.
 *
 * - `readComments` loads pages of comments and replies, and merges them with the known ones.
 * - `writeComments` shows at once what the user writes, likes and deletes.
 * - `unsentComments` keeps new comments until the server has them, and recognises those whose response was lost.
 * - `commentChanges` does the same for likes and deletions.
 */

/** The comments of the posts that the user has looked at. */
export const useCommentsStore = threadsStore
useCommentsStore.setState(Object.assign(useCommentsStore.getInitialState(), readActions, writeActions))

/** A blocked person isn't told of a comment that still waits for the network or is being written, even if another phone has blocked them. */
function withdrawFromBlocked(): void {
  for (const { post, line, told: notified } of unsentComments())
    if (notified.some(isBlocked)) useCommentsStore.getState().drop(post, line.id)
  for (const { post, answered } of useCommentDrafts.getState().drafts)
    if (answered && isBlocked(cachedComment(post, answered.id)?.author.id)) cancelAnswer(post)
}
withdrawFromBlocked()
onBlocked(withdrawFromBlocked)

export const unsentCommentData: UnsentData = {
  called: 'leave.comments',
  count: () => unsentComments().length + writtenCommentDrafts(),
  send: async () => {
    await unsent.send()
    // If a post is gone, the user can no longer find what they have written there, so it is forgotten.
    const posts = [...unsentComments(), ...useCommentDrafts.getState().drafts].map(({ post }) => post)
    await Promise.all([...new Set(posts)].map((post) => renewPost(post).catch(() => {})))
  },
}

export const useCommentThread = (post: number | null | undefined): CommentThread =>
  useCommentsStore(({ threads }) => (post && threads[post]) || EMPTY_THREAD)

/** The current number of comments on a post, without unwanted ones. `recordCount`: the number in the post's record. */
export function shownCommentCount(
  { status, ids, by, total }: CommentThread,
  recordCount: number,
  isUnwanted: (line: CommentLine) => boolean = () => false,
): number {
  if (status === 'idle') return recordCount
  const hidden = Object.values(by).filter((line) => !line.removed && isUnwanted(line)).length
  // If the server leaves out unwanted comments itself, they aren't in its total.
  return Math.max(total - hidden, ids.filter((id) => by[id] && !by[id].removed && !isUnwanted(by[id])).length)
}
