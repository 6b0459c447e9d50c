import { create } from 'zustand'
import { isMe } from '#/account/ownIdentity'
import { serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { apiRequest } from '#/core/net/apiClient'
import { isRefusal } from '#/core/net/apiErrors'
import { failureOf } from '#/core/net/failure'
import { queuedWrite } from '#/core/net/writeQueue'
import type { UnsentData } from '#/core/session/leaving'
import { perUserMemory, resetPerUser } from '#/core/storage/persistedStore'
import { fieldsOf, idOf, numberOf } from '#/lib/readFields'
import { MINUTE, SECOND } from '#/lib/time'
import { isBlocked, onBlocked } from '#/people/blocked'
import { showAlertText } from '#/ui/kit/showAlertText'
import { isOnServer } from '../isOnServer'
import { reloadPost, renewPost } from '../loadPost'
import type { Post } from '../post'
import { cachedPost, usePostRecords } from '../postRecords'
import { dropCommentDraft, editComment, useCommentDrafts, writtenCommentDrafts } from './commentDrafts'
import { type CommentAuthor, type CommentGif, type CommentLine, commentFromWire, commentsFromWire, sampleLines } from './commentLine'
import { useExpandedReplies } from './expandedReplies'

const COMMENT_PAGE = 24
const REPLY_PAGE = 20
/** To find the comment of a notification, this many pages are searched, and then the replies to this many comments. */
const FAR = 8
/** How long a comment may still arrive after an attempt to send it has begun. */
const LATEST_MS = 30 * SECOND

export const COMMENT_SORTS = ['top', 'new', 'old'] as const
type CommentSort = (typeof COMMENT_SORTS)[number]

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
  asked: number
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
  asked: 0,
  isStale: false,
}

interface NewComment {
  body: string
  parent: number | null
  author: CommentAuthor
  gif?: (CommentGif & { id: number }) | null
}

interface CommentsState {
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
  /** Finds a comment that may be far down the list. Returns its own id, or for a reply that of its parent, which is in the list. */
  findInList: (post: number, comment: number) => Promise<number | null>
  write: (post: number, comment: NewComment) => void
  retry: (post: number, line: number) => void
  like: (post: number, line: number) => void
  remove: (post: number, line: number) => Promise<void>
  /** Removes a comment that couldn't be sent. */
  drop: (post: number, line: number) => void
  /** Puts the text of such a comment back into the field. */
  editUnsent: (post: number, line: number) => void
}

type Change = Partial<CommentThread> | null

type Lines = CommentThread['by']
const byId = (lines: readonly CommentLine[]): Lines => Object.fromEntries(lines.map((line) => [line.id, line]))
/** Keeps the `clientId` of known comments, which the server doesn't send. */
const withLines = (by: Lines, lines: readonly CommentLine[]): Lines => ({
  ...by,
  ...byId(lines.map((line) => ({ ...line, clientId: by[line.id]?.clientId }))),
})
const isUnsent = (line: CommentLine | undefined) => line !== undefined && line.send !== 'ok'
const omitId = (ids: readonly number[] = [], id: number) => ids.filter((other) => other !== id)
const replaceId = (ids: readonly number[] = [], old: number, id: number) => [...new Set(ids.map((other) => (other === old ? id : other)))]

interface Page {
  lines: CommentLine[]
  cursor: string | null
  total: number
}

async function fetchPage(post: number, sort: CommentSort, cursor: string | null): Promise<Page> {
  const query = new URLSearchParams({ limit: String(COMMENT_PAGE), sort })
  if (cursor) query.set('cursor', cursor)
  const { data, meta } = fieldsOf(await apiRequest(`/posts/${post}/comments?${query}`))
  const lines = readLines(post, data)
  return { lines, cursor: idOf(fieldsOf(meta).cursor), total: numberOf(fieldsOf(meta).total) ?? lines.length }
}

