import { useIsBlocked } from '#/people/blocked'
import { useReportQueue } from '#/safety/reports/reportQueue'
import type { Post } from '../post'
import type { CommentLine } from './commentLine'
import { shownCommentCount, useCommentsStore, useCommentThread } from './commentsStore'
import { cachedComment } from './commentThreads'

const keyOf = (id: number) => `comment:${id}`

/** A comment of a sample post only disappears. */
export function reportComment(post: number, known: number, reasons: readonly string[], note: string): void {
  const id = cachedComment(post, known)?.id ?? known
  if (id <= 0) useCommentsStore.getState().drop(post, id)
  else useReportQueue.getState().add({ key: keyOf(id), reasons: reasons.length ? [...new Set(reasons)] : ['other'], note: note.trim() })
}

/** Whether the user doesn't want to see a comment, because they have reported it or blocked its author. */
export function useUnwantedComments(): (line: Pick<CommentLine, 'id' | 'author'>) => boolean {
  const queue = useReportQueue((reports) => reports.queue)
  const isBlocked = useIsBlocked()
  const reported = new Set(queue.map(({ key }) => key))
  return ({ id, author }) => reported.has(keyOf(id)) || isBlocked(author.id)
}

/**
 * The number of comments shown below a post. It includes what the user has written and deleted since, but not what they don't want to see.
 */
export function useCommentCount({ id, comments }: Pick<Post, 'id' | 'comments'>): number {
  const thread = useCommentThread(id)
  return shownCommentCount(thread, comments, useUnwantedComments())
}
