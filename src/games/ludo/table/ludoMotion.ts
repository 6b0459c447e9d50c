import { LUDO_YARD, type LudoCell, ludoCell } from '../rules/ludoGrid'
import type { LudoEvent } from '../rules/ludoRules'
import type { LudoState } from '../rules/ludoState'

/** Duration of a pawn's step to the next cell, in ms. */
export const STEP_MS = 150

/** The key of a pawn, from its seat and its index within the seat. */
export const pawnKey = (seat: number, pawn: number): string => `${seat}:${pawn}`

/** The movements between two states of the board. */
export interface LudoMotion {
  /** The moving pawn, with all cells from its old to its new place. */
  walk: { key: string; seat: number; cells: LudoCell[] } | null
  /** Captured pawns, which stay in place until the moving pawn lands. */
  taken: { key: string; seat: number; cell: LudoCell }[]
  /** Pawns that have left the yard. They appear on their start without passing other cells. */
  entered: string[]
}

/** Returns null if no pawn has moved, so that a running animation continues. */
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

/** Number of steps in the animation of a move. Leaving the yard counts as one. */
export const stepsOf = (events: readonly LudoEvent[]): number => {
  const move = events.find((event) => event.t === 'move')
  return move ? Math.max(1, move.to - Math.max(0, move.from)) : 0
}
