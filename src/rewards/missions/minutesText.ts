import { MINUTE } from '#/lib/time'
import type { Translate } from '#/ui/i18n/hooks'
import { largestUnitText } from '#/ui/text/durations'

/** Formats a remaining time in whole hours or minutes. */
export function minutesText(ms: number, t: Translate, num: (value: number) => string): string {
  return largestUnitText(Math.ceil(ms / MINUTE), { hour: 'time.hours', min: 'time.minutes' }, t, num)
}
