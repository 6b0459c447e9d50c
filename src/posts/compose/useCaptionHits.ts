import { useEffect, useState } from 'react'
import type { Person } from '#/people/person'
import { searchPeople } from '#/people/searchPeople'
import { type FoundTag, searchTags, useTrendingTags } from '../feed/search/searchTags'
import type { CaptionToken } from './captionToken'

const PAUSE_MS = 150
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
  return people.flatMap((person) => (handles[person.id] ? [{ insert: `@${handles[person.id]}`, person }] : []))
}

/** Suggestions for the tag or mention that is being typed. */
export function useCaptionHits(token: CaptionToken | null): readonly CaptionHit[] {
  const [hits, setHits] = useState<readonly CaptionHit[]>([])
  const trending = useTrendingTags(token?.kind === 'tag')
  const { kind, query = '' } = token ?? {}
  const wanted = kind === 'tag' || (kind === 'mention' && query.length >= MENTION_FROM)

  useEffect(() => {
    if (!wanted || !kind) return setHits([])
    const stop = new AbortController()
    const timer = setTimeout(async () => {
      const found = await findHits({ kind, query, at: 0 }, stop.signal).catch(() => [])
      if (!stop.signal.aborted) setHits(found)
    }, PAUSE_MS)
    return () => {
      clearTimeout(timer)
      stop.abort()
    }
  }, [wanted, kind, query])

  if (!wanted) return []
  return kind === 'tag' && !query && !hits.length ? trending.map(asHit) : hits
}
