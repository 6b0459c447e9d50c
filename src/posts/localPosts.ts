import { create } from 'zustand'
import { releaseFile } from '#/core/media/videoFiles'
import { apiRequest } from '#/core/net/apiClient'
import { elapsedSince, serverNow } from '#/core/net/serverClock'
import { useSessionStore } from '#/core/net/sessionStore'
import { currentVisit, hasSession } from '#/core/net/tokens'
import { forgetWithOwner } from '#/lib/keptStore'
import { MINUTE } from '#/lib/time'
import { readPostsPage } from './feed/exploreFeed'
import { updateLoadedPost } from './loadPost'
import type { Post } from './post'

const PAGE = 24
const FRESH_MS = MINUTE

interface LocalPostsState {
  /** Those that are still on this phone, the newest first, then what the server has. */
  posts: readonly Post[]
  /** Under which number the server keeps what was uploaded from here, by the number that it had before. */
  arrived: Readonly<Record<number, number>>
  /** Where the server's next page begins; null at the end. */
  cursor: string | null
  loading: boolean
  failed: boolean
  /** When the first page was last read. */
  at: number | null
  remove: (id: number) => void
  /** Puts a post in the place of another one. It is there once, also when the list was read anew meanwhile. */
  replace: (id: number, post: Post) => void
  /** Takes a page of the server's list: the first one, or with `more` the next. */
  hydrate: (posts: readonly Post[], more?: boolean) => void
}

/** The first one is wide wherever they stand in a grid. */
const sized = (posts: readonly Post[]): Post[] => posts.map((post, k) => ({ ...post, size: k === 0 ? 'wide' : 'small' }))

/** The person's own posts. */
export const useLocalPosts = create<LocalPostsState>()((set, get) => ({
  posts: [],
  arrived: {},
  cursor: null,
  loading: false,
  failed: false,
  at: null,
  remove: (id) => {
    const { posts } = get()
    const video = posts.find((post) => post.id === id)?.video
    if (video?.startsWith('blob:')) releaseFile(video)
    set({ posts: posts.filter((post) => post.id !== id) })
    updateLoadedPost(id, null)
  },
  replace: (id, post) => {
    set(({ posts, arrived }) => ({
      posts: posts.filter((one) => one.id === id || one.id !== post.id).map((one) => (one.id === id ? post : one)),
      arrived: id < 0 && post.id > 0 ? { ...arrived, [id]: post.id } : arrived,
    }))
    updateLoadedPost(post.id, post)
  },
  hydrate: (page, more = false) =>
    set(({ posts }) => {
      const stay = posts.filter(({ id }) => id < 0 || more)
      const known = new Set(stay.map(({ id }) => id))
      return { posts: sized([...stay, ...page.filter(({ id }) => !known.has(id))]) }
    }),
}))
forgetWithOwner(useLocalPosts)

/** False: no answer. */
async function read(cursor: string | null): Promise<boolean> {
  const { userId } = useSessionStore.getState()
  if (!userId || !hasSession()) return false
  const visit = currentVisit()
  useLocalPosts.setState({ loading: true, failed: false })
  const query = new URLSearchParams({ limit: String(PAGE) })
  if (cursor) query.set('cursor', cursor)
  const reply = await apiRequest(`/users/${userId}/posts?${query}`).catch(() => null)
  if (visit !== currentVisit()) return false
  if (!reply) {
    useLocalPosts.setState({ loading: false, failed: true })
    return false
  }
  const page = readPostsPage(reply)
  useLocalPosts.getState().hydrate(page.posts, !!cursor)
  useLocalPosts.setState({ loading: false, cursor: page.cursor, ...(!cursor && { at: serverNow() }) })
  return true
}

/** Reads the first page of the own posts, unless it was read within the last minute. */
export async function loadMyPosts(force = false): Promise<void> {
  const { loading, at } = useLocalPosts.getState()
  if (!loading && (force || at === null || elapsedSince(at) >= FRESH_MS)) await read(null)
}

export async function loadMoreMyPosts(): Promise<boolean> {
  const { loading, cursor } = useLocalPosts.getState()
  return loading || !cursor || read(cursor)
}
