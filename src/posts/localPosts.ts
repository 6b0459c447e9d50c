import { create } from 'zustand'
import { releaseFile } from '#/core/media/videoFiles'
import { elapsedSince, serverNow } from '#/core/net/serverClock'
import { signedInAs } from '#/core/net/sessionStore'
import { sharedRead } from '#/core/net/sharedRead'
import { resetPerUser } from '#/lib/persistedStore'
import { MINUTE } from '#/lib/time'
import type { Post } from './post'
import { dropPost, keepPosts, noteArrival, postNow, usePostRecords, usePostsNow } from './postRecords'
import { readPostsPage } from './readPostsPage'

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
  begin: (post: Post) => void
  remove: (id: number) => void
  /**
   * Replaces a post with its current version, which may have a new id from the server. The post stays in the list only once, even if the
   * list was loaded meanwhile.
   */
  replace: (id: number, post: Post) => void
  /** Takes over a page of the server's list: the first one, or the next one with `more`. */
  hydrate: (ids: readonly number[], more?: boolean) => void
}

/** The ids of the user's own posts. */
export const useLocalPosts = create<LocalPostsState>()((set) => ({
  ids: [],
  cursor: null,
  loading: false,
  failed: false,
  at: null,
  begin: (post) => {
    keepPosts([post])
    set(({ ids }) => ({ ids: [post.id, ...ids] }))
  },
  remove: (id) => {
    const video = postNow(id)?.video
    if (video?.startsWith('blob:')) releaseFile(video)
    set(({ ids }) => ({ ids: ids.filter((one) => one !== id) }))
    dropPost(id)
  },
  replace: (id, post) => {
    if (id === post.id) keepPosts([post])
    else noteArrival(id, post)
    set(({ ids }) => ({ ids: [...new Set(ids.map((one) => (one === id ? post.id : one)))] }))
  },
  hydrate: (page, more = false) => set(({ ids }) => ({ ids: [...new Set([...ids.filter((id) => id < 0 || more), ...page])] })),
}))
resetPerUser(useLocalPosts)

/** The user's own posts, newest first. */
export const useMyPosts = (): readonly Post[] => usePostsNow(useLocalPosts(({ ids }) => ids))

/** Returns false without a response. */
async function read(cursor: string | null): Promise<boolean> {
  const userId = signedInAs()
  if (!userId) return false
  useLocalPosts.setState({ loading: true, failed: false })
  const query = new URLSearchParams({ limit: String(PAGE) })
  if (cursor) query.set('cursor', cursor)
  const { arrived } = usePostRecords.getState()
  try {
    const page = await readPostsPage(`/users/${userId}/posts?${query}`)
    // The page may lack a post that has arrived since the request.
    if (!cursor && arrived !== usePostRecords.getState().arrived) return read(null)
    useLocalPosts.getState().hydrate(page.ids, !!cursor)
    useLocalPosts.setState({ loading: false, cursor: page.cursor, ...(!cursor && { at: serverNow() }) })
    return true
  } catch {
    useLocalPosts.setState({ loading: false, failed: true })
    return false
  }
}

const readFirst = sharedRead(() => read(null))

/** Loads the first page of the user's own posts, unless it was loaded within the last minute. Returns false without a response. */
export async function loadMyPosts(force = false): Promise<boolean> {
  const { at } = useLocalPosts.getState()
  return (!force && at !== null && elapsedSince(at) < FRESH_MS) || readFirst()
}

export async function loadMoreMyPosts(): Promise<boolean> {
  const { loading, cursor } = useLocalPosts.getState()
  return loading || !cursor || read(cursor)
}
