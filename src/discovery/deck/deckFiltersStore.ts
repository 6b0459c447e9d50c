/*
 * Holds the user's deck filters, tests people against them and converts them to and from the
 * server's fields. Slider values are kept as they are set and rounded only for the server and the
 * key. Stored filters and those from the account both pass through `fromServerFilters`, which
 * corrects ranges and unknown words, while `set` takes its argument unchecked. What the user chose
 * stays in the store even if it doesn't apply now; `effectiveFilters` derives what does.
 */
import { create } from 'zustand'
import { syncSettings } from '#/account/settingsSync'
import type { TextKey } from '#/core/i18n/translate'
import { persisted } from '#/core/storage/persistedStore'
import { clamp } from '#/lib/clamp'
import { fieldsOf, numberOf, optionalList } from '#/lib/readFields'
import { filterNameOf } from '#/people/interests'
import type { Person } from '#/people/person'

/**
 * 'all' must stay first in both lists, because `oneOf` falls back to the first word.
 */
const GENDERS = ['all', 'm', 'w'] as const
const PRESENCES = ['all', 'now', 'recent', 'today'] as const

/** The user's filters for people. */
export interface DeckFilters {
  /** 30 means any distance. */
  maxKm: number
  /**
   * Both ages are inclusive.
   */
  ageFrom: number
  ageTo: number
  gender: (typeof GENDERS)[number]
  presence: (typeof PRESENCES)[number]
  verifiedOnly: boolean
  /** Ids of `FILTER_INTERESTS`. */
  interests: string[]
}

/**
 * Serves as the range for corrections, and its upper end as the default.
 */
export const KM = { from: 1, to: 30 } as const
/** 60 includes everybody who is older. */
export const AGES = { from: 18, to: 60 } as const
/** The server's value for no upper limit. */
const OLDEST = 99
/**
 * Rounds first, so 59.5 already means no upper limit, just as 59.4 means 59.
 */
export const isAnyAge = (age: number): boolean => Math.round(age) >= AGES.to
/** Sliders rarely stop exactly on their last value. */
const ANY_KM = 29.99
export const isAnyDistance = (km: number): boolean => km >= ANY_KM

/**
 * Also fills in fields that stored filters lack. Each value must count as inactive in
 * `countActiveFilters`, or a reset would leave a filter on.
 */
export const DEFAULT_DECK_FILTERS: DeckFilters = {
  maxKm: KM.to,
  ageFrom: AGES.from,
  ageTo: AGES.to,
  gender: 'all',
  presence: 'all',
  verifiedOnly: false,
  interests: [],
}

/** The ids are the server's names. */
export const FILTER_INTERESTS: readonly { id: string; label: TextKey }[] = [
  { id: 'عکاسی', label: 'filter.interest.photography' },
  { id: 'سفر', label: 'filter.interest.travel' },
  { id: 'موسیقی', label: 'filter.interest.music' },
  { id: 'فیلم', label: 'filter.interest.film' },
  { id: 'کتاب', label: 'filter.interest.books' },
  { id: 'آشپزی', label: 'filter.interest.cooking' },
  { id: 'دویدن', label: 'filter.interest.running' },
  { id: 'کافه\u200cگردی', label: 'filter.interest.cafes' },
  { id: 'نقاشی', label: 'filter.interest.painting' },
]

/**
 * Longest time since the last visit, in minutes, inclusive: 60 still passes 'recent', 61 doesn't.
 */
const MAX_AGO = { all: Number.POSITIVE_INFINITY, now: 0, recent: 60, today: 24 * 60 }

/** Whether a person matches the filters. Only for sample people, because the server filters the others. */
export function matchesDeckFilters(
  person: Pick<Person, 'age' | 'gender' | 'photoVerified' | 'lastSeenMin' | 'interests'>,
  km: number | null,
  { maxKm, ageFrom, ageTo, gender, presence, verifiedOnly, interests }: DeckFilters,
): boolean {
  // Missing data is treated in two ways: an unknown distance passes, an unknown last visit counts
  // as infinitely long ago. One shared interest is enough.
  return (
    person.age >= ageFrom &&
    (isAnyAge(ageTo) || person.age <= ageTo) &&
    (gender === 'all' || person.gender === gender) &&
    (!verifiedOnly || person.photoVerified) &&
    (isAnyDistance(maxKm) || km === null || km <= maxKm) &&
    (presence === 'all' || (person.lastSeenMin ?? Number.POSITIVE_INFINITY) <= MAX_AGO[presence]) &&
    (!interests.length || person.interests.some(({ fa }) => interests.includes(filterNameOf(fa))))
  )
}

/**
 * Counts groups, not fields: changing both ages adds 1, and so does any number of interests.
 */
