/*
 * Turns the tag or mention being typed into suggestions that share one shape, whichever search
 * they come from. Tags are searched at any length, mentions from two characters on. A tag without
 * a query shows the trending tags as long as the search has found nothing.
 */
import { useSearch } from '#/core/net/reading/useSearch'
import type { Person } from '#/people/person'
import { searchPeople } from '#/people/searchPeople'
import { type FoundTag, searchTags, useTrendingTags } from '../feed/search/searchTags'
import type { CaptionToken } from './captionToken'

const MENTION_FROM = 2

export interface CaptionHit {
  /** The text to insert, including its # or @. */
  insert: string
  person?: Person
  posts?: number
}

const asHit = ({ slug, posts_count }: FoundTag): CaptionHit => ({ insert: `#${slug}`, posts: posts_count })

async function findHits({ kind, query }: CaptionToken, signal: AbortSignal): Promise<CaptionHit[]> {
  if (kind === 'tag') return (await searchTags(query, signal)).map(asHit)
  const { people, handles } = await searchPeople(query, signal)
  // A person without an entry in `handles` is left out, because there would be no text to insert.
  return people.flatMap((person) => (handles[person.id] ? [{ insert: `@${handles[person.id]}`, person }] : []))
}

/** Suggestions for the tag or mention that is being typed. */
export function useCaptionHits(token: CaptionToken | null): readonly CaptionHit[] {
  const trending = useTrendingTags(token?.kind === 'tag')
  const isWanted = token && (token.kind === 'tag' || token.query.length >= MENTION_FROM)
  // The kind is part of the key, so the same letters after # and @ are different searches.
  const { found } = useSearch(isWanted ? `${token.kind} ${token.query}` : null, (signal) => findHits(token!, signal))
  if (!isWanted) return []
  return token.kind === 'tag' && !token.query && !found?.length ? trending.map(asHit) : (found ?? [])
}
