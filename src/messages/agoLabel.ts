import { formatNum } from '#/ui/i18n/format'
import { getLocale } from '#/ui/i18n/locale'
import { translate } from '#/ui/i18n/translate'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const DAY_MS = 24 * HOUR_MS

/** How long ago something was, as short as a list needs it. Both times in epoch ms. */
export function agoLabel(time: number, now: number, locale = getLocale()): string {
  const age = Math.max(0, now - time)
  const count = (unit: number) => ({ n: formatNum(Math.floor(age / unit), locale) })
  if (age < MINUTE_MS) return translate(locale, 'msg.ago.now')
  if (age < HOUR_MS) return translate(locale, 'msg.ago.min', count(MINUTE_MS))
  if (age < DAY_MS) return translate(locale, 'msg.ago.hour', count(HOUR_MS))
  if (age < 2 * DAY_MS) return translate(locale, 'msg.ago.yesterday')
  return age < 7 * DAY_MS ? translate(locale, 'msg.ago.day', count(DAY_MS)) : translate(locale, 'msg.ago.week', count(7 * DAY_MS))
}
