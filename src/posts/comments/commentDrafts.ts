import { create } from 'zustand'
import { persisted } from '#/lib/persistedStore'
import { listed, number, orNull, record, shaped, text } from '#/lib/shapes'
import { cutText } from '#/ui/text/cutText'
import type { CommentLine } from './commentLine'
import type { Gif } from './gifs'
import { COMMENT_MAX_CHARS } from './mentions'

/** A comment that is being written. */
interface CommentDraft {
  text: string
  gif: Gif | null
  /** The comment that it answers. */
  answered: { id: number; username: string; name: string } | null
}
const EMPTY: CommentDraft = { text: '', gif: null, answered: null }
const MOST = 20

const draft = record({
  post: number,
  text,
  gif: orNull(record({ id: number, url: text, preview: orNull(text), still: orNull(text), w: number, h: number })),
  answered: orNull(record({ id: number, username: text, name: text })),
})

/** One per post, newest first. */
export const useCommentDrafts = create<{ drafts: readonly (CommentDraft & { post: number })[] }>()(
  persisted((): { drafts: readonly (CommentDraft & { post: number })[] } => ({ drafts: [] }), {
    name: 'kv.comments.drafts',
    whose: 'account',
    read: shaped({ drafts: listed(draft) }),
  }),
)

const draftIn = ({ drafts }: ReturnType<typeof useCommentDrafts.getState>, post: number): CommentDraft =>
  drafts.find((one) => one.post === post) ?? EMPTY
export const commentDraft = (post: number): CommentDraft => draftIn(useCommentDrafts.getState(), post)
export const useCommentDraft = (post: number): CommentDraft => useCommentDrafts((state) => draftIn(state, post))

export function changeCommentDraft(post: number, changes: Partial<CommentDraft>): void {
  const next = { ...commentDraft(post), ...changes, post }
  const others = useCommentDrafts.getState().drafts.filter((one) => one.post !== post)
  const isEmpty = !next.text && !next.gif && !next.answered
  useCommentDrafts.setState({ drafts: isEmpty ? others : [next, ...others].slice(0, MOST) })
}
export const dropCommentDraft = (post: number): void => changeCommentDraft(post, EMPTY)

const mentionOf = (username: string) => (username ? `@${username} ` : '')

/** Turns the draft into a reply to a comment, which begins by mentioning the comment's author. */
export function answerComment(post: number, { id, author: { username, name } }: CommentLine): void {
  const { text } = commentDraft(post)
  const mention = mentionOf(username)
  changeCommentDraft(post, {
    answered: { id, username, name },
    text: text.startsWith(mention) ? text : cutText(mention + text, COMMENT_MAX_CHARS),
  })
}

const isWritten = ({ text, gif, answered }: CommentDraft) =>
  gif !== null || ![mentionOf(answered?.username ?? '').trim(), ''].includes(text.trim())

export const writtenCommentDrafts = (): number => useCommentDrafts.getState().drafts.filter(isWritten).length

/** Drops a draft in which the user has written nothing, such as a reply that only contains the mention. */
export function tidyCommentDraft(post: number): void {
  if (!isWritten(commentDraft(post))) dropCommentDraft(post)
}
