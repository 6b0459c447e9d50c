import { SearchCache } from '#/core/net/searchCache'
import { normalizeHashtag } from '#/core/text/linkTokens'
import { fetchPostsPage, NO_POSTS, type PostsPage } from '../../fetchPostsPage'
import { tagQueryOf } from './searchTags'

const PAGE = 24

export const postSearchCache = new SearchCache<PostsPage>()

interface PostSearch {
  tag?: string
  cursor?: string | null
  signal?: AbortSignal
}

/** Finds posts by their text, by a tag, or by both. A text that starts with # is a tag. Throws if the request fails. */
export async function searchPosts(text: string, { tag: inTag = '', cursor, signal }: PostSearch = {}): Promise<PostsPage> {
  const words = text.trim()
  const isTag = !tagQueryOf(inTag) && words.startsWith('#')
  // Users type «#شب یلدا», but the server lists «شبیلدا».
  const tag = normalizeHashtag(`#${tagQueryOf(isTag ? words : inTag)}`)
  const q = isTag ? '' : words
  if (!q && !tag) return NO_POSTS

  const query = new URLSearchParams({ limit: String(PAGE) })
  if (q) query.set('q', q)
  if (tag) query.set('tag', tag)
  if (cursor) query.set('cursor', cursor)
  const key = String(query)
  const known = postSearchCache.get(key)
  if (known) return known
  const page = await fetchPostsPage(`/search/posts?${key}`, signal)
  postSearchCache.set(key, page)
  return page
}
