import { apiRequest } from '#/core/net/apiClient'
import { fieldsOf, idOf, readList } from '#/lib/readFields'
import { type ApiPost, toPosts } from './post'
import { cachePosts } from './postRecords'

export interface PostsPage {
  ids: readonly number[]
  /** The cursor of the next page; null at the end. */
  cursor: string | null
}
export const NO_POSTS: PostsPage = { ids: [], cursor: null }

/** Requests a page of posts and stores them. Throws if the request fails. */
export async function fetchPostsPage(path: string, signal?: AbortSignal): Promise<PostsPage> {
  const { data, meta } = fieldsOf(await apiRequest(path, { reads: ['posts'], signal }))
  return { ids: cachePosts(toPosts(readList<ApiPost>(data, 'object'))), cursor: idOf(fieldsOf(meta).cursor) }
}
