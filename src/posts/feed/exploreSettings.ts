import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { normalizeText } from '#/core/text/normalize'
import { haversineKm, type LngLat } from '#/lib/geo'
import { numberOf, optionalList } from '#/lib/readFields'
import type { Person } from '#/people/person'
import { DEMO_TAGS } from '../exploreTopics'
import type { Post } from '../post'
import { postCity } from '../postCity'

type GenderFilter = 'all' | 'm' | 'w'

export interface ExploreFilters {
  gender: GenderFilter
  /** Both ages are included. */
  ageFrom: number
  ageTo: number
  verifiedOnly: boolean
  /** 0: anywhere. */
  radiusKm: number
  cityIds: readonly string[]
  mutedTopics: readonly string[]
  autoplay: boolean
}

/** 60 includes everybody who is older. */
export const EXPLORE_AGES = [18, 60] as const

export const EXPLORE_FILTER_DEFAULTS: ExploreFilters = {
  gender: 'all',
  ageFrom: EXPLORE_AGES[0],
  ageTo: EXPLORE_AGES[1],
  verifiedOnly: false,
  radiusKm: 0,
  cityIds: [],
  mutedTopics: [],
  autoplay: true,
}

interface ExploreSettings extends ExploreFilters {
  setGender: (gender: GenderFilter) => void
  setAge: (from: number, to: number) => void
  setVerifiedOnly: (on: boolean) => void
  toggleCity: (id: string) => void
  toggleTopic: (id: string) => void
  setAutoplay: (on: boolean) => void
  reset: () => void
}

const toggled = (ids: readonly string[], id: string) => (ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id])

/** Filters for the people whose posts the user wants to see in explore, and whether videos play automatically there. */
export const useExploreSettings = create<ExploreSettings>()(
  persisted(
    (set) => ({
      ...EXPLORE_FILTER_DEFAULTS,
      setGender: (gender) => set({ gender }),
      setAge: (ageFrom, ageTo) => set({ ageFrom, ageTo }),
      setVerifiedOnly: (verifiedOnly) => set({ verifiedOnly }),
      toggleCity: (id) => set(({ cityIds }) => ({ cityIds: toggled(cityIds, id) })),
      toggleTopic: (id) => set(({ mutedTopics }) => ({ mutedTopics: toggled(mutedTopics, id) })),
      setAutoplay: (autoplay) => set({ autoplay }),
      reset: () => set(EXPLORE_FILTER_DEFAULTS),
    }),
    {
      name: 'kv.explore.settings',
      scope: 'user',
      read: (stored) => ({
        gender: stored.gender === 'w' || stored.gender === 'm' ? stored.gender : 'all',
        ageFrom: numberOf(stored.ageFrom) ?? EXPLORE_FILTER_DEFAULTS.ageFrom,
        ageTo: numberOf(stored.ageTo) ?? EXPLORE_FILTER_DEFAULTS.ageTo,
        verifiedOnly: stored.verifiedOnly === true,
        radiusKm: numberOf(stored.radiusKm) ?? 0,
        cityIds: optionalList<string>(stored.cityIds, 'string'),
        mutedTopics: optionalList<string>(stored.mutedTopics, 'string'),
        autoplay: stored.autoplay !== false,
      }),
    },
  ),
)

/** Number of active filters. Autoplay isn't one. */
export const activeFilterCount = ({ gender, ageFrom, ageTo, verifiedOnly, radiusKm, cityIds, mutedTopics }: ExploreFilters): number =>
  [
    gender !== 'all',
    ageFrom !== EXPLORE_AGES[0] || ageTo !== EXPLORE_AGES[1],
    verifiedOnly,
    radiusKm !== 0,
    cityIds.length > 0,
    mutedTopics.length > 0,
  ].filter(Boolean).length

export const filtersAtDefault = (filters: ExploreFilters): boolean => activeFilterCount(filters) === 0 && filters.autoplay

const slugOf = (text: string) => normalizeText(text).replace(/^#/, '')
const TOPIC_SLUGS = DEMO_TAGS.map(({ id, label }) => ({ id, slugs: [slugOf(label.fa), slugOf(label.en)] }))

/** The topics of a post, determined by its tags. */
export function topicsOfPost({ hashtags }: Pick<Post, 'hashtags'>): string[] {
  const tags = hashtags?.map(slugOf) ?? []
  return TOPIC_SLUGS.filter(({ slugs }) => slugs.some((slug) => tags.includes(slug))).map(({ id }) => id)
}

type Filtered = Pick<Person, 'gender' | 'age' | 'photoVerified' | 'cityId' | 'at'>

/** People with an unknown age or position pass those filters. `from` is the origin for distances. */
export function personPassesFilters(
  { gender, age, photoVerified, cityId, at }: Filtered,
  filters: ExploreFilters,
  from: LngLat | null,
): boolean {
  if (filters.gender !== 'all' && gender !== filters.gender) return false
  if (age > 0 && (age < filters.ageFrom || (age > filters.ageTo && filters.ageTo < EXPLORE_AGES[1]))) return false
  if (filters.verifiedOnly && !photoVerified) return false
  if (filters.cityIds.length && !(cityId && filters.cityIds.includes(cityId))) return false
  return !(filters.radiusKm > 0 && from && at && haversineKm(from, at) > filters.radiusKm)
}

export const postPassesFilters = (
  post: Pick<Post, 'hashtags' | 'author' | 'placeId'>,
  filters: ExploreFilters,
  from: LngLat | null,
): boolean =>
  !(filters.mutedTopics.length && topicsOfPost(post).some((topic) => filters.mutedTopics.includes(topic))) &&
  personPassesFilters({ ...post.author, cityId: postCity(post) }, filters, from)
