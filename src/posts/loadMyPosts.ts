import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { dedupe } from '#/core/net/dedupe'
import { currentAccountId } from '#/core/session/sessionStore'
import { rethrowBug } from '#/lib/rethrowBug'
import { MINUTE, pause, SECOND } from '#/lib/time'
import { restoreUploads } from './compose/restoreUploads'
import { useUploadJobsStore } from './compose/uploadJobsStore'
import { fetchPostsPage } from './fetchPostsPage'
import { useLocalPosts } from './localPosts'
import type { Post } from './post'
import { cachedPosts, usePostRecords } from './postRecords'
import { usePostViewsStore } from './postViewsStore'

const PAGE = 24
const FRESH_MS = MINUTE

/** The local posts that the server may have, although there was no response. */
function possiblySentPosts(): Post[] {
  const jobs = useUploadJobsStore.getState().jobs.filter(({ isUnsure }) => isUnsure)
  return cachedPosts(jobs.map(({ localId }) => localId)).filter(({ id }) => id < 0)
}
const hasSameContent = (a: Post, b: Post) =>
  a.kind === b.kind && a.media?.length === b.media?.length && a.caption.trim() === b.caption.trim()

/**
 * Leaves out what the server has made of posts that are still being uploaded. Otherwise the post would be listed twice, and a user who
 * gives up the copy that seems unsent would delete the published one. `page`: the first page.
 */
function omitUploadedDuplicates(page: readonly number[]): readonly number[] {
  const twins = new Set<number>()
  const locals = possiblySentPosts()
  // An older post may look the same, but these are the newest that this phone hasn't listed before.
  const { seen } = usePostViewsStore.getState()
  const oldestSeen = page.findLast((id) => id in seen) ?? 0
  const newest = cachedPosts(page.filter((id) => id > oldestSeen && !(id in seen))).slice(0, locals.length)
  for (const local of locals) {
    const twin = newest.find((post) => !twins.has(post.id) && hasSameContent(post, local))
    if (twin) twins.add(twin.id)
  }
  return twins.size ? page.filter((id) => !twins.has(id)) : page
}

/** Returns false without a response. */
async function loadPage(cursor: string | null): Promise<boolean> {
  const userId = currentAccountId()
  if (!userId) return false
  useLocalPosts.setState({ loading: true, failed: false })
  const query = new URLSearchParams({ limit: String(PAGE) })
  if (cursor) query.set('cursor', cursor)
  const { arrived } = usePostRecords.getState()
  try {
    const page = await fetchPostsPage(`/users/${userId}/posts?${query}`)
    // The page may lack a post that has arrived since the request.
    if (!cursor && arrived !== usePostRecords.getState().arrived) return loadPage(null)
    useLocalPosts.getState().hydrate(cursor ? page : { ...page, ids: omitUploadedDuplicates(page.ids) }, !!cursor)
    usePostViewsStore.getState().addUnknownPosts(cachedPosts(useLocalPosts.getState().ids))
    useLocalPosts.setState({ loading: false, ...(!cursor && { at: serverNow() }) })
    return true
  } catch (error) {
    rethrowBug(error)
    useLocalPosts.setState({ loading: false, failed: true })
    return false
  }
}

const loadFirstPage = dedupe(async () => {
  // The page may contain posts that were sent in the last run without a response. The timeout is for a database that never responds.
  if (useLocalPosts.getState().at === null) await Promise.race([restoreUploads(), pause(3 * SECOND)])
  return loadPage(null)
})

/** Loads the first page of the user's own posts, unless it was loaded within the last minute. Returns false without a response. */
export async function loadMyPosts(force = false): Promise<boolean> {
  const { at } = useLocalPosts.getState()
  return (!force && at !== null && elapsedSince(at) < FRESH_MS) || loadFirstPage()
}

export async function loadMoreMyPosts(): Promise<boolean> {
  const { loading, cursor } = useLocalPosts.getState()
  return loading || !cursor || loadPage(cursor)
}