export const countActiveFilters = ({ maxKm, ageFrom, ageTo, gender, presence, verifiedOnly, interests }: DeckFilters): number =>
  [
    !isAnyDistance(maxKm),
    ageFrom !== AGES.from || ageTo !== AGES.to,
    gender !== 'all',
    presence !== 'all',
    verifiedOnly,
    interests.length > 0,
  ].filter(Boolean).length

export const isDefaultFilters = (filters: DeckFilters): boolean => countActiveFilters(filters) === 0

/**
 * Null stands for no limit. Otherwise whole kilometres, at least 1: 6.4 gives 6, 0.4 gives 1.
 */
const radiusOf = (maxKm: number) => (isAnyDistance(maxKm) ? null : Math.max(1, Math.round(maxKm)))

/** Filters with equal keys return the same people. */
export const deckFiltersKey = ({ maxKm, ageFrom, ageTo, gender, presence, verifiedOnly, interests }: DeckFilters): string =>
  [
    gender,
    Math.round(ageFrom),
    Math.round(ageTo),
    radiusOf(maxKm) ?? 'any',
    verifiedOnly ? 'v' : '-',
    presence,
    [...interests].sort().join('+'),
  ].join('|')

/** The filters that apply to the user: distance only in a nearby search, gender and presence only for gold members. */
export const effectiveFilters = (filters: DeckFilters, { gold, nearby }: { gold: boolean; nearby: boolean }): DeckFilters => ({
  ...filters,
  maxKm: nearby ? filters.maxKm : KM.to,
  gender: gold ? filters.gender : 'all',
  presence: gold ? filters.presence : 'all',
})

/**
 * The fallback is used only if no number can be read; a number out of range moves to the nearest
 * end, such as 45 km to 30.
 */
const clampNumber = (value: unknown, fallback: number, { from, to }: { from: number; to: number }) =>
  clamp(numberOf(value) ?? fallback, from, to)
const oneOf = <Word extends string>(words: readonly Word[], value: unknown) => words.find((word) => word === value) ?? words[0]!

/**
 * Gender, presence, `verifiedOnly` and interests go over unchanged; only ages and distance are
 * renamed and rounded. An upper age of 60 is sent as 99.
 */
export const toServerFilters = ({ maxKm, ageFrom, ageTo, ...same }: DeckFilters) => ({
  ...same,
  ageMin: Math.round(ageFrom),
  ageMax: isAnyAge(ageTo) ? OLDEST : Math.round(ageTo),
  radiusKm: radiusOf(maxKm),
})

/**
 * Accepts incomplete or malformed fields. An `ageMax` of 99 is clamped to 60, which reverses the
 * conversion above.
 */
export const fromServerFilters = (discovery: Record<string, unknown>): DeckFilters => ({
  maxKm: clampNumber(discovery.radiusKm, KM.to, KM),
  ageFrom: clampNumber(discovery.ageMin, AGES.from, AGES),
  ageTo: clampNumber(discovery.ageMax, AGES.to, AGES),
  gender: oneOf(GENDERS, discovery.gender),
  presence: oneOf(PRESENCES, discovery.presence),
  verifiedOnly: discovery.verifiedOnly === true,
  // Earlier versions used the names in profiles.
  interests: optionalList<string>(discovery.interests, 'string').map(filterNameOf),
})

interface DeckFiltersState {
  filters: DeckFilters
  /** The account's filters were loaded in this run. */
  hydrated: boolean
  set: (filters: DeckFilters) => void
  /**
   * Leaves `hydrated` as it is, as does `set`.
   */
  reset: () => void
  hydrate: (filters: DeckFilters) => void
}

export const useDeckFiltersStore = create<DeckFiltersState>()(
  persisted(
    (set) => ({
      filters: DEFAULT_DECK_FILTERS,
      hydrated: false,
      set: (filters) => set({ filters }),
      reset: () => set({ filters: DEFAULT_DECK_FILTERS }),
      hydrate: (filters) => set({ filters, hydrated: true }),
    }),
    {
      name: 'kv.deckFilters',
      scope: 'user',
      version: 2,
      // `hydrated` isn't stored, so it starts as false in each run.
      partialize: ({ filters }) => ({ filters }),
      // The detour through the server's form applies the same rounding and limits to stored
      // filters as to the account's.
      read: ({ filters }) => ({ filters: fromServerFilters(toServerFilters({ ...DEFAULT_DECK_FILTERS, ...fieldsOf(filters) })) }),
    },
  ),
)

syncSettings({
  name: 'settings/discovery/gender',
  group: 'discovery',
  read: () => toServerFilters(useDeckFiltersStore.getState().filters),
  apply: (fields) => {
    const { filters, hydrate } = useDeckFiltersStore.getState()
    // Merges over the current filters, so a field that the account doesn't send keeps its present
    // value.
    hydrate(fromServerFilters({ ...toServerFilters(filters), ...fields }))
  },
  // The server would leave out older people, but the screens show "60+".
  unset: { ageMax: AGES.to },
  subscribe: useDeckFiltersStore.subscribe,
})
