import { fieldsOf, idOf, readList } from '#/lib/readFields'
import { type ApiPost, toPosts } from './post'
import { keepPosts } from './postRecords'

export interface PostsPage {
  ids: readonly number[]
  /** Where the next page begins; null at the end. */
  cursor: string | null
}
export const NO_POSTS: PostsPage = { ids: [], cursor: null }

/** Takes in the posts of a reply. Throws where there is no list. */
export function readPostsPage(reply: unknown): PostsPage {
  const { data, meta } = fieldsOf(reply)
  return { ids: keepPosts(toPosts(readList<ApiPost>(data, 'object'))), cursor: idOf(fieldsOf(meta).cursor) }
}
