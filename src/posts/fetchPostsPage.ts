import { requestPage } from '#/core/net/reading/pagedRequests'
import { readList } from '#/lib/readFields'
import { type ApiPost, toPosts } from './post'
import { cachePosts } from './postRecords'

export interface PostsPage {
  ids: readonly number[]
  /** The cursor of the next page; null at the end. */
  cursor: string | null
}
export const NO_POSTS: PostsPage = { ids: [], cursor: null }

/** Requests a page of posts and stores them. Throws if the request fails. */
export async function fetchPostsPage(path: string, from: string | null, signal?: AbortSignal): Promise<PostsPage> {
  const { data, cursor, requestedAt } = await requestPage(path, from, ['posts'], signal)
  return { ids: cachePosts(toPosts(readList<ApiPost>(data, 'object')), requestedAt), cursor }
}
