import { useEffect, useState } from 'react'
import { type CommentThread, useCommentsStore } from './commentsStore'
import { unfold } from './unfolded'

/** What a notice is about: a comment, or what somebody has last answered to it. */
export interface MeantComment {
  comment: number
  by?: number
}

/** Which line it is: the one that stands in the list for it, or one of that one's answers. */
function lineMeant({ by, kids }: CommentThread, root: number, meant: MeantComment): number {
  const answer = meant.by ? kids[root]?.findLast((id) => by[id]?.author.id === meant.by) : undefined
  return answer ?? meant.comment
}

/**
 * Brings the comment that a notice is about in sight, however far down it lies, with its answers open. Gives the one that is to stand first
 * in the list.
 */
export function useMeantComment(post: number | null, meant: MeantComment | undefined, thread: CommentThread): number | null {
  const [found, setFound] = useState<{ meant: MeantComment; root: number } | null>(null)
  const root = meant && found?.meant === meant ? found.root : null
  // Once: whoever folds the answers afterwards wants them folded.
  const isDue = thread.status === 'ready' && root === null
  useEffect(() => {
    if (!post || !meant || !isDue) return
    let left = false
    const { find, expand } = useCommentsStore.getState()
    void find(post, meant.comment).then((root) => {
      if (left || root === null) return
      setFound({ meant, root })
      unfold(root)
      void expand(post, root)
    })
    return () => {
      left = true
    }
  }, [post, meant, isDue])

  const line = meant && root !== null ? lineMeant(thread, root, meant) : null
  useEffect(() => {
    // The first of the list is in sight as it is.
    if (line !== null && line !== root) document.querySelector(`[data-comment="${line}"]`)?.scrollIntoView({ block: 'center' })
  }, [line, root])
  return root
}