/** Applies the user's like or deletion, which the response may lack. */
function applyPendingChanges(post: number, line: CommentLine): CommentLine {
  if (deletions.recent().some(({ data }) => data.id === line.id)) return { ...line, ...GONE }
  const wish = commentLikes.recent().find(({ data }) => data.id === line.id)?.data
  return wish && wish.liked !== line.liked ? applyLike(post, line, wish.liked) : line
}

/** A comment that the server hasn't stored yet. */
interface UnsentComment {
  post: number
  line: CommentLine
  gif?: number
  /** The authors of the post and of the answered comment, whom the server notifies. */
  told: readonly (number | undefined)[]
  /** Comments with the same text that were already there. So none of them is this one. */
  others: readonly number[]
  /** When it was last sent, if it may have arrived. */
  sentAt?: number
}

const showFailed = ({ post, line }: UnsentComment, error?: unknown) =>
  patchLine(post, line.id, () => ({ send: 'failed', why: error ? failureOf(error) : undefined }))

const unsent = queuedWrite<UnsentComment>('comment', {
  dedupeKey: ({ line }) => line.id,
  call: ({ post, line: { body, parent }, gif }) => ({
    path: '/comments',
    json: { post_id: post, body, parent_id: parent !== null && parent > 0 ? parent : undefined, gif_id: gif },
  }),
  isStillValid: async ({ post, line }) => {
    patchLine(post, line.id, () => ({ send: 'sending', why: undefined }))
    return true
  },
  isValidResponse: (reply) => commentFromWire(fieldsOf(reply).data) !== null,
  onSuccess: ({ post, line: { id, body, gif, parent } }, reply, isRepeated) => {
    const arrived = commentFromWire(fieldsOf(reply).data)!
    arrivedNow().add(arrived.id)
    const sent = { ...arrived, clientId: id, body: arrived.body || body, gif: arrived.gif ?? gif, mine: true }
    changeThread(post, ({ by: { [id]: _, ...by }, ids, kids }) => ({
      by: { ...by, [sent.id]: sent },
      ids: replaceId(ids, id, sent.id),
      kids: parent === null ? kids : { ...kids, [parent]: replaceId(kids[parent], id, sent.id) },
    }))
    // The server's count may have included it already when this phone added it.
    if (isRepeated) reloadPost(post).catch(() => {})
  },
  onSettled: () => {
    for (const { data } of unsent.pending()) showFailed(data)
  },
  onRefused: (comment, error) => {
    showFailed(comment, error)
    // The answered comment may be gone. The post's record shows whether the post is, or whether its comments are closed.
    if (error.status === 404) void useCommentsStore.getState().refreshLoaded(comment.post)
    renewPost(comment.post).catch(() => {})
    return 'stays'
  },
  // An old comment may no longer fit, so only the user sends it.
  onExpired: (comment) => {
    showFailed(comment)
    return 'stays'
  },
})

/** The ids of comments that were sent in this run. */
const arrivedNow = perUserMemory(() => new Set<number>())

/** All unsent comments, as they are shown. */
const unsentComments = (): UnsentComment[] => [
  ...unsent.pending().map(({ data, sentAt }) => ({ ...data, sentAt })),
  ...unsent.refused().map(({ data, sentAt, error }) => ({
    ...data,
    line: { ...data.line, send: 'failed' as const, why: failureOf(error) },
    sentAt: isRefusal(error) ? undefined : sentAt,
  })),
]
const unsentComment = (id: number) => unsentComments().find(({ line }) => line.id === id)

/** Whether a comment on the server was written here, and its response is late or was lost. */
const hasArrived = ({ line, others, sentAt = 0 }: UnsentComment, { id, mine: isMine, parent, removed, body, at }: CommentLine): boolean =>
  isMine &&
  !removed &&
  body === line.body &&
  parent === line.parent &&
  !others.includes(id) &&
  !arrivedNow().has(id) &&
  at > line.at - MINUTE &&
  at <= sentAt + LATEST_MS
