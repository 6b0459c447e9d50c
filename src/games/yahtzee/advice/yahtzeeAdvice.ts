import {
  allowedBoxes,
  extraYahtzeeBonus,
  faceCounts,
  faceOf,
  openBoxes,
  scoresOn,
  UPPER_TARGET,
  upperSum,
  type YahtzeeBox,
  type YahtzeeCard,
} from '../rules/yahtzeeScore'
import { diceSets, setsWithin } from './diceSets'
import { solveExpected, worthOfKeeping } from './solveExpected'

/** The usual points of each box. Dice are rated by what they score beyond that. */
export const BOX_BASELINES: Record<YahtzeeBox, number> = {
  ones: 1.9,
  twos: 5.3,
  threes: 8.6,
  fours: 12.2,
  fives: 15.7,
  sixes: 19.2,
  three: 21.7,
  four: 13.1,
  house: 22.6,
  small: 29.5,
  large: 32.7,
  yahtzee: 16.9,
  chance: 22,
}

/** The boxes that show a chance while they are open. */
export const ODDS_BOXES = ['three', 'four', 'house', 'small', 'large', 'yahtzee'] as const

interface HoldOption {
  /** One flag per die, in the order of the dice. */
  held: boolean[]
  /** The expected value of this hold. */
  ev: number
}

export interface YahtzeeAdvice {
  held: boolean[]
  /** The box to fill now; null to throw again. */
  box: YahtzeeBox | null
}

/** Rates boxes for dice on a card. Whatever doesn't depend on the dice is calculated once. */
function createBoxRater(card: YahtzeeCard): (dice: readonly number[]) => (box: YahtzeeBox) => number {
  const upper = upperSum(card)
  const expected = openBoxes(card).reduce((sum, box) => sum + 3 * faceOf(box), 0)
  return (dice) => {
    const scores = scoresOn(card, dice)
    const bonus = extraYahtzeeBonus(card, dice)
    return (box) => {
      const score = scores[box]
      const worth = score + bonus - BOX_BASELINES[box]
      const face = faceOf(box)
      if (face === 0 || upper >= UPPER_TARGET) return worth
      if (upper + score >= UPPER_TARGET) return worth + 31.5
      return upper + expected >= 57 ? worth + (score - 3 * face) * 0.55 : worth
    }
  }
}

/** The value of writing the dice into a box, including its share of the upper bonus. */
export const boxValue = (box: YahtzeeBox, dice: readonly number[], card: YahtzeeCard): number => createBoxRater(card)(dice)(box)

/** The best box that accepts the dice. The card must have an open one. */
export function bestBox(card: YahtzeeCard, dice: readonly number[]): YahtzeeBox {
  const valueOfBox = (box: YahtzeeBox) => boxValue(box, dice, card)
  return allowedBoxes(card, dice).reduce((best, box) => (valueOfBox(box) > valueOfBox(best) ? box : best))
}

/** Returns flags that hold these faces, using the leftmost dice of each face. */
export function keepToHeld(dice: readonly number[], keep: readonly number[]): boolean[] {
  const left = faceCounts(keep)
  return dice.map((face) => left[face]!-- > 0)
}

/** All possible holds of the dice, the best first. */
export function holdOptions(card: YahtzeeCard, dice: readonly number[], throwsLeft: number): HoldOption[] {
  const rateFor = createBoxRater(card)
  const bestBoxValue = (hand: readonly number[]) => Math.max(...allowedBoxes(card, hand).map(rateFor(hand)))
  if (throwsLeft <= 0) return [{ held: dice.map(() => true), ev: bestBoxValue(dice) }]
  const after = solveExpected(bestBoxValue, throwsLeft - 1)
  return setsWithin(faceCounts(dice))
    .map((keep) => ({ held: keepToHeld(dice, keep), ev: worthOfKeeping(diceSets().placeOf(keep), after) }))
    .sort((a, b) => b.ev - a.ev)
}

export function yahtzeeAdvice(card: YahtzeeCard, dice: readonly number[], throwsLeft: number): YahtzeeAdvice {
  const { held } = holdOptions(card, dice, throwsLeft)[0]!
  return { held, box: held.every(Boolean) ? bestBox(card, dice) : null }
}

/** For each open box of `ODDS_BOXES`: the chance to score in it this round, if the user plays only for this box. */
export function boxOdds(card: YahtzeeCard, dice: readonly number[], throwsLeft: number): Partial<Record<YahtzeeBox, number>> {
  const { dice: sets, placeOf } = diceSets()
  const scores = sets.map((set) => scoresOn(card, set))
  const keeps = throwsLeft > 0 ? setsWithin(faceCounts(dice)).map(placeOf) : [placeOf(dice)]
  const odds: Partial<Record<YahtzeeBox, number>> = {}
  for (const box of ODDS_BOXES) {
    if (card[box] !== undefined) continue
    const after = solveExpected((_, place) => (scores[place]![box] > 0 ? 1 : 0), throwsLeft - 1)
    odds[box] = Math.min(1, Math.max(...keeps.map((set) => worthOfKeeping(set, after))))
  }
  return odds
}
