import { cellCenter, LUDO_HOME, LUDO_YARD, ludoCell, ludoYardSlots } from '../rules/ludoGrid'
import { movablePawns } from '../rules/ludoRules'
import { type LudoState, ludoSeatToMove } from '../rules/ludoState'
import type { BoardPoint, LudoTheme } from '../stall/ludoThemes'
import { pawnKey } from './ludoMotion'

export interface PlacedPawn {
  key: string
  seat: number
  pawn: number
  /** Position of its base, as fractions of the rotated board. */
  u: number
  v: number
  progress: number
  movable: boolean
  inYard: boolean
  /** Number of pawns on this field, only for the last of them. 0 for all others, and for a single pawn. */
  stack: number
}

/** Rotates a point of the board clockwise by this number of quarter turns. */
export function turnPoint([u, v]: BoardPoint, turns: number): BoardPoint {
  let point: BoardPoint = [u, v]
  for (let turn = 0; turn < turns; turn++) point = [1 - point[1], point[0]]
  return point
}

/** Distance of finished pawns from the board's centre. Each colour is on the side from which it came. */
const HOME_REACH = 0.03

function pointOf(theme: LudoTheme, seat: number, pawn: number, progress: number): BoardPoint {
  if (progress === LUDO_YARD) {
    const slots = theme.slots?.[seat] ?? ludoYardSlots(seat)
    return slots[pawn % slots.length]!
  }
  const [u, v] = cellCenter(ludoCell(seat, progress)!)
  if (progress !== LUDO_HOME) return [u, v]
  const angle = ((seat * 90 + 180) * Math.PI) / 180
  return [u + HOME_REACH * Math.cos(angle), v + HOME_REACH * Math.sin(angle)]
}

/** How far touches reach from the middle of a pawn's field, in fields. Upwards, they reach to the pawn's head. */
const REACH = { up: 2, aside: 0.95, down: 0.95 }
/** Upwards if another pawn is there: just not as far as the field that is two fields higher. */
const UP_TO_NEXT = 1.45

/**
 * The area in which touches select a pawn, as a CSS inset of its field. Movable pawns side by side share the space between them. A pawn that
 * covers the one above it gets the touches on its own figure.
 */
export function touchArea({ u, v }: Pick<PlacedPawn, 'u' | 'v'>, movable: readonly PlacedPawn[]): string {
  let { up, aside: left, aside: right } = REACH
  for (const other of movable) {
    const across = (other.u - u) * 15
    const above = (v - other.v) * 15
    if (Math.abs(across) > 0.5 && Math.abs(above) < 1.5) {
      if (across > 0) right = Math.min(right, across / 2)
      else left = Math.min(left, -across / 2)
    } else if (Math.abs(across) < 1.5 && above > 0.5 && above < 2.5) up = UP_TO_NEXT
  }
  return [up, right, REACH.down, left].map((reach) => `${((0.5 - reach) * 100).toFixed()}%`).join(' ')
}

/** Positions of all pawns, seat by seat. Pawns on the same field are slightly offset. `walker`: the key of a pawn that hasn't arrived yet. */
export function placePawns(state: LudoState, theme: LudoTheme, spin = 0, walker?: string): PlacedPawn[] {
  const movable = movablePawns(state)
  const toMove = ludoSeatToMove(state)
  const lastAt = new Map<string, { pawn: PlacedPawn; count: number }>()
  return state.progress.flatMap((pawns, seat) =>
    pawns.map((progress, pawn) => {
      const [u, v] = turnPoint(pointOf(theme, seat, pawn, progress), spin)
      const placed: PlacedPawn = {
        key: pawnKey(seat, pawn),
        seat,
        pawn,
        progress,
        u,
        v,
        inYard: progress === LUDO_YARD,
        stack: 0,
        movable: seat === toMove && movable.includes(pawn),
      }
      if (placed.inYard || placed.key === walker) return placed
      const spot = `${u.toFixed(4)},${v.toFixed(4)}`
      const before = lastAt.get(spot)
      const count = (before?.count ?? 0) + 1
      if (before) {
        before.pawn.stack = 0
        placed.stack = count
        placed.u += 0.006 * before.count
        placed.v -= 0.009 * before.count
      }
      lastAt.set(spot, { pawn: placed, count })
      return placed
    }),
  )
}