/** Leaves out comments that are already here as unsent ones, and applies the user's own changes. */
const readLines = (post: number, list: unknown) => {
  const sent = [...unsentComments(), ...withdrawals.pending().map(({ data }) => data)]
  return commentsFromWire(list)
    .filter((line) => !sent.some((one) => one.post === post && hasArrived(one, line)))
    .map((line) => applyPendingChanges(post, line))
}

const GONE = { removed: true, body: '', gif: null } as const
const applyLike = (post: number, line: CommentLine, on: boolean): CommentLine => ({
  ...line,
  liked: on,
  likes: Math.max(0, line.likes + (on ? 1 : -1)),
  authorLiked: isMe(cachedPost(post)?.author.id) ? on : line.authorLiked,
})

/**
 * Adds a complete list: all comments on the post, or all replies to one. Known comments that it lacks are gone, for example because their
 * author's account was deleted.
 */
function replaceAnswers(by: Lines, parent: number | null, lines: readonly CommentLine[], since: number): Lines {
  const isKept = (line: CommentLine) => line.parent !== parent || line.mine || line.at >= since
  return withLines(byId(Object.values(by).filter(isKept)), lines)
}

/** Adds a comment before the others, or a reply behind them. */
function withLine({ by, ids, kids, total, ...thread }: CommentThread, line: CommentLine): CommentThread {
  const { id, parent } = line
  return {
    ...thread,
    by: { ...by, [id]: line },
    ids: parent === null ? [id, ...ids] : ids,
    kids: parent === null ? kids : { ...kids, [parent]: [...(kids[parent] ?? []), id] },
    total: total + 1,
  }
}

/** Adds the unsent comments on the post, which may be from the last run. */
const withUnsent = (post: number, thread: CommentThread): CommentThread =>
  unsentComments().reduce((now, one) => (one.post === post ? withLine(now, one.line) : now), thread)

/**
 * The number of comments: the server's count, corrected by what it doesn't know yet. If it may or may not include a change that was just
 * answered, the number stays as it is.
 */
function countOf(post: number, serverCount: number, shown: number): number {
  const countWrites = (writes: { data: { post: number } }[]) => writes.filter(({ data }) => data.post === post).length
  const [added, deleted] = [countWrites(unsent.pending()) + countWrites(unsent.refused()), countWrites(deletions.pending())]
  const isUncertain = countWrites(unsent.recent()) > countWrites(unsent.pending()) || countWrites(deletions.recent()) > deleted
  return isUncertain ? shown : Math.max(0, serverCount + added - deleted)
}

/**
 * Adds a page to the list. Above a new first page, the comments that the user has written since stay in place; other known comments move
 * below it.
 */
function withPage(post: number, thread: CommentThread, { lines, cursor, total }: Page, since: number | null): Change {
  const fresh = lines.map(({ id }) => id)
  const others = thread.ids.findIndex((id) => !thread.by[id]?.mine)
  const ownIds = others < 0 ? thread.ids : thread.ids.slice(0, others)
  const latest = ownIds.filter((id) => !fresh.includes(id) || thread.by[id]!.at >= since!)
  const ids = [...new Set(since === null ? [...thread.ids, ...fresh] : [...latest, ...fresh, ...thread.ids])]
  const by = since === null || cursor ? withLines(thread.by, lines) : replaceAnswers(thread.by, null, lines, since)
  return { ids, by, cursor, total: countOf(post, total, thread.total), status: 'ready', paging: false }
}

/** Adds new comments behind those that the server lists before them. The others keep their order. */
function insertNewIds(known: readonly number[], lines: readonly CommentLine[]): number[] {
  const ids = [...known]
  let at = 0
  for (const { id } of lines) {
    if (!ids.includes(id)) ids.splice(at, 0, id)
    at = ids.indexOf(id) + 1
  }
  return ids
}

