import { joinEntries } from '#/core/net/reading/pagedRequests'
import { SearchCache } from '#/core/net/reading/searchCache'
import { normalizeHashtag } from '#/core/text/linkTokens'
import { orElse } from '#/lib/rethrowBug'
import { fetchPostsPage, NO_POSTS, type PostsPage } from '../../fetchPostsPage'
import { tagQueryOf } from './searchTags'

export const postSearchCache = new SearchCache<PostsPage>()

interface PostSearch {
  tag?: string | null
  cursor?: string | null
  signal?: AbortSignal
}

/** Finds posts by their text, by a tag, or by both. A text that starts with # is a tag. Throws if the request fails. */
export async function searchPosts(text: string, { tag: chosen, cursor = null, signal }: PostSearch = {}): Promise<PostsPage> {
  const words = text.trim()
  const inTag = tagQueryOf(chosen ?? '')
  const isTag = !inTag && words.startsWith('#')
  // Users type «#شب یلدا», but the server lists «شبیلدا».
  const tag = normalizeHashtag(`#${isTag ? tagQueryOf(words) : inTag}`)
  const q = isTag ? '' : words
  if (!q && !tag) return NO_POSTS

  const query = new URLSearchParams({ limit: '24', ...(q && { q }), ...(tag && { tag }) })
  const key = `${query} ${cursor}`
  const known = postSearchCache.get(key)
  if (known) return known
  const page = await fetchPostsPage(`/search/posts?${query}`, cursor, signal)
  postSearchCache.set(key, page)
  return page
}

/**
 * For the page of a post that was found: loads the next results after `known`, and returns all. It doesn't depend on what the user searches for
 * by then.
 */
export function furtherResults(text: string, tag: string | null, known: PostsPage): () => Promise<readonly number[]> {
  let { ids, cursor } = known
  return async () => {
    const page = cursor ? await searchPosts(text, { tag, cursor }).catch(orElse(null)) : null
    if (page) [ids, cursor] = [joinEntries(ids, page.ids), page.cursor]
    return ids
  }
}
