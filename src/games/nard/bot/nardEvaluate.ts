import {
  NARD_CHECKERS,
  type NardBoard,
  type NardSide,
  nardAllHome,
  nardCount,
  nardRearmost,
  otherNardSide,
  pipCount,
} from '../rules/nardBoard'

/** The value of holding each point, by a side's own numbering from 0 to 23. */
// biome-ignore format: home, outfields, the opponent's home
export const NARD_POINT_WEIGHTS = [
  1.5, 2.2, 3.2, 4.4, 5.2, 5.8,
  4.4, 2.6, 1.6, 1, 0.8, 0.6, 0.4, 0.3, 0.3, 0.3, 0.3, 0.6,
  2.8, 2.6, 2.2, 1.8, 1.6, 1.4,
]

export const logistic = (x: number): number => 1 / (1 + Math.exp(-x))

/** The sides have passed each other, so neither can be hit any more. */
export const isNardRace = (board: NardBoard): boolean => nardRearmost(board, 0) + nardRearmost(board, 1) < 23

export function homePointCount(board: NardBoard, side: NardSide): number {
  let made = 0
  for (let i = 0; i < 6; i++) if (nardCount(board, side, i) >= 2) made++
  return made
}

/** The length of the longest run of held points. */
export function longestPrime(board: NardBoard, side: NardSide): number {
  let longest = 0
  let run = 0
  for (let i = 0; i < 24; i++) {
    run = nardCount(board, side, i) >= 2 ? run + 1 : 0
    if (run > longest) longest = run
  }
  return longest
}

/** The expected cost of hits on a side's single checkers. */
export function blotExposure(board: NardBoard, side: NardSide): number {
  let danger = 0
  for (let i = 0; i < 24; i++) {
    if (nardCount(board, side, i) !== 1) continue
    let direct = 0
    let indirect = 0
    // Point -1 stands for the opponent's bar.
    for (let away = 1; away <= Math.min(12, i + 1); away++) {
      const shooter = i === away - 1 ? board.bar[otherNardSide(side)] > 0 : nardCount(board, side, i - away) < 0
      if (shooter && away <= 6) direct++
      else if (shooter) indirect++
    }
    if (direct + indirect === 0) continue
    const chance = Math.min(0.95, (direct && 11 + (direct - 1) * 5) / 36 + (3 / 36) * indirect)
    const lostPips = 24 - i
    danger += chance * (lostPips * 0.9 + 4)
  }
  return danger
}

/** Rates a position for a side; higher is better. */
export function nardEvaluate(board: NardBoard, side: NardSide): number {
  if (board.off[side] === NARD_CHECKERS) return 10_000
  return isNardRace(board) ? raceScore(board, side) : contactScore(board, side)
}

function raceScore(board: NardBoard, side: NardSide): number {
  const pipsToGo = (each: NardSide) => pipCount(board, each) + wastedPips(board, each)
  return pipsToGo(otherNardSide(side)) - pipsToGo(side) + board.off[side] * 1.5
}

/** The pips that stacks and gaps in the home board will waste when bearing off. */
function wastedPips(board: NardBoard, side: NardSide): number {
  const home = nardAllHome(board, side)
  let waste = 0
  for (let i = 0; i < 6; i++) {
    const count = nardCount(board, side, i)
    if (count > 2) waste += (count - 2) * (i < 2 ? 1.2 : 0.4)
    if (count <= 0 && home) waste += 0.6
  }
  return waste
}

function contactScore(board: NardBoard, side: NardSide): number {
  const opponent = otherNardSide(side)
  let worth = pipCount(board, opponent) - pipCount(board, side)
  for (let i = 0; i < 24; i++) {
    const count = nardCount(board, side, i)
    if (count >= 2) worth += NARD_POINT_WEIGHTS[i]! * 1.6
    if (count > 4) worth -= (count - 4) * 1.2
  }
  const prime = longestPrime(board, side)
  if (prime >= 3) worth += prime * prime * 0.9
  worth += homePointCount(board, side) * (board.bar[opponent] > 0 ? 3.2 : 1.2) + board.bar[opponent] * 6
  const against = longestPrime(board, opponent)
  if (against >= 3) worth -= against * against * 0.6
  worth -= homePointCount(board, opponent) * (board.bar[side] > 0 ? 3.2 : 0.8) + board.bar[side] * 6
  worth -= blotExposure(board, side) * 0.9
  for (let i = 18; i < 24; i++) if (nardCount(board, side, i) === 1) worth -= 2.5
  return worth + board.off[side]
}

/** The probability, from 0 to 1, that a side wins the game if `onRoll` rolls next. */
export function nardWinChance(board: NardBoard, side: NardSide, onRoll: NardSide): number {
  const opponent = otherNardSide(side)
  if (board.off[side] === NARD_CHECKERS) return 1
  if (board.off[opponent] === NARD_CHECKERS) return 0
  const chance = rollerChance(board, onRoll)
  return side === onRoll ? chance : 1 - chance
}

function rollerChance(board: NardBoard, roller: NardSide): number {
  const other = otherNardSide(roller)
  if (!isNardRace(board)) return logistic(0.038 * (nardEvaluate(board, roller) - nardEvaluate(board, other)) + 0.45)
  const [own, theirs] = [pipCount(board, roller), pipCount(board, other)]
  return logistic((1.23 * (theirs - own)) / Math.sqrt(Math.max(20, own + theirs)) + 0.69)
}
