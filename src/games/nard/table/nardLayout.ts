import { NARD_BAR, NARD_OFF, type NardBoard, type NardPair, type NardSide, nardBoardKey, otherNardSide } from '../rules/nardBoard'
import type { NardStep } from '../rules/nardMoves'

/** A board with individual checkers, so that each move can be animated. Every list begins with the bottom checker. */
export interface NardLayout {
  pts: number[][]
  bar: NardPair<number[]>
  off: NardPair<number[]>
}

/** Side 0's checkers are 0 to 14, side 1's 15 to 29. */
const FIRST_IDS: NardPair = [0, 15]
export const NARD_IDS = Array.from({ length: 30 }, (_, id) => id)
export const checkerSide = (id: number): NardSide => (id < FIRST_IDS[1] ? 0 : 1)

export function nardLayoutOf({ pts, bar, off }: NardBoard): NardLayout {
  const next: NardPair = [...FIRST_IDS]
  const takeIds = (side: NardSide, count: number) => Array.from({ length: count }, () => next[side]++)
  const takeIdsOfBoth = ([light, dark]: NardPair): NardPair<number[]> => [takeIds(0, light), takeIds(1, dark)]
  return { pts: pts.map((count) => takeIds(count > 0 ? 0 : 1, Math.abs(count))), bar: takeIdsOfBoth(bar), off: takeIdsOfBoth(off) }
}

const countIds = ([light, dark]: NardPair<number[]>): NardPair => [light.length, dark.length]

export const nardLayoutBoard = ({ pts, bar, off }: NardLayout): NardBoard => ({
  pts: pts.map((ids) => (ids.length && checkerSide(ids[0]!) === 1 ? -ids.length : ids.length)),
  bar: countIds(bar),
  off: countIds(off),
})

export const sameNardBoard = (a: NardBoard, b: NardBoard): boolean => nardBoardKey(a) === nardBoardKey(b)

/** The layout after a step: the top checker of the source moves to the top of the target. */
export function applyLayoutStep(layout: NardLayout, side: NardSide, { from, to, hit }: NardStep): NardLayout {
  const pts = layout.pts.map((ids) => [...ids])
  const copyLists = (lists: NardPair<number[]>): NardPair<number[]> => [[...lists[0]], [...lists[1]]]
  const [bar, off] = [copyLists(layout.bar), copyLists(layout.off)]
  const moved = (from === NARD_BAR ? bar[side] : pts[from]!).pop()
  // The source is empty, so this step doesn't fit the layout. The next state corrects it.
  if (moved === undefined) return nardLayoutOf(nardLayoutBoard(layout))
  const target = to === NARD_OFF ? off[side] : pts[to]!
  if (hit) bar[otherNardSide(side)].push(...target.splice(-1))
  target.push(moved)
  return { pts, bar, off }
}
