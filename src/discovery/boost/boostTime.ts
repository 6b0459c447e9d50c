import { serverNow } from '#/core/net/serverClock'
import type { Translate } from '#/ui/i18n/hooks'

const MINUTE = 60_000

/** Whole minutes until then; a begun one counts. */
export const boostMinutesLeft = (end: number | null, now = serverNow()): number =>
  end === null ? 0 : Math.max(0, Math.ceil((end - now) / MINUTE))

export const isRunning = (end: number | null, now = serverNow()): boolean => end !== null && end > now

/** "1 hr 30 min". */
export function formatBoostSpan(minutes: number, num: (value: number) => string, t: Translate): string {
  const hours = Math.floor(minutes / 60)
  const rest = minutes % 60
  if (!hours) return t('boost.span.min', { n: num(minutes) })
  return rest ? t('boost.span.hourMin', { h: num(hours), m: num(rest) }) : t('boost.span.hour', { n: num(hours) })
}

/** "45m", "2h": for where there is room for a few letters. */
export const formatBoostBadge = (minutes: number, num: (value: number) => string, t: Translate): string =>
  minutes < 60 ? t('boost.badge.min', { n: num(minutes) }) : t('boost.badge.hour', { n: num(Math.floor(minutes / 60)) })
