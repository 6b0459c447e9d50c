import { type NardBoard, type NardSide, otherNardSide, pipCount } from '../rules/nardBoard'
import { type NardStep, nardSequences } from '../rules/nardMoves'
import { isNardRace, nardEvaluate, nardWinChance } from './nardEvaluate'

export type NardLevel = 'easy' | 'normal' | 'hard'

/** `best`: how often a level plays the best move. `within`: how much worse its other moves may be. */
const SLIPS = { easy: { best: 0.55, within: 14 }, normal: { best: 0.8, within: 4 } }

/** The steps that the bot plays; none if it can't move. */
export function nardBotMove(
  board: NardBoard,
  side: NardSide,
  dice: readonly number[],
  level: NardLevel,
  random: () => number = Math.random,
): NardStep[] {
  const plays = nardSequences(board, side, dice)
    .map((play) => ({ steps: play.steps, worth: nardEvaluate(play.board, side) }))
    .sort((a, b) => b.worth - a.worth)
  const best = plays[0]!
  if (level === 'hard' || plays.length === 1) return best.steps

  const slips = SLIPS[level]
  const others = plays.filter((play) => play !== best && play.worth >= best.worth - slips.within)
  if (random() < slips.best || others.length === 0) return best.steps
  return others[Math.floor(random() * others.length)]!.steps
}

export function botShouldDouble(board: NardBoard, side: NardSide): boolean {
  const opponent = otherNardSide(side)
  const ripe = isNardRace(board) || pipCount(board, side) + pipCount(board, opponent) < 290 || board.bar[opponent] > 0
  const chance = nardWinChance(board, side, side)
  return ripe && chance > 0.7 && chance < 0.86
}

export const botTakes = (board: NardBoard, side: NardSide): boolean => nardWinChance(board, side, otherNardSide(side)) > 0.24
