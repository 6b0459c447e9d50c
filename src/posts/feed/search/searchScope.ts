import { type City, searchCities } from '#/core/text/cities'
import { normalizeHashtag } from '#/core/text/linkTokens'
import { matchScore } from '#/core/text/match'
import { compactText } from '#/core/text/normalize'
import type { Person } from '#/people/person'
import type { Post } from '../../post'
import { postCity } from '../../postCity'
import { dedupePosts } from '../composeFeed'
import { type FoundTag, tagQueryOf } from './searchTags'

/** The limit of the search, shown as a chip in the field. */
export type SearchScope = { kind: 'tag'; slug: string } | { kind: 'city'; id: string }

/** The initial input of a search. A tag limits it. */
export interface SearchStart {
  words: string
  /** A link on another page has opened the search, and the user expects to go back there. */
  isLinked?: true
}

const lettersOf = (tag: string) => normalizeHashtag(tag).replaceAll('_', '')
/** The typed text may have other spaces or letters than the tag in the list. */
export const listedTag = (tags: readonly FoundTag[], typed: string) =>
  tags.find(({ slug }) => lettersOf(`#${slug}`) === lettersOf(typed))?.slug ?? normalizeHashtag(typed)

export function beginningOf(start: SearchStart | null): { text: string; scope: SearchScope | null } {
  const words = start?.words.trim() ?? ''
  const slug = words.startsWith('#') ? tagQueryOf(words) : ''
  return slug ? { text: '', scope: { kind: 'tag', slug } } : { text: words, scope: null }
}

/**
 * Cities with posts in the feed, then a city that the query names in full: if the feed continues, it may still contain posts from there.
 */
export function citiesToOffer(query: string, posts: readonly Post[], feedGoesOn: boolean): City[] {
  const words = compactText(query)
  const withPosts = new Set(posts.map(postCity))
  const isNamed = ({ id, name }: City) => [id, name.fa, name.en].some((spelling) => compactText(spelling) === words)
  const found = searchCities(query)
  return [
    ...found.filter(({ id }) => withPosts.has(id)),
    ...(feedGoesOn ? found.filter((city) => !withPosts.has(city.id) && isNamed(city)) : []),
  ]
}

interface Found {
  people: readonly Person[]
  posts: readonly Post[]
  tags: readonly FoundTag[]
}
export interface SearchResults extends Found {
  /** People who match the search but not its city. */
  elsewhere: readonly Person[]
}

export const countResults = ({ people, elsewhere, posts, tags }: SearchResults): number =>
  people.length + elsewhere.length + posts.length + tags.length

/**
 * What to show of the results in a city: the people who live there, and the posts from there, also those in the feed. The server searches
 * everywhere and sends only the first people, so some of the city may be missing. `terms`: what the user searches for.
 */
export function resultsIn(city: City | undefined, found: Found, feed: readonly Post[], terms: readonly string[]): SearchResults {
  const { people, posts, tags } = found
  if (!city) return { people, posts, tags, elsewhere: [] }
  const livesThere = ({ cityId }: Person) => cityId === city.id
  const isFromThere = (post: Post) => postCity(post) === city.id
  const isWanted = (post: Post) => isFromThere(post) && (!terms.length || matchScore([[post.caption, 1]], terms))
  return {
    people: people.filter(livesThere),
    elsewhere: people.filter((person) => !livesThere(person)),
    posts: dedupePosts([...feed.filter(isWanted), ...posts.filter(isFromThere)]),
    tags: [],
  }
}
