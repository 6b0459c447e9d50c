import { type RefObject, useLayoutEffect, useState } from 'react'
import { CommentComposer } from './CommentComposer'
import type { CommentLine } from './commentLine'
import { useCommentThread } from './commentsStore'
import { cutText } from './cutText'
import type { Gif } from './gifs'
import { COMMENT_MAX_CHARS } from './mentions'

interface WriteCommentProps {
  post: number
  /** The comment that it answers. */
  answered: CommentLine | null
  onCancelReply: () => void
  gif: Gif | null
  onGif: (gif: Gif | null) => void
  /** False: it isn't to go out, and stays. */
  onSend: (body: string) => boolean
  field: RefObject<HTMLTextAreaElement | null>
  /** The cursor is in it from the beginning. */
  begins: boolean
}

/** What is being written. Only this is drawn anew with every key. */
export function WriteComment({ post, answered, onCancelReply, gif, onGif, onSend, field, begins }: WriteCommentProps) {
  const thread = useCommentThread(post)
  const [text, setText] = useState('')
  const [named, setNamed] = useState(answered)
  if (named !== answered) {
    setNamed(answered)
    const mention = answered?.author.username ? `@${answered.author.username} ` : ''
    if (!text.startsWith(mention)) setText(cutText(mention + text, COMMENT_MAX_CHARS))
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: it begins once
  useLayoutEffect(() => {
    if (begins) field.current?.focus({ preventScroll: true })
  }, [])
  return (
    <CommentComposer
      draft={{ text, gif }}
      onChange={(draft) => {
        setText(draft.text)
        if (draft.gif !== gif) onGif(draft.gif)
      }}
      replyingTo={answered && (answered.author.username || answered.author.name)}
      onCancelReply={onCancelReply}
      onSend={() => {
        if (!onSend(text.trim())) return
        setText('')
        // Without words to send, the button can't keep the focus.
        if (document.activeElement instanceof HTMLButtonElement) field.current?.focus({ preventScroll: true })
      }}
      thread={thread}
      field={field}
    />
  )
}
