import {
  NARD_BAR,
  NARD_OFF,
  type NardBoard,
  type NardSide,
  nardBoardKey,
  nardCount,
  nardPoint,
  nardRearmost,
  otherNardSide,
} from './nardBoard'

export interface NardStep {
  /** A point, or 24 for the bar. */
  from: number
  /** A point, or -1 for off the board. */
  to: number
  die: number
  hit: boolean
}

/** `total`: how many dice the side has to play. `forced`: the die it has to play if only one of the two is possible. */
export interface NardMoveRule {
  total: number
  forced: number | null
}

export interface NardPlay {
  board: NardBoard
  steps: NardStep[]
}

export const sameNardStep = (a: NardStep, b: Omit<NardStep, 'hit'>): boolean => a.from === b.from && a.to === b.to && a.die === b.die

/** A double is played four times. */
export const expandDice = (dice: readonly number[]): number[] => (dice[0] === dice[1] ? [...dice, ...dice] : [...dice])

export function removeDie(dice: readonly number[], die: number): number[] {
  const at = dice.indexOf(die)
  return dice.filter((_, i) => i !== at)
}

/** The legal steps with one die, beginning with the rearmost checker. */
export function nardMovesForDie(board: NardBoard, side: NardSide, die: number): NardStep[] {
  const steps: NardStep[] = []
  const rearmost = nardRearmost(board, side)
  for (let i = rearmost; i >= 0; i--) {
    if (i < NARD_BAR && nardCount(board, side, i) <= 0) continue
    const to = i - die
    if (to >= 0) {
      const count = nardCount(board, side, to)
      if (count >= -1) steps.push({ from: i === NARD_BAR ? i : nardPoint(side, i), to: nardPoint(side, to), die, hit: count === -1 })
    } else if (rearmost < 6 && (to === -1 || i === rearmost)) {
      steps.push({ from: nardPoint(side, i), to: NARD_OFF, die, hit: false })
    }
    if (i === NARD_BAR) break
  }
  return steps
}

export function applyNardStep({ pts, bar, off }: NardBoard, side: NardSide, { from, to, hit }: NardStep): NardBoard {
  const checker = side === 0 ? 1 : -1
  const after: NardBoard = { pts: pts.slice(), bar: [bar[0], bar[1]], off: [off[0], off[1]] }
  if (from === NARD_BAR) after.bar[side]--
  else after.pts[from]! -= checker
  if (to === NARD_OFF) {
    after.off[side]++
  } else if (hit) {
    after.bar[otherNardSide(side)]++
    after.pts[to] = checker
  } else {
    after.pts[to]! += checker
  }
  return after
}

/** The highest number of these dice that can be played, in any order. */
export function nardMaxDice(board: NardBoard, side: NardSide, dice: readonly number[]): number {
  let most = 0
  for (const die of new Set(dice)) {
    const left = removeDie(dice, die)
    for (const step of nardMovesForDie(board, side, die)) {
      most = Math.max(most, 1 + (left.length && nardMaxDice(applyNardStep(board, side, step), side, left)))
      if (most === dice.length) return most
    }
  }
  return most
}

export function nardMoveRule(board: NardBoard, side: NardSide, dice: readonly number[]): NardMoveRule {
  const total = nardMaxDice(board, side, expandDice(dice))
  if (total !== 1 || dice[0] === dice[1]) return { total, forced: null }
  const high = Math.max(...dice)
  return { total, forced: nardMovesForDie(board, side, high).length > 0 ? high : Math.min(...dice) }
}

/** The legal next steps. After each of them, the remaining required dice can still be played. */
export function nardNextSteps(board: NardBoard, side: NardSide, left: readonly number[], played: number, rule: NardMoveRule): NardStep[] {
  const needed = rule.total - played
  if (needed <= 0) return []
  return [...new Set(left)]
    .filter((die) => rule.forced === null || die === rule.forced)
    .flatMap((die) => {
      const rest = removeDie(left, die)
      return nardMovesForDie(board, side, die).filter((step) => needed === 1 + nardMaxDice(applyNardStep(board, side, step), side, rest))
    })
}

/** Every position that a roll can lead to, with the first sequence of steps that leads there. */
export function nardSequences(board: NardBoard, side: NardSide, dice: readonly number[]): NardPlay[] {
  const { total, forced } = nardMoveRule(board, side, dice)
  const double = dice[0] === dice[1]
  const plays = new Map<string, NardPlay>()

  function collectPlays({ board, steps }: NardPlay, left: readonly number[], rearmost: number) {
    if (steps.length === total) {
      const key = nardBoardKey(board)
      if (!plays.has(key)) plays.set(key, { board, steps })
      return
    }
    for (const die of new Set(left)) {
      if (forced !== null && die !== forced) continue
      const rest = removeDie(left, die)
      for (const step of nardMovesForDie(board, side, die)) {
        const from = step.from === NARD_BAR ? NARD_BAR : nardPoint(side, step.from)
        // Doubles are only played from the rear forwards, because any other order leads to the same positions.
        if (double && from > rearmost) continue
        collectPlays({ board: applyNardStep(board, side, step), steps: [...steps, step] }, rest, from)
      }
    }
  }
  collectPlays({ board, steps: [] }, expandDice(dice), NARD_BAR)
  return [...plays.values()]
}
