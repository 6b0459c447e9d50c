import { create } from 'zustand'
import { resetPerUser } from '#/core/storage/persistedStore'
import type { Post } from '../post'
import type { CommentAuthor, CommentGif, CommentLine } from './commentLine'

export const COMMENT_PAGE = 24
export const COMMENT_SORTS = ['top', 'new', 'old'] as const
export type CommentSort = (typeof COMMENT_SORTS)[number]

/** The comments of one post. */
export interface CommentThread {
  /** `gone`: the post doesn't exist, or not for this user. */
  status: 'idle' | 'loading' | 'ready' | 'error' | 'gone'
  /** Ids of the comments that aren't replies, in order. */
  ids: readonly number[]
  by: Readonly<Record<number, CommentLine>>
  /** By comment: the ids of its replies, in order. */
  kids: Readonly<Record<number, readonly number[]>>
  kidStatus: Readonly<Record<number, 'loading' | 'ready' | 'error'>>
  /** Cursor of the next page; null at the end. */
  cursor: string | null
  paging: boolean
  /** Includes replies and unsent comments. Until the first page has loaded, it is based on the post's record. */
  total: number
  sort: CommentSort
  /** Number of requests for the first page. Responses to earlier ones are ignored. */
  requests: number
  /** There is a comment that the response to the pending request may lack. */
  isStale: boolean
}

export const EMPTY_THREAD: CommentThread = {
  status: 'idle',
  ids: [],
  by: {},
  kids: {},
  kidStatus: {},
  cursor: null,
  paging: false,
  total: 0,
  sort: 'top',
  requests: 0,
  isStale: false,
}

interface NewComment {
  body: string
  parent: number | null
  author: CommentAuthor
  gif?: (CommentGif & { id: number }) | null
}

export interface CommentsState {
  /** By post. */
  threads: Readonly<Record<number, CommentThread>>
  /** Loads the first page, again each time the comments are opened. Known comments stay until there is a response. */
  open: (post: Pick<Post, 'id' | 'top' | 'comments'>) => Promise<void>
  /**
   * Called when the user learns of a new comment. Loads again what has already been loaded. The known comments keep their order, because the
   * user may be reading them.
   */
  refreshLoaded: (post: number) => Promise<void>
  /** Returns false if the next page couldn't be loaded. */
  more: (post: number) => Promise<boolean>
  order: (post: number, sort: CommentSort) => Promise<void>
  /** Loads the replies to a comment. */
  expand: (post: number, comment: number) => Promise<void>
  /**
   * Finds a comment that may be far down the list. Returns its own id, or for a reply that of its parent, which is in the list. Null: it isn't
   * there. Undefined: a part of the list couldn't be loaded.
   */
  findInList: (post: number, comment: number) => Promise<number | null | undefined>
  /** Returns the id that the comment has until the server responds. */
  write: (post: number, comment: NewComment) => number
  retry: (post: number, line: number) => void
  like: (post: number, line: number) => void
  remove: (post: number, line: number) => Promise<void>
  /** Removes a comment that couldn't be sent. */
  drop: (post: number, line: number) => void
  /** Puts the text of such a comment back into the field. */
  editUnsent: (post: number, line: number) => void
}

/**
 * The comments of the posts that the user has looked at. Screens use `useCommentsStore`, which is this store with its actions. The actions
 * are in other files, which import this one.
 */
export const threadsStore = create<CommentsState>()(() => ({ threads: {} }) as unknown as CommentsState)
resetPerUser(threadsStore, 'account')

export type Change = Partial<CommentThread> | null

export type Lines = CommentThread['by']
export const byId = (lines: readonly CommentLine[]): Lines => Object.fromEntries(lines.map((line) => [line.id, line]))
/** Keeps the `clientId` of known comments, which the server doesn't send. */
export const withLines = (by: Lines, lines: readonly CommentLine[]): Lines => ({
  ...by,
  ...byId(lines.map((line) => ({ ...line, clientId: by[line.id]?.clientId }))),
})
export const isUnsent = (line: CommentLine | undefined): boolean => line !== undefined && line.send !== 'ok'
export const omitId = (ids: readonly number[] = [], id: number) => ids.filter((other) => other !== id)
export const replaceId = (ids: readonly number[] = [], old: number, id: number) => [
  ...new Set(ids.map((other) => (other === old ? id : other))),
]

/** Adds a comment before the others, or a reply behind them. */
export function withLine({ by, ids, kids, total, ...thread }: CommentThread, line: CommentLine): CommentThread {
  const { id, parent } = line
  return {
    ...thread,
    by: { ...by, [id]: line },
    ids: parent === null ? [id, ...ids] : ids,
    kids: parent === null ? kids : { ...kids, [parent]: [...(kids[parent] ?? []), id] },
    total: total + 1,
  }
}

/** Does nothing if the thread isn't loaded, because the user has left. */
export const changeThread = (post: number, next: (thread: CommentThread) => Change): void =>
  threadsStore.setState(({ threads }) => {
    const thread = threads[post]
    const changes = thread && next(thread)
    return changes ? { threads: { ...threads, [post]: { ...thread, ...changes } } } : {}
  })
export const patchLine = (post: number, id: number, next: (line: CommentLine) => Partial<CommentLine>) =>
  changeThread(post, ({ by }) => (by[id] ? { by: { ...by, [id]: { ...by[id], ...next(by[id]) } } } : null))

/** The current state of a comment. `id` may be the one from before it arrived, for example in an open menu. */
export function cachedComment(post: number, id: number): CommentLine | undefined {
  const { by } = threadsStore.getState().threads[post] ?? EMPTY_THREAD
  return by[id] ?? Object.values(by).find(({ clientId }) => clientId === id)
}
