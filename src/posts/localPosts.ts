import { create } from 'zustand'
import { revokeFileUrl } from '#/core/media/videoFiles'
import { joinEntries, NOT_REQUESTED, type RequestState, withFirstPage } from '#/core/net/reading/pagedRequests'
import { resetPerUser } from '#/core/storage/persistedStore'
import type { PostsPage } from './fetchPostsPage'
import type { Post } from './post'
import { cachedPost, cacheOwnPost, dropPost, replaceUploadedPost, useCachedPosts } from './postRecords'
import { usePostViewsStore } from './postViewsStore'

interface LocalPostsState extends RequestState {
  /** First the posts that are only on this phone, newest first, then those of the server. */
  ids: readonly number[]
  /** Cursor of the server's next page; null at the end. */
  cursor: string | null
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
  ...NOT_REQUESTED,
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
      if (more) return { ids: joinEntries(ids, page.ids), cursor: page.cursor }
      const first = withFirstPage('ids', { ids: ids.filter((id) => id > 0), cursor }, page)
      return { ...first, ids: [...ids.filter((id) => id < 0), ...first.ids] }
    }),
}))
resetPerUser(useLocalPosts)

/** The user's own posts, newest first. */
export const useMyPosts = (): readonly Post[] => useCachedPosts(useLocalPosts(({ ids }) => ids))