const ORDERS: Record<CommentSort, (a: CommentLine, b: CommentLine) => number> = {
  top: (a, b) => b.likes - a.likes || b.at - a.at,
  new: (a, b) => b.at - a.at,
  old: (a, b) => a.at - b.at,
}

const commentLikes = queuedWrite<{ post: number; id: number; liked: boolean; author?: number }>('comment.like', {
  dedupeKey: ({ id }) => id,
  /** A blocked person isn't notified of a like that was waiting for the network. */
  isStillValid: async ({ liked, author }) => !liked || !isBlocked(author),
  call: ({ id, liked }) => ({ method: liked ? 'POST' : 'DELETE', path: `/comments/${id}/like` }),
  onSuccess: ({ post, id }, reply) => {
    const { likes, liked } = fieldsOf(reply)
    const count = numberOf(likes)
    if (count !== null) patchLine(post, id, () => ({ likes: count, liked: liked === true }))
  },
  onRefused: ({ post, id, liked: on }) => patchLine(post, id, (now) => (now.liked === on ? applyLike(post, now, !on) : {})),
})
const deletions = queuedWrite<{ post: number; id: number } & Pick<CommentLine, 'body' | 'gif'>>('comment.delete', {
  dedupeKey: ({ id }) => id,
  call: ({ id }) => ({ method: 'DELETE', path: `/comments/${id}` }),
  onRefused: ({ post, id, body, gif }, { status }) => {
    // It had already been deleted.
    if (status === 404) return
    patchLine(post, id, () => ({ removed: false, body, gif }))
    changeThread(post, ({ total }) => ({ total: total + 1 }))
  },
})

/** Does nothing if the thread isn't loaded, because the user has left. */
const changeThread = (post: number, next: (thread: CommentThread) => Change): void =>
  useCommentsStore.setState(({ threads }) => {
    const thread = threads[post]
    const changes = thread && next(thread)
    return changes ? { threads: { ...threads, [post]: { ...thread, ...changes } } } : {}
  })
const patchLine = (post: number, id: number, next: (line: CommentLine) => Partial<CommentLine>) =>
  changeThread(post, ({ by }) => (by[id] ? { by: { ...by, [id]: { ...by[id], ...next(by[id]) } } } : null))

/** Comments on a deleted post can't be sent any more, so nothing should wait for them. */
function closeDeletedPost(post: number): void {
  const lost = unsentComments().filter((one) => one.post === post)
  for (const comment of lost) void unsent.cancel(comment)
  if (lost.length) showAlertText({ id: 'comment.gone', title: 'post.gone', tone: 'warning' })
  dropCommentDraft(post)
  changeThread(post, () => ({ status: 'gone', ids: [], cursor: null, total: 0 }))
}

/** Comments that were deleted here, although they may have arrived. They are looked for on the server, and deleted there. */
const withdrawals = queuedWrite<UnsentComment>('comment.withdraw', {
  call: () => ({ path: '/comments' }),
  isStillValid: async (comment) => {
    const { post, line } = comment
    // It may still be on its way.
    await unsent.send()
    const query = new URLSearchParams({
      limit: String(COMMENT_PAGE),
      ...(line.parent === null ? { sort: 'new' } : { parent: String(line.parent) }),
    })
    const candidates = commentsFromWire(fieldsOf(await apiRequest(`/posts/${post}/comments?${query}`)).data)
      .map((one) => applyPendingChanges(post, one))
      .filter((one) => hasArrived(comment, one))
    // There may be several with the same text.
    const [found] = candidates.sort((a, b) => Math.abs(a.at - line.at) - Math.abs(b.at - line.at))
    if (found) void deletions.enqueue({ post, id: found.id, body: found.body, gif: found.gif })
    return false
  },
})

/** The current state of a comment. `id` may be the one from before it arrived, for example in an open menu. */
export function cachedComment(post: number, id: number): CommentLine | undefined {
  const { by } = useCommentsStore.getState().threads[post] ?? EMPTY_THREAD
  return by[id] ?? Object.values(by).find(({ clientId }) => clientId === id)
}

