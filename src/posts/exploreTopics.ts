import type { Bilingual } from '#/core/i18n/locale'

/** The filters of the explore tab, in the order of its chips. */
export const EXPLORE_FILTERS = [
  { id: 'all', label: 'explore.filter.all' },
  { id: 'video', label: 'explore.filter.video' },
  { id: 'photo', label: 'explore.filter.photo' },
  { id: 'near', label: 'explore.filter.near' },
  { id: 'online', label: 'explore.filter.online' },
] as const
export type ExploreFilter = (typeof EXPLORE_FILTERS)[number]['id']
/** Those for gold members. */
export const GOLD_FILTERS: readonly ExploreFilter[] = ['near', 'online']

interface Topic {
  id: string
  label: Bilingual
  /** The numbers of the sample posts about it, counted from 1. */
  posts: readonly number[]
}

/** Suggested by the search until the topics of the day have loaded. */
export const DEMO_TAGS: readonly Topic[] = [
  { id: 'travel', label: { fa: '#سفر', en: '#travel' }, posts: [1, 5, 7, 11] },
  { id: 'photography', label: { fa: '#عکاسی', en: '#photography' }, posts: [1, 2, 8] },
  { id: 'music', label: { fa: '#موسیقی', en: '#music' }, posts: [2] },
  { id: 'hiking', label: { fa: '#کوهنوردی', en: '#hiking' }, posts: [7] },
  { id: 'cooking', label: { fa: '#آشپزی', en: '#cooking' }, posts: [3, 10] },
  { id: 'books', label: { fa: '#کتاب', en: '#books' }, posts: [9] },
]
export const DEMO_TAG_LABELS: readonly Bilingual[] = DEMO_TAGS.map(({ label }) => label)
