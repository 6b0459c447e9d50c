import { localizeDigits } from '#/ui/i18n/format'
import type { Translate } from '#/ui/i18n/hooks'
import type { Locale } from '#/ui/i18n/locale'

const two = (value: number) => String(value).padStart(2, '0')

/** In tenths of a second below twenty, else in whole ones: 0:20 stands until the last of them has gone. */
export function clockText(ms: number, locale: Locale): string {
  const left = Math.max(0, ms)
  if (left < 20_000) return localizeDigits((Math.floor(left / 100) / 10).toFixed(1), locale)
  const seconds = Math.ceil(left / 1000)
  const minutes = Math.floor(seconds / 60)
  const long = minutes >= 60 ? `${Math.floor(minutes / 60)}:${two(minutes % 60)}` : minutes
  return localizeDigits(`${long}:${two(seconds % 60)}`, locale)
}

/** For games with a day a move. */
export function dailyClockText(ms: number, t: Translate, locale: Locale): string {
  const hours = Math.floor(ms / 3_600_000)
  if (hours >= 1) return t('chess.clock.hours', { n: localizeDigits(String(hours), locale) })
  return t('chess.clock.minutes', { n: localizeDigits(String(Math.max(1, Math.ceil(ms / 60_000))), locale) })
}