/** The latest id of a new comment, negative until the server assigns one. Unsent comments of the last run keep theirs. */
let lastId = Math.min(-1_000_000, ...unsentComments().map(({ line }) => line.id))

/** The comments of the posts that the user has looked at. Changes show at once, and are undone if the server refuses them. */
export const useCommentsStore = create<CommentsState>()((set, get) => {
  /** A list that was loaded before stays until there is a newer one. `steady`: its comments also keep their order. */
  async function fetchFirstPage(post: number, steady = false): Promise<void> {
    const isKnown = get().threads[post]?.status === 'ready'
    changeThread(post, ({ asked, cursor }) => ({
      status: 'loading',
      asked: asked + 1,
      isStale: false,
      cursor: isKnown ? cursor : null,
      paging: false,
    }))
    const { asked, sort } = get().threads[post]!
    const since = serverNow()
    const page = await fetchPage(post, sort, null).catch((error) => (isRefusal(error) ? 'gone' : 'error'))
    if (get().threads[post]?.asked !== asked) return
    if (page === 'gone') return closeDeletedPost(post)
    changeThread(post, (thread) => {
      if (page === 'error') return { status: isKnown ? 'ready' : page }
      const next = withPage(post, thread, page, since)
      return steady ? { ...next, ids: insertNewIds(thread.ids, page.lines) } : next
    })
    if (get().threads[post]?.isStale) await get().refreshLoaded(post)
  }

  /** Reloads comments that were already loaded. */
  async function reloadComments(post: number, steady: boolean): Promise<void> {
    if (!isOnServer(post)) return
    // The new comment may be a reply. Open replies are loaded again now, the others when the user next opens them.
    changeThread(post, () => ({ kidStatus: {} }))
    const { by } = get().threads[post]!
    const open = useExpandedReplies.getState().ids.filter((id) => by[id])
    await Promise.all([fetchFirstPage(post, steady), ...open.map((id) => get().expand(post, id))])
  }

  return {
    threads: {},
    open: async (post) => {
      const { threads } = get()
      const thread = threads[post.id] ?? withUnsent(post.id, { ...EMPTY_THREAD, total: post.comments })
      if (thread.status === 'loading') return
      if (thread.status === 'ready') return reloadComments(post.id, false)
      set({ threads: { ...threads, [post.id]: thread } })
      if (isOnServer(post.id)) return fetchFirstPage(post.id)
      const { by, ids, kids, total } = sampleLines(post).reduce(withLine, EMPTY_THREAD)
      changeThread(post.id, () => ({ status: 'ready', by, ids: [...ids].reverse(), kids, total }))
    },
    refreshLoaded: async (post) => {
      const status = get().threads[post]?.status
      if (status === 'loading') changeThread(post, () => ({ isStale: true }))
      else if (status === 'ready') await reloadComments(post, true)
    },
    more: async (post) => {
      const { cursor, paging, sort } = get().threads[post] ?? EMPTY_THREAD
      if (!cursor || paging) return true
      changeThread(post, () => ({ paging: true }))
      const page = await fetchPage(post, sort, cursor).catch(() => null)
      changeThread(post, (thread) =>
        thread.sort !== sort ? null : page ? { ...withPage(post, thread, page, null), status: thread.status } : { paging: false },
      )
      return !!page
    },
    order: async (post, sort) => {
      const thread = get().threads[post]
      if (!thread || thread.sort === sort) return
      if (isOnServer(post)) {
        changeThread(post, ({ ids, by }) => ({ sort, status: 'idle', ids: ids.filter((id) => isUnsent(by[id])) }))
        return fetchFirstPage(post)
      }
      changeThread(post, ({ ids, by }) => ({ sort, ids: [...ids].sort((a, b) => ORDERS[sort](by[a]!, by[b]!)) }))
    },
    expand: async (post, comment) => {
      const status = get().threads[post]?.kidStatus[comment]
      if (comment < 0 || status === 'loading' || status === 'ready') return
      const setReplyStatus = (state: 'loading' | 'ready' | 'error') =>
        changeThread(post, ({ kidStatus }) => ({ kidStatus: { ...kidStatus, [comment]: state } }))
      setReplyStatus('loading')
      const since = serverNow()
      try {
        const lines: CommentLine[] = []
        let cursor: string | null = null
        do {
          const query = new URLSearchParams({ limit: String(REPLY_PAGE), parent: String(comment), ...(cursor && { cursor }) })
          const { data, meta } = fieldsOf(await apiRequest(`/posts/${post}/comments?${query}`))
          const fresh = readLines(post, data).filter(({ id }) => !lines.some((line) => line.id === id))
          lines.push(...fresh)
          // A server that ignores the cursor sends the first page again.
          cursor = fresh.length ? idOf(fieldsOf(meta).cursor) : null
          changeThread(post, ({ by, kids }) => ({
            by: cursor ? withLines(by, lines) : replaceAnswers(by, comment, lines, since),
            // The response may or may not contain what was written here meanwhile.
            kids: { ...kids, [comment]: [...new Set([...lines.map(({ id }) => id), ...(kids[comment] ?? [])])] },
          }))
        } while (cursor)
        setReplyStatus('ready')
      } catch {
        setReplyStatus('error')
      }
    },
    findInList: async (post, comment) => {
      const findTopLevelId = () => {
        const line = cachedComment(post, comment)
        return line ? (line.parent ?? line.id) : null
      }
      const answered = Object.values(get().threads[post]?.by ?? {}).filter(({ replies }) => replies > 0)
      let cursor: string | null = null
      for (let page = 0; page < FAR && isOnServer(post) && findTopLevelId() === null; page++) {
        // Notifications are mostly about recent comments.
        const next: Page | null = await fetchPage(post, 'new', cursor).catch(() => null)
        if (!next) return null
        changeThread(post, ({ by }) => ({ by: { ...byId(next.lines), ...by } }))
        answered.push(...next.lines.filter(({ replies }) => replies > 0))
        cursor = next.cursor
        if (!cursor) break
      }
      const parents = [...new Set(answered.sort(ORDERS.new).map(({ id }) => id))].slice(0, FAR)
      for (const parent of parents) if (findTopLevelId() === null) await get().expand(post, parent)
      return findTopLevelId()
    },
    write: (post, { body, parent: answered, author, gif }) => {
      const id = --lastId
      const parent = answered && (cachedComment(post, answered)?.id ?? answered)
      const goesOut = isOnServer(post)
      const line: CommentLine = {
        id,
        parent,
        author,
        body,
        gif: gif ? { url: gif.url, w: gif.w, h: gif.h } : null,
        at: serverNow(),
        likes: 0,
        liked: false,
        replies: 0,
        authorLiked: false,
        removed: false,
        mine: true,
        send: goesOut ? 'sending' : 'ok',
      }
      const { threads } = get()
      const thread = threads[post] ?? withUnsent(post, EMPTY_THREAD)
      // Leaves the status as it is. If the other comments failed to load, they still have to be loaded.
      set({ threads: { ...threads, [post]: withLine(thread, line) } })
      if (!goesOut) return
      const told = [cachedPost(post)?.author.id, cachedComment(post, parent ?? 0)?.author.id]
      const others = Object.values(thread.by).flatMap((one) => (one.mine && one.body === body ? one.id : []))
      // After a restart, it counts as failed until the next attempt.
      void unsent.enqueue({ post, line: { ...line, send: 'failed' }, gif: gif?.id, told, others })
    },
    retry: (_, id) => {
      const comment = unsentComment(id)
      if (comment) void unsent.enqueue(comment)
    },
    like: (post, known) => {
      const line = cachedComment(post, known)
      if (!line || line.removed || line.send !== 'ok') return
      const { id } = line
      const on = !line.liked
      patchLine(post, id, (now) => applyLike(post, now, on))
      if (id > 0) void commentLikes.enqueue({ post, id, liked: on, author: line.author.id })
    },
    remove: async (post, known) => {
      const line = cachedComment(post, known)
      if (!line || line.removed) return
      const { id } = line
      if (isUnsent(line)) return get().drop(post, id)
      patchLine(post, id, () => GONE)
      changeThread(post, ({ total }) => ({ total: Math.max(0, total - 1) }))
      if (id > 0) await deletions.enqueue({ post, id, body: line.body, gif: line.gif })
    },
    drop: (post, id) => {
      const comment = unsentComment(id)
      if (comment?.sentAt) void withdrawals.enqueue(comment)
      if (comment) void unsent.cancel(comment)
      changeThread(post, ({ by: { [id]: line, ...by }, ids, kids, total }) => {
        if (!line) return null
        const { parent } = line
        return {
          by,
          ids: omitId(ids, id),
          kids: parent === null ? kids : { ...kids, [parent]: omitId(kids[parent], id) },
          total: Math.max(0, total - 1),
        }
      })
    },
    editUnsent: (post, id) => {
      const line = cachedComment(post, id)
      if (!line) return
      if (editComment(post, line, unsentComment(id)?.gif, cachedComment(post, line.parent ?? 0))) get().drop(post, id)
      else {
        haptic('warning')
        showAlertText({ id: 'comment.edit', title: 'explore.comment.editFull', tone: 'warning' })
      }
    },
  }
})
resetPerUser(useCommentsStore, 'account')

