export const UPPER_BOXES = ['ones', 'twos', 'threes', 'fours', 'fives', 'sixes'] as const
export const LOWER_BOXES = ['three', 'four', 'house', 'small', 'large', 'yahtzee', 'chance'] as const
export const YAHTZEE_BOXES = [...UPPER_BOXES, ...LOWER_BOXES] as const

type UpperBox = (typeof UPPER_BOXES)[number]
export type YahtzeeBox = (typeof YAHTZEE_BOXES)[number]
/** The points in each filled box. A missing box is open. */
export type YahtzeeCard = Partial<Record<YahtzeeBox, number>>

export const UPPER_TARGET = 63
export const UPPER_BONUS = 35
const EXTRA_YAHTZEE = 100

/** How many dice show each face, by face. Index 0 is always 0. */
export function faceCounts(dice: readonly number[]): number[] {
  const counts = [0, 0, 0, 0, 0, 0, 0]
  for (const face of dice) counts[face]!++
  return counts
}

export const diceSum = (dice: readonly number[]): number => dice.reduce((sum, face) => sum + face, 0)

export const isYahtzee = (dice: readonly number[]): boolean => dice.length === 5 && dice.every((face) => face === dice[0])

/** The length of the longest sequence of consecutive faces. */
export function longestRun(counts: readonly number[]): number {
  let longest = 0
  let run = 0
  for (const count of counts) {
    run = count > 0 ? run + 1 : 0
    if (run > longest) longest = run
  }
  return longest
}

/** The face that an upper box counts; 0 for a lower box. */
export const faceOf = (box: YahtzeeBox): number => (UPPER_BOXES as readonly string[]).indexOf(box) + 1

export const isUpperBox = (box: YahtzeeBox): box is UpperBox => faceOf(box) > 0

/** The points of the dice in each box, without the joker rule. */
function plainScores(dice: readonly number[]): Record<YahtzeeBox, number> {
  const counts = faceCounts(dice)
  const sum = diceSum(dice)
  const most = Math.max(...counts)
  const run = longestRun(counts)
  return {
    ones: counts[1]!,
    twos: 2 * counts[2]!,
    threes: 3 * counts[3]!,
    fours: 4 * counts[4]!,
    fives: 5 * counts[5]!,
    sixes: 6 * counts[6]!,
    three: most >= 3 ? sum : 0,
    four: most >= 4 ? sum : 0,
    house: most === 3 && counts.includes(2) ? 25 : 0,
    small: run >= 4 ? 30 : 0,
    large: run >= 5 ? 40 : 0,
    yahtzee: most === 5 ? 50 : 0,
    chance: sum,
  }
}

export const openBoxes = (card: YahtzeeCard): YahtzeeBox[] => YAHTZEE_BOXES.filter((box) => card[box] === undefined)

/** Once the yahtzee box is filled, even if it was scratched, every further yahtzee is a joker. */
export const jokerActive = (card: YahtzeeCard, dice: readonly number[]): boolean => card.yahtzee !== undefined && isYahtzee(dice)

/** The boxes that accept the dice. A joker has to go to its own upper box, otherwise to a lower one, otherwise anywhere. */
export function allowedBoxes(card: YahtzeeCard, dice: readonly number[]): YahtzeeBox[] {
  const open = openBoxes(card)
  if (!jokerActive(card, dice)) return open
  const upperBox = UPPER_BOXES[dice[0]! - 1]!
  if (open.includes(upperBox)) return [upperBox]
  const lower = open.filter((box) => !isUpperBox(box))
  return lower.length > 0 ? lower : open
}

/** The points of the dice in each box, including the joker rule. */
export const scoresOn = (card: YahtzeeCard, dice: readonly number[]): Record<YahtzeeBox, number> =>
  jokerActive(card, dice) ? { ...plainScores(dice), house: 25, small: 30, large: 40 } : plainScores(dice)

export const scoreBox = (box: YahtzeeBox, dice: readonly number[], card: YahtzeeCard): number => scoresOn(card, dice)[box]

/** The bonus for a further yahtzee, in addition to its box. There is none if the yahtzee box was scratched. */
export const extraYahtzeeBonus = (card: YahtzeeCard, dice: readonly number[]): number =>
  card.yahtzee === 50 && isYahtzee(dice) ? EXTRA_YAHTZEE : 0

interface YahtzeeFill {
  card: YahtzeeCard
  /** Extra yahtzees so far. */
  yb: number
  points: number
  bonus: number
}

/** Writes the dice into a box. Throws if the box doesn't accept them. */
export function applyScore(card: YahtzeeCard, yb: number, box: YahtzeeBox, dice: readonly number[]): YahtzeeFill {
  if (!allowedBoxes(card, dice).includes(box)) throw new Error(`illegal box ${box}`)
  const points = scoreBox(box, dice, card)
  const bonus = extraYahtzeeBonus(card, dice)
  return { card: { ...card, [box]: points }, yb: yb + (bonus > 0 ? 1 : 0), points, bonus }
}

interface YahtzeeTotals {
  upper: number
  upperBonus: number
  lower: number
  yahtzeeBonus: number
  total: number
}

const sumBoxes = (card: YahtzeeCard, boxes: readonly YahtzeeBox[]) => boxes.reduce((sum, box) => sum + (card[box] ?? 0), 0)
export const upperSum = (card: YahtzeeCard): number => sumBoxes(card, UPPER_BOXES)

export function cardTotals(card: YahtzeeCard, yb: number): YahtzeeTotals {
  const upper = upperSum(card)
  const upperBonus = upper >= UPPER_TARGET ? UPPER_BONUS : 0
  const lower = sumBoxes(card, LOWER_BOXES)
  const yahtzeeBonus = yb * EXTRA_YAHTZEE
  return { upper, upperBonus, lower, yahtzeeBonus, total: upper + upperBonus + lower + yahtzeeBonus }
}

/** The points that a row shows before it is filled; null if the box doesn't accept the dice. */
export const scorePreview = (card: YahtzeeCard, dice: readonly number[] | null, box: YahtzeeBox): number | null =>
  dice && allowedBoxes(card, dice).includes(box) ? scoreBox(box, dice, card) : null

/** The log entry of a completed round. */
export interface ScoredRound {
  /** From 0. */
  r: number
  box: YahtzeeBox
  pts: number
  bonus: number
}

/** The card before a round. */
export function cardBefore(log: readonly ScoredRound[], round: number): { card: YahtzeeCard; yb: number } {
  const rounds = log.filter(({ r }) => r < round)
  return {
    card: Object.fromEntries(rounds.map(({ box, pts }) => [box, pts])),
    yb: rounds.filter(({ bonus }) => bonus > 0).length,
  }
}

export function roundsTotal(log: readonly ScoredRound[], round: number): number {
  const { card, yb } = cardBefore(log, round)
  return cardTotals(card, yb).total
}
