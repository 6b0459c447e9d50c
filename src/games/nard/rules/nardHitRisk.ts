import { type NardBoard, type NardSide, nardCount, nardPoint, otherNardSide } from './nardBoard'
import { expandDice } from './nardMoves'

/** The 21 different rolls, and how many of the 36 possible ones each stands for. */
export const NARD_ROLLS = [1, 2, 3, 4, 5, 6].flatMap((low) =>
  [1, 2, 3, 4, 5, 6].filter((high) => high >= low).map((high) => ({ dice: [low, high], weight: low === high ? 1 : 2 })),
)

/** How many of the 36 rolls let the opponent hit each single checker of a side, by board point. */
export function nardHitRisk(board: NardBoard, side: NardSide): Map<number, number> {
  const risk = new Map<number, number>()
  for (let point = 0; point < 24; point++) if (nardCount(board, side, nardPoint(side, point)) === 1) risk.set(point, 0)
  if (risk.size === 0) return risk

  const hitter = otherNardSide(side)
  for (const { dice, weight } of NARD_ROLLS) {
    const all = expandDice(dice)
    const hits = new Set([...hitsOf(board, hitter, all), ...hitsOf(board, hitter, [...all].reverse())])
    for (const i of hits) {
      const point = nardPoint(hitter, i)
      risk.set(point, risk.get(point)! + weight)
    }
  }
  return risk
}

/**
 * Returns the points, in the hitter's own numbering, that it can hit with all or only the first of the dice, played in this order. Once the
 * bar is empty, no checker's path depends on the others, so each is followed alone.
 */
function hitsOf(board: NardBoard, hitter: NardSide, dice: readonly number[]): number[] {
  const hits: number[] = []
  const tryLanding = (i: number) => {
    const count = nardCount(board, hitter, i)
    if (count === -1) hits.push(i)
    return count >= -1
  }
  const waiting = board.bar[hitter]
  const entries = dice.slice(0, waiting).map((die) => 24 - die)
  for (const entry of entries) if (!tryLanding(entry)) return hits

  const left = dice.slice(waiting)
  for (let start = 0; start < 24; start++) {
    if (nardCount(board, hitter, start) <= 0 && !entries.includes(start)) continue
    let at = start
    for (const die of left) {
      at -= die
      if (at < 0 || !tryLanding(at)) break
    }
  }
  return hits
}
