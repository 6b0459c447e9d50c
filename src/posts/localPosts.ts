import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { revokeFileUrl } from '#/core/media/videoFiles'
import { dedupe } from '#/core/net/dedupe'
import { currentAccountId } from '#/core/session/sessionStore'
import { resetPerUser } from '#/core/storage/persistedStore'
import { MINUTE } from '#/lib/time'
import { useUploadJobsStore } from './compose/uploadJobsStore'
import { fetchPostsPage, type PostsPage } from './fetchPostsPage'
import type { Post } from './post'
import { cachedPost, cachedPosts, cacheOwnPost, dropPost, replaceUploadedPost, useCachedPosts, usePostRecords } from './postRecords'
import { usePostViewsStore } from './postViewsStore'

const PAGE = 24
const FRESH_MS = MINUTE

interface LocalPostsState {
  /** First the posts that are only on this phone, newest first, then those of the server. */
  ids: readonly number[]
  /** Cursor of the server's next page; null at the end. */
  cursor: string | null
  loading: boolean
  failed: boolean
  /** When the first page was last loaded. */
  at: number | null
  /** Adds a post that is only on this phone, before the others. */
  addUnsent: (post: Post) => void
  remove: (id: number) => void
  /**
   * Replaces a post with its current version, which may have a new id from the server. The post stays in the list only once, even if the
   * list was loaded meanwhile.
   */
  replace: (id: number, post: Post) => void
  /** Takes over a page of the server's list: the first one, or the next one with `more`. */
  hydrate: (page: PostsPage, more?: boolean) => void
}

/** The local posts that the server may have, although there was no response. */
function possiblySentPosts(): Post[] {
  const jobs = useUploadJobsStore.getState().jobs.filter(({ phase, isUnsure }) => isUnsure || phase === 'working')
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
  // An older post may look the same, but these are the newest, and this phone hasn't listed them before.
  const { seen } = usePostViewsStore.getState()
  const newest = cachedPosts(page.slice(0, locals.length)).filter(({ id }) => !(id in seen))
  for (const local of locals) {
    const twin = newest.find((post) => !twins.has(post.id) && hasSameContent(post, local))
    if (twin) twins.add(twin.id)
  }
  return twins.size ? page.filter((id) => !twins.has(id)) : page
}

/** The ids of the user's own posts. */
export const useLocalPosts = create<LocalPostsState>()((set) => ({
  ids: [],
  cursor: null,
  loading: false,
  failed: false,
  at: null,
  addUnsent: (post) => {
    cacheOwnPost(post)
    set(({ ids }) => ({ ids: [post.id, ...ids] }))
  },
  remove: (id) => {
    const video = cachedPost(id)?.video
    if (video?.startsWith('blob:')) revokeFileUrl(video)
    set(({ ids }) => ({ ids: ids.filter((one) => one !== id) }))
    dropPost(id)
  },
  replace: (id, post) => {
    if (id === post.id) cacheOwnPost(post)
    else {
      replaceUploadedPost(id, post)
      usePostViewsStore.getState().addUnknownPosts([{ id: post.id, views: 0 }])
    }
    set(({ ids }) => ({ ids: [...new Set(ids.map((one) => (one === id ? post.id : one)))] }))
  },
  hydrate: (page, more = false) =>
    set(({ ids, cursor }) => {
      if (more) return { ids: [...new Set([...ids, ...page.ids])], cursor: page.cursor }
      const pageIds = omitUploadedDuplicates(page.ids)
      // If the first page continues in the known list, the older posts stay, and with them the user's place.
      const last = ids.findLastIndex((id) => pageIds.includes(id))
      const older = page.cursor && last >= 0 ? ids.slice(last + 1).filter((id) => id > 0) : []
      return { ids: [...new Set([...ids.filter((id) => id < 0), ...pageIds, ...older])], cursor: older.length ? cursor : page.cursor }
    }),
}))
resetPerUser(useLocalPosts)

/** The user's own posts, newest first. */
export const useMyPosts = (): readonly Post[] => useCachedPosts(useLocalPosts(({ ids }) => ids))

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
    useLocalPosts.getState().hydrate(page, !!cursor)
    usePostViewsStore.getState().addUnknownPosts(cachedPosts(useLocalPosts.getState().ids))
    useLocalPosts.setState({ loading: false, ...(!cursor && { at: serverNow() }) })
    return true
  } catch {
    useLocalPosts.setState({ loading: false, failed: true })
    return false
  }
}

const loadFirstPage = dedupe(() => loadPage(null))

/** Loads the first page of the user's own posts, unless it was loaded within the last minute. Returns false without a response. */
export async function loadMyPosts(force = false): Promise<boolean> {
  const { at } = useLocalPosts.getState()
  return (!force && at !== null && elapsedSince(at) < FRESH_MS) || loadFirstPage()
}

export async function loadMoreMyPosts(): Promise<boolean> {
  const { loading, cursor } = useLocalPosts.getState()
  return loading || !cursor || loadPage(cursor)
}
