import { create } from 'zustand'
import { revokeFileUrl } from '#/core/media/videoFiles'
import { resetPerUser } from '#/core/storage/persistedStore'
import type { PostsPage } from './fetchPostsPage'
import type { Post } from './post'
import { cachedPost, cacheOwnPost, dropPost, replaceUploadedPost, useCachedPosts } from './postRecords'
import { usePostViewsStore } from './postViewsStore'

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
    set(({ ids }) => ({ ids: ids.filter((known) => known !== id) }))
    dropPost(id)
  },
  replace: (id, post) => {
    if (id === post.id) cacheOwnPost(post)
    else {
      replaceUploadedPost(id, post)
      usePostViewsStore.getState().addUnknownPosts([{ id: post.id, views: 0 }])
    }
    set(({ ids }) => ({ ids: [...new Set(ids.map((known) => (known === id ? post.id : known)))] }))
  },
  hydrate: (page, more = false) =>
    set(({ ids, cursor }) => {
      if (more) return { ids: [...new Set([...ids, ...page.ids])], cursor: page.cursor }
      // If the first page continues in the known list, the older posts stay, and with them the user's place.
      const last = ids.findLastIndex((id) => page.ids.includes(id))
      const older = page.cursor && last >= 0 ? ids.slice(last + 1).filter((id) => id > 0) : []
      return { ids: [...new Set([...ids.filter((id) => id < 0), ...page.ids, ...older])], cursor: older.length ? cursor : page.cursor }
    }),
}))
resetPerUser(useLocalPosts)

/** The user's own posts, newest first. */
export const useMyPosts = (): readonly Post[] => useCachedPosts(useLocalPosts(({ ids }) => ids))
