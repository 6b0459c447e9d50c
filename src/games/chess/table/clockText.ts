import { localizeDigits } from '#/core/i18n/format'
import type { Translate } from '#/core/i18n/hooks'
import type { Locale } from '#/core/i18n/locale'
import { timerText } from '#/core/text/durations'
import { HOUR, MINUTE, SECOND } from '#/lib/time'

/** Tenths of a second below twenty seconds, otherwise full seconds, rounded up. */
export function clockText(ms: number, locale: Locale): string {
  const left = Math.max(0, ms)
  if (left < 20_000) return localizeDigits((Math.floor(left / 100) / 10).toFixed(1), locale)
  return timerText(Math.ceil(left / SECOND), locale)
}

/** For games with one day per move. */
export function dailyClockText(ms: number, t: Translate, locale: Locale): string {
  const hours = Math.floor(ms / HOUR)
  if (hours >= 1) return t('chess.clock.hours', { n: localizeDigits(String(hours), locale) })
  return t('chess.clock.minutes', { n: localizeDigits(String(Math.max(1, Math.ceil(ms / MINUTE))), locale) })
}
