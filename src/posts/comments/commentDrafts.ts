import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { cutText } from '#/core/text/cutText'
import { array, fields, nullable, number, object, string } from '#/lib/schema'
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
const MAX_DRAFTS = 20

const draft = object({
  post: number,
  text: string,
  gif: nullable(object({ id: number, url: string, preview: nullable(string), still: nullable(string), w: number, h: number })),
  answered: nullable(object({ id: number, username: string, name: string })),
})

/** One per post, newest first. */
export const useCommentDrafts = create<{ drafts: readonly (CommentDraft & { post: number })[] }>()(
  persisted((): { drafts: readonly (CommentDraft & { post: number })[] } => ({ drafts: [] }), {
    name: 'kv.comments.drafts',
    scope: 'account',
    read: fields({ drafts: array(draft) }),
  }),
)

const draftIn = ({ drafts }: ReturnType<typeof useCommentDrafts.getState>, post: number): CommentDraft =>
  drafts.find((draft) => draft.post === post) ?? EMPTY
export const commentDraft = (post: number): CommentDraft => draftIn(useCommentDrafts.getState(), post)
export const useCommentDraft = (post: number): CommentDraft => useCommentDrafts((state) => draftIn(state, post))

export function changeCommentDraft(post: number, changes: Partial<CommentDraft>): void {
  const next = { ...commentDraft(post), ...changes, post }
  const others = useCommentDrafts.getState().drafts.filter((draft) => draft.post !== post)
  const isEmpty = !next.text && !next.gif && !next.answered
  useCommentDrafts.setState({ drafts: isEmpty ? others : [next, ...others].slice(0, MAX_DRAFTS) })
}
export const dropCommentDraft = (post: number): void => changeCommentDraft(post, EMPTY)

const mentionOf = (username: string) => (username ? `@${username} ` : '')

/** The text without the mention with which a reply begins. */
const textWithoutMention = ({ text, answered }: CommentDraft) => {
  const mention = mentionOf(answered?.username ?? '')
  return text.startsWith(mention) ? text.slice(mention.length) : text
}

/** Nobody mentions themselves, when they answer below their own comment. */
const toReplyTarget = ({ id, mine, author: { username, name } }: CommentLine) => ({ id, username: mine ? '' : username, name })

/** Turns the draft into a reply to a comment, which begins by mentioning the comment's author. */
export function answerComment(post: number, line: CommentLine): void {
  const text = textWithoutMention(commentDraft(post))
  const answered = toReplyTarget(line)
  const mention = mentionOf(answered.username)
  changeCommentDraft(post, {
    answered,
    text: text.startsWith(mention) ? text : cutText(mention + text, COMMENT_MAX_CHARS),
  })
}

export const cancelAnswer = (post: number): void =>
  changeCommentDraft(post, { answered: null, text: textWithoutMention(commentDraft(post)) })

/**
 * Puts an unsent comment back into the field, before what is written there. Returns false if they don't fit into one comment: the text is
 * too long, both have a GIF, or the draft answers another comment.
 */
export function editComment(post: number, { body, gif }: CommentLine, gifId?: number, answered?: CommentLine): boolean {
  const draft = isWritten(commentDraft(post)) ? commentDraft(post) : EMPTY
  const text = [body, draft.text].filter(Boolean).join(' ')
  if (text.length > COMMENT_MAX_CHARS || (draft.gif && gif) || (draft.answered && draft.answered.id !== answered?.id)) return false
  changeCommentDraft(post, {
    text,
    gif: gif && gifId ? { ...gif, id: gifId, preview: null, still: null } : draft.gif,
    answered: answered ? toReplyTarget(answered) : draft.answered,
  })
  return true
}

const isWritten = ({ text, gif, answered }: CommentDraft) =>
  gif !== null || ![mentionOf(answered?.username ?? '').trim(), ''].includes(text.trim())

export const writtenCommentDrafts = (): number => useCommentDrafts.getState().drafts.filter(isWritten).length

/** Drops a draft in which the user has written nothing, such as a reply that only contains the mention. */
export function tidyCommentDraft(post: number): void {
  if (!isWritten(commentDraft(post))) dropCommentDraft(post)
}
