import type { Translate } from '#/core/i18n/hooks'
import { largestUnitText } from '#/core/text/durations'
import { MINUTE } from '#/lib/time'

/** Formats a remaining time in whole hours or minutes. */
export function minutesText(ms: number, t: Translate, num: (value: number) => string): string {
  return largestUnitText(Math.ceil(ms / MINUTE), { hour: 'time.hours', min: 'time.minutes' }, t, num)
}
