import { localizeDigits } from '#/ui/i18n/format'
import { getLocale } from '#/ui/i18n/locale'

/** The bars that move while the other one records. */
export const RECORDING_BARS = 22

/** The length of a voice note as a clock shows it: "01:05". */
export function voiceTimeText(seconds: number, locale = getLocale()): string {
  const whole = Math.max(0, Math.round(seconds) || 0)
  const two = (value: number) => String(value).padStart(2, '0')
  return localizeDigits(`${two(Math.floor(whole / 60))}:${two(whole % 60)}`, locale)
}
