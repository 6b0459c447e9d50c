import { getLocale } from '#/core/i18n/locale'
import { lastSeenLabel } from '#/core/text/durations'

/** The area that was searched for players to show next to the games. */
export type NearbyScope = 'near' | 'city' | 'everywhere'

export const NEARBY_TITLE_KEYS = {
  near: 'game.nearby',
  city: 'game.nearby.city',
  everywhere: 'game.nearby.any',
} as const satisfies Record<NearbyScope, string>

/** Without gold, the row shows this many people and counts the others. */
export const NEARBY_PREVIEW_COUNT = 4

/** When a player was last online; empty if that is unknown. */
export const nearbySeenLabel = (minutes: number | null, online: boolean, locale = getLocale()): string =>
  minutes === null && !online ? '' : lastSeenLabel(online ? 0 : (minutes ?? 0), locale)
