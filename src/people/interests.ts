import type { Bilingual } from '#/core/i18n/locale'
import { matchScore, searchTokens } from '#/core/text/match'

export const INTEREST_GROUPS = [
  { id: 'culture', label: { fa: 'تماشا و شنیدن', en: 'Watching & listening' } },
  { id: 'out', label: { fa: 'بیرون', en: 'Out' } },
  { id: 'active', label: { fa: 'حرکت', en: 'Moving' } },
  { id: 'make', label: { fa: 'ساختن', en: 'Making' } },
  { id: 'mind', label: { fa: 'فکر', en: 'Thinking' } },
  { id: 'life', label: { fa: 'زندگی', en: 'Life' } },
] as const satisfies { id: string; label: Bilingual }[]

type InterestGroup = (typeof INTEREST_GROUPS)[number]['id']

export interface Interest {
  id: string
  emoji: string
  label: Bilingual
  group: InterestGroup
}

/** In display order. The ids are what profiles store and the server receives. */
export const INTERESTS: readonly Interest[] = (
  [
    ['music', '🎵', 'موسیقی', 'Music', 'culture'],
    ['film', '🎬', 'فیلم و سریال', 'Film & TV', 'culture'],
    ['games', '🎮', 'بازی', 'Gaming', 'culture'],
    ['books', '📚', 'کتاب', 'Books', 'culture'],
    ['podcast', '🎧', 'پادکست', 'Podcasts', 'culture'],
    ['anime', '🍥', 'انیمه', 'Anime', 'culture'],
    ['standup', '🎤', 'استندآپ', 'Stand-up', 'culture'],
    ['cafe', '☕', 'کافه‌گردی', 'Cafés', 'out'],
    ['food', '🍜', 'غذا', 'Food', 'out'],
    ['travel', '✈️', 'سفر', 'Travel', 'out'],
    ['nature', '🌿', 'طبیعت', 'The outdoors', 'out'],
    ['picnic', '🍉', 'پیک‌نیک', 'Picnics', 'out'],
    ['walking', '🚶', 'پیاده‌روی', 'Walking', 'out'],
    ['beach', '🏖️', 'ساحل', 'The beach', 'out'],
    ['concert', '🎸', 'کنسرت', 'Live music', 'out'],
    ['football', '⚽', 'فوتبال', 'Football', 'active'],
    ['gym', '🏋️', 'باشگاه', 'The gym', 'active'],
    ['running', '🏃', 'دویدن', 'Running', 'active'],
    ['hiking', '🏔️', 'کوه', 'Hiking', 'active'],
    ['cycling', '🚲', 'دوچرخه', 'Cycling', 'active'],
    ['swimming', '🏊', 'شنا', 'Swimming', 'active'],
    ['volleyball', '🏐', 'والیبال', 'Volleyball', 'active'],
    ['yoga', '🧘', 'یوگا', 'Yoga', 'active'],
    ['photo', '📷', 'عکاسی', 'Photography', 'make'],
    ['art', '🎨', 'نقاشی و هنر', 'Art', 'make'],
    ['cooking', '👨‍🍳', 'آشپزی', 'Cooking', 'make'],
    ['writing', '✍️', 'نوشتن', 'Writing', 'make'],
    ['music_play', '🎹', 'ساز زدن', 'Playing music', 'make'],
    ['diy', '🔧', 'دست‌سازه', 'Making things', 'make'],
    ['design', '🖌️', 'طراحی', 'Design', 'make'],
    ['tech', '💻', 'تکنولوژی', 'Tech', 'mind'],
    ['startup', '🚀', 'کسب‌وکار', 'Startups', 'mind'],
    ['science', '🔬', 'علم', 'Science', 'mind'],
    ['history', '🏛️', 'تاریخ', 'History', 'mind'],
    ['language', '🗣️', 'زبان', 'Languages', 'mind'],
    ['philosophy', '🌀', 'فلسفه', 'Philosophy', 'mind'],
    ['finance', '📈', 'بازار و سرمایه', 'Markets', 'mind'],
    ['pets', '🐾', 'حیوونا', 'Animals', 'life'],
    ['plants', '🌱', 'گیاه', 'Plants', 'life'],
    ['family', '👨‍👩‍👧', 'خانواده', 'Family', 'life'],
    ['cars', '🏎️', 'ماشین', 'Cars', 'life'],
    ['fashion', '🧥', 'استایل', 'Style', 'life'],
    ['shopping', '🛍️', 'خرید', 'Shopping', 'life'],
    ['makeup', '💄', 'آرایش', 'Makeup', 'life'],
    ['coffee', '🍵', 'چای و قهوه', 'Tea & coffee', 'life'],
    ['volunteer', '🤝', 'کار داوطلبانه', 'Volunteering', 'life'],
    ['astro', '🔭', 'ستاره‌شناسی', 'Astronomy', 'life'],
  ] satisfies [string, string, string, string, InterestGroup][]
).map(([id, emoji, fa, en, group]) => ({ id, emoji, label: { fa, en }, group }))

const byId = new Map(INTERESTS.map((interest) => [interest.id, interest]))
export const interestById = (id: string): Interest | undefined => byId.get(id)

const FILTER_NAMES: Readonly<Record<string, string>> = { 'فیلم و سریال': 'فیلم', 'نقاشی و هنر': 'نقاشی' }
/** The name by which filters know an interest, from its Persian name in profiles. */
export const filterNameOf = (fa: string): string => FILTER_NAMES[fa] ?? fa

/** In catalogue order, not sorted by how well they match. */
export function searchInterests(query: string): readonly Interest[] {
  const tokens = searchTokens(query)
  if (!tokens.length) return INTERESTS
  return INTERESTS.filter(
    ({ id, label }) =>
      matchScore(
        [
          [label.fa, 1],
          [label.en, 1],
          [id, 0.8],
        ],
        tokens,
      ) > 0,
  )
}
