import { NARD_BAR, type NardSide, nardPoint } from '../rules/nardBoard'
import { checkerSide, NARD_IDS, type NardLayout } from './nardLayout'

/** Dimensions of the board. One unit is the width of a checker with its spacing. */
export const NARD_GEOMETRY = {
  width: 14.41,
  height: 12.54,
  frame: 0.32,
  /** The width of each half of the board. */
  field: 6,
  bar: 0.95,
  barX: 6.795,
  trayX: 13.68,
  checker: 0.9,
  /** The thickness of a checker, as seen when it stands on its edge in a tray. */
  edge: 0.24,
} as const
const { width, height, frame, field, bar, barX, trayX, checker, edge } = NARD_GEOMETRY

const RIGHT_FIELD = frame + field + bar
const TRAY = RIGHT_FIELD + field
/** The distance of a stack's first checker from the edge of the board. */
const FIRST = 0.77
/** The distance between the first and the last checker of a stack of more than five. */
const STACK = 4.2

/** The centre of a column, from 0 at the left to 11 at the right. */
export const columnX = (column: number): number => (column < 6 ? frame : frame + bar) + column + 0.5

interface NardSlot {
  top: boolean
  column: number
}

/** Where a player sees a point. Their home is always at the bottom right. */
export function pointSlot(point: number, me: NardSide): NardSlot {
  const ownPoint = nardPoint(me, point)
  return ownPoint < 12 ? { top: false, column: 11 - ownPoint } : { top: true, column: ownPoint - 12 }
}

export const slotPoint = ({ top, column }: NardSlot, me: NardSide): number => nardPoint(me, top ? column + 12 : 11 - column)

/** The vertical position of the checker at `index`, from 0, in a stack of `count`. */
export function stackY(top: boolean, index: number, count: number): number {
  const away = FIRST + index * (count > 5 ? STACK / (count - 1) : checker)
  return top ? away : height - away
}

interface CheckerPlace {
  x: number
  y: number
  /** Checkers with a higher value cover those with a lower one. */
  z: number
  /** Whether the checker stands on its edge in a tray. */
  onEdge: boolean
}

/** The positions of all checkers, by id. */
export function layoutPositions({ pts, bar: hit, off }: NardLayout, me: NardSide): CheckerPlace[] {
  const places: CheckerPlace[] = Array(NARD_IDS.length)
  for (const [point, ids] of pts.entries()) {
    const { top, column } = pointSlot(point, me)
    for (const [k, id] of ids.entries()) places[id] = { x: columnX(column), y: stackY(top, k, ids.length), z: k, onEdge: false }
  }
  for (const ids of hit)
    for (const [k, id] of ids.entries()) {
      const away = 1.3 + k * Math.min(0.72, 3.2 / ids.length)
      places[id] = { x: barX, y: height / 2 + (checkerSide(id) === me ? away : -away), z: 20 + k, onEdge: false }
    }
  for (const ids of off)
    for (const [k, id] of ids.entries()) {
      const away = 0.44 + edge * k
      places[id] = { x: trayX, y: checkerSide(id) === me ? height - away : away, z: k, onEdge: true }
    }
  return places
}

/** A place on the board: a point, 24 for the bar, or a tray. */
export type NardPlace = number | 'tray'

export function nardHitTest(x: number, y: number, me: NardSide): NardPlace {
  if (x >= TRAY && x <= width) return 'tray'
  if (x >= frame + field && x < RIGHT_FIELD) return NARD_BAR
  const column = x < RIGHT_FIELD ? Math.max(0, Math.floor(x - frame)) : 6 + Math.min(5, Math.floor(x - RIGHT_FIELD))
  return slotPoint({ top: y < height / 2, column }, me)
}
