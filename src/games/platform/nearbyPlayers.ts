import type { Translate } from '#/ui/i18n/hooks'

/** How far the players next to the games were looked for. */
export type NearbyScope = 'near' | 'city' | 'everywhere'

export const NEARBY_TITLE_KEYS = {
  near: 'game.nearby',
  city: 'game.nearby.city',
  everywhere: 'game.nearby.any',
} as const satisfies Record<NearbyScope, string>

/** Without gold, the row shows so many people and counts the others. */
export const NEARBY_PREVIEW_COUNT = 4

const HOUR = 60
const DAY = 24 * HOUR

/** When a player was last here. */
export function nearbySeenLabel(minutes: number | null, online: boolean, t: Translate, num: (value: number) => string): string {
  if (online) return t('time.ago.now')
  if (minutes === null) return ''
  if (minutes < 1) return t('time.ago.now')
  if (minutes < HOUR) return t('time.ago.min', { n: num(minutes) })
  if (minutes < DAY) return t('time.ago.hour', { n: num(Math.round(minutes / HOUR)) })
  if (minutes < 7 * DAY) return t('time.ago.day', { n: num(Math.round(minutes / DAY)) })
  return t('time.ago.long')
}
