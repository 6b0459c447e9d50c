import { useEffect, useState } from 'react'
import { answerComment, commentDraft } from './commentDrafts'
import { useCommentsStore } from './commentsStore'
import { type CommentThread, cachedComment } from './commentThreads'
import { expandReplies } from './expandedReplies'

/** A comment to show or, with `replier`, that person's latest reply to it. */
export interface LinkedComment {
  comment: number
  replier?: number
}

/** Id of the comment to show: the one in the list, or one of its replies. */
function findLinkedLine({ by, kids }: CommentThread, root: number, meant: LinkedComment): number {
  const answer = meant.replier ? kids[root]?.findLast((id) => by[id]?.author.id === meant.replier) : undefined
  return answer ?? meant.comment
}

/**
 * Turns the empty field into a reply to the person whose notification the user has opened. Otherwise, that person wouldn't hear of the answer.
 * All replies go below the first comment, `root`.
 */
function startReplyTo(replier: number, post: number, root: number, id: number): void {
  const line = cachedComment(post, id)
  const { text, gif } = commentDraft(post)
  if (line?.author.id === replier && !line.removed && !text && !gif) answerComment(post, { ...line, id: root })
}

/**
 * Brings a comment into view, such as that of a notification, however far down it is, and opens its replies. Returns the id of the comment
 * that has to be first in the list.
 */
export function useLinkedComment(post: number | null, meant: LinkedComment | undefined, thread: CommentThread): number | null {
  const [found, setFound] = useState<{ meant: LinkedComment; root: number | null }>()
  const isSearched = found?.meant === meant
  const root = (isSearched && found?.root) || null
  // Only once, because the user may close the replies afterwards, and looking for a deleted comment takes many requests.
  const isDue = thread.status === 'ready' && !isSearched
  useEffect(() => {
    if (!post || !meant || !isDue) return
    let isCancelled = false
    const { findInList, expand } = useCommentsStore.getState()
    void findInList(post, meant.comment).then((root) => {
      if (isCancelled || root === undefined) return
      setFound({ meant, root })
      if (root === null) return
      expandReplies(root)
      void expand(post, root)
    })
    return () => {
      isCancelled = true
    }
  }, [post, meant, isDue])

  const replier = meant?.replier
  const line = meant && root !== null ? findLinkedLine(thread, root, meant) : null
  useEffect(() => {
    // The first comment of the list is already in view.
    if (line !== null && line !== root) document.querySelector(`[data-comment="${line}"]`)?.scrollIntoView({ block: 'center' })
  }, [line, root])
  useEffect(() => {
    if (post && replier && root !== null && line !== null) startReplyTo(replier, post, root, line)
  }, [post, replier, root, line])
  return root
}
