import { pagedRequests } from '#/core/net/reading/pagedRequests'
import { currentAccountId } from '#/core/session/sessionStore'
import { MINUTE, pause, SECOND } from '#/lib/time'
import { restoreUploads } from './compose/restoreUploads'
import { useUploadJobsStore } from './compose/uploadJobsStore'
import { fetchPostsPage, type PostsPage } from './fetchPostsPage'
import { useLocalPosts } from './localPosts'
import type { Post } from './post'
import { cachedPosts } from './postRecords'
import { usePostViewsStore } from './postViewsStore'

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
function omitUploadedDuplicates({ ids: page, cursor }: PostsPage): readonly number[] {
  const twins = new Set<number>()
  const locals = possiblySentPosts()
  // An older post may look the same, but these are the newest that this phone hasn't listed before. Only from a longer list, older ones can
  // have moved up.
  const { seen } = usePostViewsStore.getState()
  const oldestSeen = (cursor && page.findLast((id) => id in seen)) || 0
  const newest = cachedPosts(page.filter((id) => id > oldestSeen && !(id in seen))).slice(0, locals.length)
  for (const local of locals) {
    const twin = newest.find((post) => !twins.has(post.id) && hasSameContent(post, local))
    if (twin) twins.add(twin.id)
  }
  return twins.size ? page.filter((id) => !twins.has(id)) : page
}

async function fetchMyPosts(cursor: string | null): Promise<PostsPage> {
  // The first page may contain posts that were sent in the last run without a response. The timeout is for a database that never responds.
  if (useLocalPosts.getState().at === null) await Promise.race([restoreUploads(), pause(3 * SECOND)])
  const page = await fetchPostsPage(`/users/${currentAccountId()}/posts?limit=24`, cursor)
  const ids = cursor ? page.ids : omitUploadedDuplicates(page)
  usePostViewsStore.getState().addUnknownPosts(cachedPosts(ids))
  return { ...page, ids }
}

const requests = pagedRequests({
  fetchPage: fetchMyPosts,
  getState: useLocalPosts.getState,
  setState: useLocalPosts.setState,
  showFirst: (page) => useLocalPosts.getState().hydrate(page),
  showNext: (page) => useLocalPosts.getState().hydrate(page, true),
  freshMs: MINUTE,
})
export const loadMoreMyPosts = requests.loadMore

/** Loads the first page of the user's own posts, unless it was loaded within the last minute. Returns false without a response. */
export const loadMyPosts = async (force = false): Promise<boolean> => currentAccountId() !== null && requests.load(force)
