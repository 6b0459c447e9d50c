import { useEffect, useRef, useState } from 'react'
import { useReturnOrReconnect } from '#/core/net/useReturnOrReconnect'
import { orElse } from '#/lib/rethrowBug'
import { useIsBlocked } from '#/people/blocked'
import { type FoundPeople, NOBODY_FOUND, searchPeople } from '#/people/searchPeople'
import { NO_POSTS, type PostsPage } from '../../fetchPostsPage'
import { useCachedPosts } from '../../postRecords'
import { useVisible } from '../../visiblePosts'
import { searchPosts } from './searchPosts'
import { type FoundTag, searchTags } from './searchTags'

const SEARCH_DEBOUNCE_MS = 180

interface Found {
  people: FoundPeople
  posts: PostsPage
  tags: readonly FoundTag[]
}
const NOTHING: Found = { people: NOBODY_FOUND, posts: NO_POSTS, tags: [] }

/** The kinds of results to request for a query. With a chosen tag, only its posts. */
function kindsFor(query: string, tag: string | null) {
  const isTag = query.startsWith('#')
  return {
    people: !isTag && !tag && query.length >= 2,
    tags: !tag && query.length >= 1,
    posts: !!tag || isTag || query.length >= 2,
  }
}

/** Searches people, posts and tags at once, as soon as the user stops typing. */
export function useExploreSearch(query: string, tag: string | null) {
  const [found, setFound] = useState(NOTHING)
  /** The search to which the results belong. If it differs from the current one, a response is pending. */
  const [answered, setAnswered] = useState('')
  /** One of the requests has failed, so there may be more than what was found. */
  const [failed, setFailed] = useState(false)
  const [tries, setTries] = useState(0)
  const latest = useRef('')

  const kinds = kindsFor(query, tag)
  const search = kinds.tags || kinds.posts ? `${tag ?? ''} ${query}` : ''
  const words = tag && query.startsWith('#') ? '' : query
  // Drops results of kinds that are no longer searched, so that they don't come back with the next letters.
  const wanted: Found = {
    people: kinds.people ? found.people : NOTHING.people,
    posts: kinds.posts ? found.posts : NOTHING.posts,
    tags: kinds.tags ? found.tags : NOTHING.tags,
  }
  if (wanted.people !== found.people || wanted.posts !== found.posts || wanted.tags !== found.tags) {
    setFound(wanted)
    setAnswered('')
  }
  const posts = useVisible(useCachedPosts(wanted.posts.ids))
  const isBlocked = useIsBlocked()

  // biome-ignore lint/correctness/useExhaustiveDependencies: `tries` repeats the requests
  useEffect(() => {
    latest.current = search
    if (!search) return
    const requestedKinds = kindsFor(query, tag)
    const abort = new AbortController()
    const { signal } = abort
    async function fetchResults<Kind extends keyof Found>(kind: Kind, call: () => Promise<Found[Kind]>): Promise<boolean> {
      const answer = requestedKinds[kind] ? await call().catch(orElse(null)) : NOTHING[kind]
      if (!signal.aborted) setFound((now) => ({ ...now, [kind]: answer ?? NOTHING[kind] }))
      return answer !== null
    }
    const timer = setTimeout(async () => {
      const answers = await Promise.all([
        fetchResults('people', () => searchPeople(query, signal)),
        fetchResults('tags', () => searchTags(query, signal)),
        fetchResults('posts', () => searchPosts(words, { tag: tag ?? undefined, signal })),
      ])
      if (signal.aborted) return
      setAnswered(search)
      setFailed(answers.includes(false))
    }, SEARCH_DEBOUNCE_MS)
    return () => {
      clearTimeout(timer)
      abort.abort()
    }
  }, [search, query, tag, words, tries])

  async function loadMorePosts(): Promise<boolean> {
    const { cursor } = found.posts
    if (!cursor || answered !== search) return true
    const page = await searchPosts(words, { tag: tag ?? undefined, cursor }).catch(orElse(null))
    if (latest.current !== search) return true
    if (page)
      setFound((now) => ({
        ...now,
        posts: { ids: [...new Set([...now.posts.ids, ...page.ids])], cursor: page.cursor },
      }))
    return !!page
  }

  const retry = () => {
    setAnswered('')
    setTries(tries + 1)
  }
  useReturnOrReconnect(!!search && failed, retry)

  return {
    people: wanted.people.people.filter(({ id }) => !isBlocked(id)),
    posts,
    hasMore: wanted.posts.cursor !== null,
    tags: wanted.tags,
    loading: !!search && answered !== search,
    failed: !!search && failed,
    retry,
    loadMorePosts,
  }
}
