import type { Locale } from '#/core/i18n/locale'
import { formatDay } from '#/core/text/dates'
import { ACTIVITY_GROUPS, type ActivityEntry } from '#/people/activityLog'

export const ACTIVITY_FILTERS = ['all', 'people', 'posts', 'comments'] as const
export type ActivityFilter = (typeof ACTIVITY_FILTERS)[number]

/** Groups the activities by day, the newest first. People whom the user has passed on have their own screen. */
export function activityByDay(
  entries: readonly ActivityEntry[],
  filter: ActivityFilter,
  locale: Locale,
): { day: string; entries: ActivityEntry[] }[] {
  const days: { day: string; entries: ActivityEntry[] }[] = []
  for (const entry of entries) {
    if (entry.kind === 'profile.pass' || (filter !== 'all' && ACTIVITY_GROUPS[entry.kind] !== filter)) continue
    const day = formatDay(entry.at, locale)
    if (days.at(-1)?.day === day) days.at(-1)!.entries.push(entry)
    else days.push({ day, entries: [entry] })
  }
  return days
}
