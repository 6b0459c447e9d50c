import { getLocale } from '#/ui/i18n/locale'
import { lastSeenLabel } from '#/ui/text/durations'

/** How far the players next to the games were looked for. */
export type NearbyScope = 'near' | 'city' | 'everywhere'

export const NEARBY_TITLE_KEYS = {
  near: 'game.nearby',
  city: 'game.nearby.city',
  everywhere: 'game.nearby.any',
} as const satisfies Record<NearbyScope, string>

/** Without gold, the row shows so many people and counts the others. */
export const NEARBY_PREVIEW_COUNT = 4

/** When a player was last here; empty where nobody knows. */
export const nearbySeenLabel = (minutes: number | null, online: boolean, locale = getLocale()): string =>
  minutes === null && !online ? '' : lastSeenLabel(online ? 0 : (minutes ?? 0), locale)