/** A blocked person isn't told of a comment that still waits for the network, even if another phone has blocked them. */
function withdrawFromBlocked(): void {
  for (const { post, line, told } of unsentComments()) if (told.some(isBlocked)) useCommentsStore.getState().drop(post, line.id)
}
withdrawFromBlocked()
onBlocked(withdrawFromBlocked)

export const unsentCommentData: UnsentData = {
  called: 'leave.comments',
  count: () => unsentComments().length + writtenCommentDrafts(),
  send: async () => {
    await unsent.send()
    // If a post is gone, the user can no longer find what they have written there, so it is forgotten.
    const posts = [...unsentComments(), ...useCommentDrafts.getState().drafts].map(({ post }) => post)
    await Promise.all([...new Set(posts)].map((post) => renewPost(post).catch(() => {})))
  },
}

// A newer record of the post also has a newer count.
usePostRecords.subscribe(({ byId, gone }, before) => {
  for (const id of gone) if (!before.gone.has(id)) closeDeletedPost(id)
  if (byId === before.byId) return
  for (const [key, { status }] of Object.entries(useCommentsStore.getState().threads)) {
    const id = Number(key)
    const post = byId[id]
    if (!post || post === before.byId[id] || !isOnServer(id) || status === 'idle') continue
    changeThread(id, ({ total }) => ({ total: countOf(id, post.comments, total) }))
  }
})

export const useCommentThread = (post: number | null | undefined): CommentThread =>
  useCommentsStore(({ threads }) => (post && threads[post]) || EMPTY_THREAD)

/** The current number of comments on a post, without unwanted ones. `own`: the number in the post's record. */
export function shownCommentCount(
  { status, ids, by, total }: CommentThread,
  recordCount: number,
  isUnwanted: (line: CommentLine) => boolean = () => false,
): number {
  if (status === 'idle') return recordCount
  const hidden = Object.values(by).filter((line) => !line.removed && isUnwanted(line)).length
  // If the server leaves out unwanted comments itself, they aren't in its total.
  return Math.max(total - hidden, ids.filter((id) => by[id] && !by[id].removed && !isUnwanted(by[id])).length)
}
