import type { Bilingual } from '#/core/i18n/locale'

/** In the order in which the badge screen shows them. */
export const BADGE_GROUPS = {
  start: { fa: 'شروع', en: 'Getting started' },
  social: { fa: 'آدم‌ها', en: 'People' },
  game: { fa: 'بازی', en: 'Games' },
  gift: { fa: 'سخاوت', en: 'Generosity' },
  loyal: { fa: 'وفاداری', en: 'Loyalty' },
} as const satisfies Record<string, Bilingual>

export const RARITY_NAMES = {
  common: { fa: 'معمولی', en: 'Common' },
  rare: { fa: 'کمیاب', en: 'Rare' },
  epic: { fa: 'حماسی', en: 'Epic' },
  legend: { fa: 'افسانه‌ای', en: 'Legendary' },
} as const satisfies Record<string, Bilingual>
export type Rarity = keyof typeof RARITY_NAMES

/** CSS variables, so that the colours follow the theme. */
export const RARITY_COLORS: Readonly<Record<Rarity, string>> = {
  common: 'var(--kv-border-strong)',
  rare: 'var(--kv-brand)',
  epic: 'var(--kv-gold)',
  legend: 'var(--kv-love)',
}
