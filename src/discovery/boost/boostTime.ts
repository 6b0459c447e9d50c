import { serverNow } from '#/core/net/serverClock'
import { MINUTE } from '#/lib/time'
import type { Translate } from '#/ui/i18n/hooks'
import { largestUnitText, spanText } from '#/ui/text/durations'

/** Whole minutes until then; a begun one counts. */
export const boostMinutesLeft = (end: number | null, now = serverNow()): number =>
  end === null ? 0 : Math.max(0, Math.ceil((end - now) / MINUTE))

export const isRunning = (end: number | null, now = serverNow()): boolean => end !== null && end > now

/** "1 hr 30 min". */
export const formatBoostSpan = (minutes: number, num: (value: number) => string, t: Translate): string => spanText(minutes, 'boost', t, num)

/** "45m", "2h": for where there is room for a few letters. */
export const formatBoostBadge = (minutes: number, num: (value: number) => string, t: Translate): string =>
  largestUnitText(minutes, { hour: 'boost.badge.hour', min: 'boost.badge.min' }, t, num)
