import { MINUTE } from '#/lib/time'
import type { Person } from '#/people/person'
import type { RankStanding } from './rankingBoard'

/** A change on a leaderboard. */
export interface BoardNewsItem {
  id: string
  kind: 'lead' | 'enter' | 'climb'
  person: Person
  /** Ranks. Without `from`, the user is new on the leaderboard. */
  from?: number
  to: number
  at: number
}

/** Number of places that are compared. */
const TOP = 10
/** Minimum number of places climbed to be reported. */
export const NEWS_MIN_CLIMB = 2
export const NEWS_PER_REFRESH = 3
const LIFE_MS = 20 * MINUTE
const MAX_NEWS = 5

/** Changes at the top of a leaderboard since it was last read. The first reading reports none. */
export function diffBoardNews(before: readonly RankStanding[], after: readonly RankStanding[], at: number, board: string): BoardNewsItem[] {
  if (!before.length) return []
  const places = new Map(before.map(({ person }, place) => [person.id, place]))
  const items = after.slice(0, TOP).flatMap(({ person, wins }, p): BoardNewsItem[] => {
    const q = places.get(person.id)
    if (wins <= 0) return []
    const newsItem = (kind: BoardNewsItem['kind'], mark: string | number) => [
      { id: `${board}:${kind}:${person.id}:${mark}`, kind, person, ...(q !== undefined && { from: q + 1 }), to: p + 1, at },
    ]
    if (p === 0 && q !== 0) return newsItem('lead', wins)
    if (q === undefined || q >= TOP) return newsItem('enter', p)
    return q - p >= NEWS_MIN_CLIMB ? newsItem('climb', `${q}:${p}`) : []
  })
  return items.slice(0, NEWS_PER_REFRESH)
}

/** The latest news without duplicates, until they expire. */
export function keepBoardNews(current: readonly BoardNewsItem[], fresh: readonly BoardNewsItem[], now: number): BoardNewsItem[] {
  const kept = new Map<string, BoardNewsItem>()
  for (const item of [...fresh, ...current]) if (!kept.has(item.id) && now - item.at <= LIFE_MS) kept.set(item.id, item)
  return [...kept.values()].slice(0, MAX_NEWS)
}
