import { type RefObject, useLayoutEffect } from 'react'
import { CommentComposer } from './CommentComposer'
import { changeCommentDraft, useCommentDraft } from './commentDrafts'
import { useCommentThread } from './commentsStore'

interface WriteCommentProps {
  post: number
  /** False: it isn't to go out, and stays. */
  onSend: () => boolean
  field: RefObject<HTMLTextAreaElement | null>
  /** The cursor is in it from the beginning. */
  begins: boolean
}

/** What is being written. Only this is drawn anew with every key. */
export function WriteComment({ post, onSend, field, begins }: WriteCommentProps) {
  const thread = useCommentThread(post)
  const { text, gif, answered } = useCommentDraft(post)
  // biome-ignore lint/correctness/useExhaustiveDependencies: it begins once
  useLayoutEffect(() => {
    if (begins) field.current?.focus({ preventScroll: true })
  }, [])
  return (
    <CommentComposer
      draft={{ text, gif }}
      onChange={(draft) => changeCommentDraft(post, draft)}
      replyingTo={answered && (answered.username || answered.name)}
      onCancelReply={() => changeCommentDraft(post, { answered: null })}
      onSend={() => {
        // Without words to send, the button can't keep the focus.
        if (onSend() && document.activeElement instanceof HTMLButtonElement) field.current?.focus({ preventScroll: true })
      }}
      thread={thread}
      field={field}
    />
  )
}
