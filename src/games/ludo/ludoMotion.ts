import { LUDO_YARD, type LudoCell, ludoCell } from './ludoGrid'
import type { LudoEvent } from './ludoRules'
import type { LudoState } from './ludoState'

/** From one cell to the next. */
export const STEP_MS = 150

/** A pawn by its seat and its place in that seat's list. */
export const pawnKey = (seat: number, pawn: number): string => `${seat}:${pawn}`

/** What moves between two states of the board. */
export interface LudoMotion {
  /** The pawn that walks, with the cells from where it stands to where it goes. */
  walk: { key: string; seat: number; cells: LudoCell[] } | null
  /** Pawns that are sent home: they stay where they are until the walker lands on them. */
  taken: { key: string; seat: number; cell: LudoCell }[]
  /** Pawns that came out of the yard: they are put on their start, and don't walk. */
  entered: string[]
}

/** Null where every pawn stays: what moves then moves on. */
export function motionBetween(before: LudoState, after: LudoState): LudoMotion | null {
  const motion: LudoMotion = { walk: null, taken: [], entered: [] }
  let moved = false
  after.progress.forEach((pawns, seat) => {
    pawns.forEach((to, pawn) => {
      const from = before.progress[seat]?.[pawn]
      if (from === undefined || from === to) return
      moved = true
      const key = pawnKey(seat, pawn)
      if (to === LUDO_YARD) motion.taken.push({ key, seat, cell: ludoCell(seat, from)! })
      else if (from === LUDO_YARD) motion.entered.push(key)
      else if (to > from) motion.walk = { key, seat, cells: cellsBetween(seat, from, to) }
    })
  })
  return moved ? motion : null
}

const cellsBetween = (seat: number, from: number, to: number): LudoCell[] =>
  Array.from({ length: to - from + 1 }, (_, k) => ludoCell(seat, from + k)!)

/** How long a pawn is on its way: leaving the yard counts as one step. */
export const stepsOf = (events: readonly LudoEvent[]): number => {
  const move = events.find((event) => event.t === 'move')
  return move ? Math.max(1, move.to - Math.max(0, move.from)) : 0
}
