import { serverNow } from '#/core/clock/serverClock'
import { apiRequest } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { fieldsOf, idOf, numberOf } from '#/lib/readFields'
import { orElse, rethrowBug } from '#/lib/rethrowBug'
import { showAlertText } from '#/ui/kit/notices/showAlertText'
import { isOnServer } from '../isOnServer'
import { usePostRecords } from '../postRecords'
import { deletions } from './commentChanges'
import { dropCommentDraft } from './commentDrafts'
import { type CommentLine, sampleLines } from './commentLine'
import {
  byId,
  type Change,
  COMMENT_PAGE,
  type CommentSort,
  type CommentsState,
  type CommentThread,
  cachedComment,
  changeThread,
  EMPTY_THREAD,
  isUnsent,
  type Lines,
  threadsStore,
  withLine,
  withLines,
} from './commentThreads'
import { useExpandedReplies } from './expandedReplies'
import { readLines, unsent, unsentComments, withUnsent } from './unsentComments'

const REPLY_PAGE = 20
/** To find the comment of a notification, this many pages are searched, and then the replies to this many comments. */
const FAR = 8

interface Page {
  lines: CommentLine[]
  cursor: string | null
  total: number
}

async function fetchPage(post: number, sort: CommentSort, cursor: string | null): Promise<Page> {
  const query = new URLSearchParams({ limit: String(COMMENT_PAGE), sort })
  if (cursor) query.set('cursor', cursor)
  const response = await apiRequest(`/posts/${post}/comments?${query}`, { reads: ['comments'] })
  const { data, meta } = fieldsOf(response)
  const lines = readLines(post, data)
  return {
    lines,
    cursor: idOf(fieldsOf(meta).cursor),
    total: numberOf(fieldsOf(meta).total) ?? lines.length,
  }
}

/**
 * Adds a complete list: all comments on the post, or all replies to one. Known comments that it lacks are gone, for example because their
 * author's account was deleted.
 */
function replaceAnswers(by: Lines, parent: number | null, lines: readonly CommentLine[], since: number): Lines {
  const isKept = (line: CommentLine) => line.parent !== parent || line.mine || line.at >= since
  return withLines(byId(Object.values(by).filter(isKept)), lines)
}

/** The number of comments: the server's count, corrected by what it doesn't know yet. */
function countOf(post: number, serverCount: number): number {
  const added = unsentComments().filter((comment) => comment.post === post).length
  const deleted = deletions.pending().filter(({ data }) => data.post === post).length
  return Math.max(0, serverCount + added - deleted)
}

/**
 * Adds a page to the list. Above a new first page, the comments that the user has written since stay in place; other known comments move
 * below it.
 */
