import { useFurtherPages } from '#/core/net/reading/useFurtherPages'
import { useSearch } from '#/core/net/reading/useSearch'
import { useIsBlocked } from '#/people/blocked'
import { searchPeople } from '#/people/searchPeople'
import { NO_POSTS } from '../../fetchPostsPage'
import { useCachedPosts } from '../../postRecords'
import { useVisible } from '../../visiblePosts'
import { furtherResults, searchPosts } from './searchPosts'
import { type FoundTag, searchTags } from './searchTags'

const NO_TAGS: readonly FoundTag[] = []

/** Searches people, posts and tags at once. With a chosen tag, only its posts. */
export function useExploreSearch(query: string, tag: string | null) {
  const isTag = query.startsWith('#')
  const isWord = query.length >= 2
  const words = tag && isTag ? '' : query
  const people = useSearch(!isTag && !tag && isWord ? query : null, (signal) => searchPeople(query, signal))
  const tags = useSearch(!tag && query ? query : null, (signal) => searchTags(query, signal))
  const posts = useSearch(tag || isTag || isWord ? `${tag ?? ''} ${query}` : null, (signal) => searchPosts(words, { tag, signal }))

  const { list, loadMore } = useFurtherPages(posts.found, 'ids', posts.found ?? NO_POSTS, (cursor) => searchPosts(words, { tag, cursor }))

  const isBlocked = useIsBlocked()
  const searches = [people, tags, posts]
  const lost = searches.filter(({ state }) => state === 'lost')
  return {
    people: (people.found?.people ?? []).filter(({ id }) => !isBlocked(id)),
    posts: useVisible(useCachedPosts(list.ids)),
    hasMore: list.cursor !== null,
    tags: tags.found ?? NO_TAGS,
    loading: searches.some(({ state }) => state === 'waiting'),
    /** One of the requests has failed, so there may be more than what was found. */
    failed: lost.length > 0,
    retry: () => {
      for (const { retry } of lost) retry()
    },
    // While the next results are awaited, the shown ones don't grow.
    loadMorePosts: async () => posts.state !== 'known' || loadMore(),
    /** The same for the page of a post, which reads on by itself. */
    readOn: () => (posts.state === 'known' ? furtherResults(words, tag, list) : undefined),
  }
}
