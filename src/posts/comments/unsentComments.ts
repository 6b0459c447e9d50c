import { create } from 'zustand'
import { untilStore } from '#/core/net/leaving'
import { newId } from '#/lib/newId'
import { persisted } from '#/lib/persistedStore'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import type { CommentLine } from './commentLine'

/** A comment that the server hasn't stored yet. */
export interface UnsentComment {
  post: number
  line: CommentLine
  gif?: number
  /** The idempotency key, by which the server recognizes a repeated request. */
  key: string
  /** The authors of the post and of the answered comment, whom it notifies. */
  told?: readonly (number | undefined)[]
  /** Comments with the same text that this phone had already sent. So none of them is this one. */
  others?: readonly number[]
  /** It was sent, but without a response it is unknown whether it arrived. */
  unsure?: boolean
  /** When the last attempt to send it ended. It can't have arrived later. */
  triedAt?: number
  /** When it was deleted here, although it may have arrived. */
  unwanted?: number
}

const read = (value: Record<string, unknown>): UnsentComment | null => {
  const { post, line, key } = value
  const isSound = numberOf(post) && textOf(key) && numberOf(fieldsOf(line).id) && fieldsOf(line).author
  return isSound ? (value as unknown as UnsentComment) : null
}

const useUnsent = create<{ comments: readonly UnsentComment[] }>()(
  persisted((): { comments: readonly UnsentComment[] } => ({ comments: [] }), {
    name: 'kv.comments.unsent',
    whose: 'account',
    read: ({ comments }) => ({ comments: optionalList(comments, read) }),
  }),
)

export const unsentComments = (): readonly UnsentComment[] => useUnsent.getState().comments
export const unsentComment = (id: number): UnsentComment | undefined => unsentComments().find(({ line }) => line.id === id)

/** Resolves when no comment is being sent any more. */
export const commentsCameToRest = (): Promise<void> =>
  untilStore(useUnsent, ({ comments }) => comments.every(({ line }) => line.send !== 'sending'))

export const keepUnsent = (comment: Omit<UnsentComment, 'key'>): void =>
  void useUnsent.setState(({ comments }) => ({ comments: [...comments, { ...comment, key: newId() }] }))
export const dropUnsent = (id: number): void =>
  void useUnsent.setState(({ comments }) => ({ comments: comments.filter(({ line }) => line.id !== id) }))
export const changeUnsent = (id: number, changes: Partial<UnsentComment>): void =>
  void useUnsent.setState(({ comments }) => ({ comments: comments.map((one) => (one.line.id === id ? { ...one, ...changes } : one)) }))

let last = Math.min(-1_000_000, ...unsentComments().map(({ line }) => line.id))
/** An id until the server assigns one. It is below those of the last run. */
export const ownCommentId = (): number => --last
