import { serverNow } from '#/core/clock/serverClock'
import type { Translate } from '#/core/i18n/hooks'
import { largestUnitText, spanText } from '#/core/text/durations'
import { MINUTE } from '#/lib/time'

/** Minutes until `end`, rounded up. */
export const boostMinutesLeft = (end: number | null, now = serverNow()): number =>
  end === null ? 0 : Math.max(0, Math.ceil((end - now) / MINUTE))

export const isRunning = (end: number | null, now = serverNow()): boolean => end !== null && end > now

/** "1 hr 30 min". */
export const formatBoostSpan = (minutes: number, num: (value: number) => string, t: Translate): string => spanText(minutes, 'boost', t, num)

/** A short form such as "45m" or "2h", for places with little space. */
export const formatBoostBadge = (minutes: number, num: (value: number) => string, t: Translate): string =>
  largestUnitText(minutes, { hour: 'boost.badge.hour', min: 'boost.badge.min' }, t, num)