function withPage(post: number, thread: CommentThread, { lines, cursor, total }: Page, since: number | null): Change {
  const fresh = lines.map(({ id }) => id)
  const firstOther = thread.ids.findIndex((id) => !thread.by[id]?.mine)
  const ownIds = firstOther < 0 ? thread.ids : thread.ids.slice(0, firstOther)
  const latest = ownIds.filter((id) => !fresh.includes(id) || thread.by[id]!.at >= since!)
  const ids = [...new Set(since === null ? [...thread.ids, ...fresh] : [...latest, ...fresh, ...thread.ids])]
  const by = since === null || cursor ? withLines(thread.by, lines) : replaceAnswers(thread.by, null, lines, since)
  return { ids, by, cursor, total: countOf(post, total), status: 'ready', paging: false }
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

/** Comments on a deleted post can't be sent any more, so nothing should wait for them. */
function closeDeletedPost(post: number): void {
  const lost = unsentComments().filter((comment) => comment.post === post)
  for (const comment of lost) void unsent.cancel(comment)
  if (lost.length) showAlertText({ id: 'comment.gone', title: 'post.gone', tone: 'warning' })
  dropCommentDraft(post)
  changeThread(post, () => ({ status: 'gone', ids: [], cursor: null, total: 0 }))
}

/** A list that was loaded before stays until there is a newer one. `steady`: its comments also keep their order. */
async function fetchFirstPage(post: number, steady = false): Promise<void> {
  const isKnown = threadsStore.getState().threads[post]?.status === 'ready'
  changeThread(post, ({ requests, cursor }) => ({
    status: 'loading',
    requests: requests + 1,
    isStale: false,
    cursor: isKnown ? cursor : null,
    paging: false,
  }))
  const { requests, sort } = threadsStore.getState().threads[post]!
  const since = serverNow()
  const page = await fetchPage(post, sort, null).catch((error) => (isRefusal(error) ? 'gone' : orElse('error')(error)))
  if (threadsStore.getState().threads[post]?.requests !== requests) return
  if (page === 'gone') return closeDeletedPost(post)
  changeThread(post, (thread) => {
    if (page === 'error') return { status: isKnown ? 'ready' : page }
    const next = withPage(post, thread, page, since)
    return steady ? { ...next, ids: insertNewIds(thread.ids, page.lines) } : next
  })
  if (threadsStore.getState().threads[post]?.isStale) await threadsStore.getState().refreshLoaded(post)
}

/** Reloads comments that were already loaded. */
async function reloadComments(post: number, steady: boolean): Promise<void> {
  if (!isOnServer(post)) return
  // The new comment may be a reply. Open replies are loaded again now, the others when the user next opens them.
  changeThread(post, () => ({ kidStatus: {} }))
  const { by } = threadsStore.getState().threads[post]!
  const open = useExpandedReplies.getState().ids.filter((id) => by[id])
  await Promise.all([fetchFirstPage(post, steady), ...open.map((id) => threadsStore.getState().expand(post, id))])
}

/** The actions that read comments. */
export const readActions: Pick<CommentsState, 'open' | 'refreshLoaded' | 'more' | 'order' | 'expand' | 'findInList'> = {
  open: async (post) => {
    const { threads } = threadsStore.getState()
    const thread = threads[post.id] ?? withUnsent(post.id, { ...EMPTY_THREAD, total: post.comments })
    if (thread.status === 'loading') return
    if (thread.status === 'ready') return reloadComments(post.id, false)
    threadsStore.setState({ threads: { ...threads, [post.id]: thread } })
    if (isOnServer(post.id)) return fetchFirstPage(post.id)
    const { by, ids, kids, total } = sampleLines(post).reduce(withLine, EMPTY_THREAD)
    changeThread(post.id, () => ({ status: 'ready', by, ids: [...ids].reverse(), kids, total }))
  },
  refreshLoaded: async (post) => {
    const status = threadsStore.getState().threads[post]?.status
    if (status === 'loading') changeThread(post, () => ({ isStale: true }))
    else if (status === 'ready') await reloadComments(post, true)
  },
  more: async (post) => {
    const { cursor, paging, sort, ids } = threadsStore.getState().threads[post] ?? EMPTY_THREAD
    if (!cursor || paging) return true
    changeThread(post, () => ({ paging: true }))
    const page = await fetchPage(post, sort, cursor).catch(orElse(null))
    changeThread(post, (thread) => {
      if (thread.sort !== sort) return null
      // The user has changed the order and back. The list is shorter again, so the page would leave a gap.
      const isShorter = ids.length > 0 && !thread.ids.includes(ids.at(-1)!)
      return page && !isShorter ? { ...withPage(post, thread, page, null), status: thread.status } : { paging: false }
    })
    return !!page
  },
  order: async (post, sort) => {
    const thread = threadsStore.getState().threads[post]
    if (!thread || thread.sort === sort) return
    if (isOnServer(post)) {
      changeThread(post, ({ ids, by }) => ({ sort, status: 'idle', ids: ids.filter((id) => isUnsent(by[id])) }))
      return fetchFirstPage(post)
    }
    changeThread(post, ({ ids, by }) => ({ sort, ids: [...ids].sort((a, b) => ORDERS[sort](by[a]!, by[b]!)) }))
  },
  expand: async (post, comment) => {
    const status = threadsStore.getState().threads[post]?.kidStatus[comment]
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
        const { data, meta } = fieldsOf(await apiRequest(`/posts/${post}/comments?${query}`, { reads: ['comments'] }))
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
    } catch (error) {
      rethrowBug(error)
      setReplyStatus('error')
    }
  },
  findInList: async (post, comment) => {
    const findTopLevelId = () => {
      const line = cachedComment(post, comment)
      return line ? (line.parent ?? line.id) : null
    }
    const answered = Object.values(threadsStore.getState().threads[post]?.by ?? {}).filter(({ replies }) => replies > 0)
    let cursor: string | null = null
    for (let page = 0; page < FAR && isOnServer(post) && findTopLevelId() === null; page++) {
      // Notifications are mostly about recent comments.
      const next: Page | null = await fetchPage(post, 'new', cursor).catch(orElse(null))
      if (!next) return undefined
      changeThread(post, ({ by }) => ({ by: { ...byId(next.lines), ...by } }))
      answered.push(...next.lines.filter(({ replies }) => replies > 0))
      cursor = next.cursor
      if (!cursor) break
    }
    const parents = [...new Set(answered.sort(ORDERS.new).map(({ id }) => id))].slice(0, FAR)
    for (const parent of parents) if (findTopLevelId() === null) await threadsStore.getState().expand(post, parent)
    const { kidStatus } = threadsStore.getState().threads[post] ?? EMPTY_THREAD
    return findTopLevelId() ?? (parents.some((parent) => kidStatus[parent] === 'error') ? undefined : null)
  },
}

// A newer record of the post also has a newer count.
usePostRecords.subscribe(({ byId, gone }, before) => {
  for (const id of gone) if (!before.gone.has(id)) closeDeletedPost(id)
  if (byId === before.byId) return
  for (const [key, { status }] of Object.entries(threadsStore.getState().threads)) {
    const id = Number(key)
    const post = byId[id]
    if (!post || post === before.byId[id] || !isOnServer(id) || status === 'idle') continue
    changeThread(id, () => ({ total: countOf(id, post.comments) }))
  }
})
