import type { Translate } from '#/ui/i18n/hooks'

/** How long something still takes, in whole hours or minutes. */
export function minutesText(ms: number, t: Translate, num: (value: number) => string): string {
  const minutes = Math.ceil(ms / 60_000)
  return minutes >= 60 ? t('time.hours', { n: num(Math.floor(minutes / 60)) }) : t('time.minutes', { n: num(minutes) })
}
