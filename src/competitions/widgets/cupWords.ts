/*
 * Finds the words for a cup: its name by game and kind, and its clock by status. The clock passes
 * the time to the cup's start or end through the time formatter, which picks a single unit.
 */
import type { Translate } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { cupStatus } from '#/core/rules/cups'
import type { Cup } from '../cups/cup'

/**
 * A game that isn't listed here gets the general title from cupNameKey.
 */
const CUP_NAMES = {
  quiz: { evening: 'cup.name.quiz.evening', weekly: 'cup.name.quiz.weekly' },
  monch: { evening: 'cup.name.monch2.evening', weekly: 'cup.name.monch2.weekly' },
  monch2: { evening: 'cup.name.monch2.evening', weekly: 'cup.name.monch2.weekly' },
  football: { evening: 'cup.name.football.evening', weekly: 'cup.name.football.weekly' },
} as const satisfies Record<string, Record<'evening' | 'weekly', TextKey>>

export const cupNameKey = (game: string, kind: 'evening' | 'weekly'): TextKey =>
  CUP_NAMES[game as keyof typeof CUP_NAMES]?.[kind] ?? 'cup.title'

/** "3 days", "5 hours", below two hours "67 min", and in the last minute seconds. */
export function formatCupTimeLeft(ms: number, num: (value: number) => string, t: Translate): string {
  // A moment that has passed gives 0 seconds, never a negative time. Larger units are rounded
  // down: 119 minutes stay minutes, 120 become 2 hours, and 47 hours become 1 day.
  const seconds = Math.max(0, Math.round(ms / 1000))
  const minutes = Math.floor(seconds / 60)
  const hours = Math.floor(minutes / 60)
  if (hours >= 24) return t('cup.time.d', { n: num(Math.floor(hours / 24)) })
  if (hours >= 2) return t('cup.time.h', { n: num(hours) })
  return minutes ? t('cup.time.m', { n: num(minutes) }) : t('cup.time.s', { n: num(seconds) })
}

/** How long a cup is still open, or when it starts. */
export function formatCupClock(cup: Cup, now: number, num: (value: number) => string, t: Translate): string {
  const formatTimeTo = (at: number) => ({ time: formatCupTimeLeft(at - now, num, t) })
  // Holds functions, so that only the text for the current status is built.
  return {
    open: () => t('cup.left', formatTimeTo(cup.endsAt)),
    upcoming: () => t('cup.startsIn', formatTimeTo(cup.startsAt)),
    judging: () => t('cup.judging'),
    done: () => t('cup.over'),
  }[cupStatus(cup, now)]()
}
