import { useState } from 'react'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { SearchCache } from '#/core/net/reading/searchCache'
import { useLoad } from '#/core/net/reading/useLoad'
import { apiRequest } from '#/core/net/request/apiClient'
import { dedupe } from '#/core/net/request/dedupe'
import { fieldsOf, numberOf, readList, textOf } from '#/lib/readFields'

export interface FoundTag {
  slug: string
  posts_count: number
}

const TRENDING_TTL_MS = 600_000
const NO_TAGS: readonly FoundTag[] = []

export const tagSearchCache = new SearchCache<readonly FoundTag[]>()

/** The tag to search for, without its #. */
export const tagQueryOf = (text: string): string => text.trim().replace(/^#/, '')

/** Finds tags by their beginning, or the popular ones if the query is empty. Throws if the request fails. */
export async function searchTags(query: string, signal?: AbortSignal): Promise<readonly FoundTag[]> {
  const wanted = tagQueryOf(query).toLowerCase()
  const known = tagSearchCache.get(wanted)
  if (known) return known
  const { data } = fieldsOf(await apiRequest(`/search/tags?q=${encodeURIComponent(wanted)}&limit=12`, { reads: [], signal }))
  const tags = readList<Partial<FoundTag>>(data, 'object').flatMap(({ slug, posts_count }) =>
    textOf(slug) ? { slug: slug!, posts_count: numberOf(posts_count) ?? 0 } : [],
  )
  tagSearchCache.set(wanted, tags)
  return tags
}

let trending: { tags: readonly FoundTag[]; at: number } | null = null
/** The popular tags of the day. They are requested every ten minutes at most, with one request for all screens. */
const readTrending = dedupe(async () => {
  if (!trending || elapsedSince(trending.at) >= TRENDING_TTL_MS) trending = { tags: await searchTags(''), at: serverNow() }
  return trending.tags
})

export function useTrendingTags(enabled = true): readonly FoundTag[] {
  const [known] = useState(() => trending?.tags ?? NO_TAGS)
  return useLoad(enabled && readTrending, [], { refreshes: true }).data ?? known
}
