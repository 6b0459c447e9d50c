import { type RefObject, useLayoutEffect } from 'react'
import { useActiveSanction } from '#/core/access/accountStore'
import { useSanctionText } from '#/safety/standing/useSanctionText'
import { CommentComposer } from './CommentComposer'
import { cancelAnswer, changeCommentDraft, useCommentDraft } from './commentDrafts'
import { useCommentThread } from './commentsStore'

interface WriteCommentProps {
  post: number
  /** Returns false if the text can't be sent. It then stays in the field. */
  onSend: () => boolean
  field: RefObject<HTMLTextAreaElement | null>
  /** The field has the focus from the start. */
  begins: boolean
}

/** The comment that the user is writing. Only this component renders with every key. */
export function WriteComment({ post, onSend, field, begins }: WriteCommentProps) {
  const thread = useCommentThread(post)
  const { text, gif, answered } = useCommentDraft(post)
  const sanction = useActiveSanction('comment')
  const describe = useSanctionText()
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when it mounts
  useLayoutEffect(() => {
    if (begins) field.current?.focus({ preventScroll: true })
  }, [])
  return (
    <>
      {sanction && (
        <p role="status" className="small pb-2 text-center text-danger">
          {describe('comment', sanction).title}
        </p>
      )}
      <CommentComposer
        draft={{ text, gif }}
        onChange={(draft) => changeCommentDraft(post, draft)}
        replyingTo={answered && (answered.username || answered.name)}
        onCancelReply={() => cancelAnswer(post)}
        onSend={() => {
          // Without text the send button is disabled and loses the focus.
          if (onSend() && document.activeElement instanceof HTMLButtonElement) field.current?.focus({ preventScroll: true })
        }}
        thread={thread}
        field={field}
      />
    </>
  )
}
