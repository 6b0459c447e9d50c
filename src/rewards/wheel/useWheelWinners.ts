import { useNow } from '#/core/clock/useNow'
import { usePick } from '#/core/i18n/hooks'
import type { Bilingual } from '#/core/i18n/locale'
import { useHasSession } from '#/core/session/tokens'
import { MINUTE } from '#/lib/time'
import { useWheelStore, type WheelWinner } from './wheelStore'

/** Invented winners, shown without an account. */
const DEMO_WINNERS: readonly (Omit<WheelWinner, 'name'> & { name: Bilingual })[] = [
  { name: { fa: 'لیلا', en: 'Leila' }, socket: 0, level: 3, ago: 4 },
  { name: { fa: 'امید', en: 'Omid' }, socket: 2, level: 2, ago: 11 },
  { name: { fa: 'ترانه', en: 'Taraneh' }, socket: 6, level: 4, ago: 26 },
  { name: { fa: 'کاوه', en: 'Kaveh' }, socket: 4, level: 1, ago: 48 },
  { name: { fa: 'شیرین', en: 'Shirin' }, socket: 3, level: 2, ago: 95 },
  { name: { fa: 'بابک', en: 'Babak' }, socket: 5, level: 3, ago: 140 },
]

/** The latest winners. Null: not loaded yet. */
export function useWheelWinners(): readonly WheelWinner[] | null {
  const pick = usePick()
  const winners = useWheelStore((wheel) => wheel.winners)
  const readAt = useWheelStore((wheel) => wheel.winnersAt)
  const now = useNow(MINUTE)
  if (!useHasSession()) return DEMO_WINNERS.map((winner) => ({ ...winner, name: pick(winner.name) }))
  return readAt === null ? null : winners.map((winner) => ({ ...winner, ago: winner.ago + Math.max(0, now - readAt) / MINUTE }))
}
