import type { TextKey } from '#/core/i18n/translate'
import { LUDO_HOME, LUDO_RING, LUDO_START, LUDO_YARD, ludoRingSquare } from '../rules/ludoGrid'

/**
 * Describes a pawn's position for screen readers. The ring's fields have the same numbers for all seats, counted from the user's own start.
 */
export function pawnPlace(seat: number, progress: number, me: number): { key: TextKey; n: number } {
  if (progress === LUDO_YARD) return { key: 'ludo.at.yard', n: 0 }
  if (progress === LUDO_HOME) return { key: 'ludo.at.home', n: 0 }
  const square = ludoRingSquare(seat, progress)
  if (square === null) return { key: 'ludo.at.lane', n: LUDO_HOME - progress }
  return { key: 'ludo.at.field', n: ((square - LUDO_START[me]! + LUDO_RING.length) % LUDO_RING.length) + 1 }
}
