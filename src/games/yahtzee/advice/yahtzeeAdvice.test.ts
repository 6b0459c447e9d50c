import { describe, expect, test } from 'vitest'
import { mulberry32 } from '#/lib/mulberry32'
import { applyScore, cardTotals, scoreBox, type YahtzeeBox, type YahtzeeCard } from '../rules/yahtzeeScore'
import { diceSets } from './diceSets'
import { solveExpected, worthOfKeeping } from './solveExpected'
import { BOX_BASELINES, bestBox, boxOdds, boxValue, holdOptions, keepToHeld, yahtzeeAdvice } from './yahtzeeAdvice'

const upTo15: YahtzeeCard = { ones: 3, twos: 6, threes: 9, fours: 12, fives: 15 }
const marks = (held: boolean[]) => held.map((is) => (is ? 'x' : '.')).join('')
/** A card where all boxes except these are filled. */
const only = (...open: YahtzeeBox[]): YahtzeeCard =>
  Object.fromEntries((Object.keys(BOX_BASELINES) as YahtzeeBox[]).filter((box) => !open.includes(box)).map((box) => [box, 0]))

describe('three throws for one box', () => {
  const fromNothing = (worth: (hand: readonly number[]) => number) => worthOfKeeping(diceSets().placeOf([]), solveExpected(worth, 2))

  test.each<[box: YahtzeeBox, chance: number]>([
    ['yahtzee', 0.046029],
    ['large', 0.2611],
    ['small', 0.61544],
  ])('the chance of %s', (box, chance) => {
    expect(fromNothing((hand) => (scoreBox(box, hand, {}) > 0 ? 1 : 0))).toBeCloseTo(chance, 5)
  })

  test.each<[box: YahtzeeBox, points: number]>([
    ['ones', 5 * (1 - (5 / 6) ** 3)],
    ['sixes', 30 * (1 - (5 / 6) ** 3)],
    ['three', 15.19],
    ['four', 5.61],
    ['chance', 5 * (14 / 3)],
  ])('the points of %s', (box, points) => expect(fromNothing((hand) => scoreBox(box, hand, {}))).toBeCloseTo(points, 2))
})

test.each<[dice: number[], card: YahtzeeCard, box: YahtzeeBox, value: number]>([
  [[6, 6, 6, 6, 6], {}, 'yahtzee', 33.1],
  [[6, 6, 6, 6, 6], {}, 'sixes', 17.4],
  [[6, 6, 6, 6, 6], {}, 'ones', -3.55],
  [[6, 6, 6, 6, 6], { yahtzee: 50 }, 'sixes', 117.4],
  [[6, 6, 6, 1, 2], upTo15, 'sixes', 30.3],
  [[5, 5, 1, 2, 3], {}, 'fives', -8.45],
  [[5, 5, 1, 2, 3], { sixes: 12 }, 'fives', -8.45],
  [[5, 5, 1, 2, 3], { sixes: 6 }, 'fives', -5.7],
  [[5, 5, 1, 2, 3], { sixes: 63 }, 'fives', -5.7],
])('dice %j on the card %j: %s is worth %d', (dice, card, box, value) => expect(boxValue(box, dice, card)).toBeCloseTo(value))

test('the leftmost dice of a face are held', () => {
  expect(marks(keepToHeld([3, 5, 3, 5, 3], [3, 3, 5]))).toBe('xxx..')
})

describe('advice', () => {
  test('lists every hold once, the best first', () => {
    const options = holdOptions({}, [3, 3, 3, 5, 5], 2)
    expect(options.slice(0, 2).map(({ held, ev }) => `${marks(held)} ${ev.toFixed(2)}`)).toEqual(['xxx.. 5.62', 'xxxx. 4.02'])
    expect(options.find(({ held }) => held.every(Boolean))?.ev).toBeCloseTo(2.878, 3)
    expect(new Set(options.map(({ held }) => marks(held))).size).toBe(12)
  })

  test.each<[dice: number[], card: YahtzeeCard, throws: number, held: string, box: YahtzeeBox | null]>([
    [[6, 6, 6, 6, 6], {}, 2, 'xxxxx', 'yahtzee'],
    [[2, 3, 4, 5, 6], {}, 2, 'xxxxx', 'large'],
    [[1, 4, 2, 4, 4], {}, 1, '.x.xx', null],
    [[1, 4, 2, 4, 4], {}, 0, 'xxxxx', 'fours'],
    [[1, 2, 1, 3, 1], only('yahtzee'), 2, 'x.x.x', null],
    // Both open boxes would get 0 points for a joker of sixes, so the less valuable one is filled.
    [[6, 6, 6, 6, 6], only('ones', 'twos'), 0, 'xxxxx', 'ones'],
  ])('dice %j on the card %j with %i throws left', (dice, card, throws, held, box) => {
    const advice = yahtzeeAdvice(card, dice, throws)
    expect([marks(advice.held), advice.box]).toEqual([held, box])
  })

  test('following the advice leads to good scores', () => {
    const random = mulberry32(11)
    const die = () => 1 + Math.floor(random() * 6)
    let sum = 0
    for (let game = 0; game < 100; game++) {
      let card: YahtzeeCard = {}
      let yb = 0
      for (let round = 0; round < 13; round++) {
        let dice = [die(), die(), die(), die(), die()]
        for (let left = 2; left > 0; left--) {
          const { held } = yahtzeeAdvice(card, dice, left)
          dice = dice.map((face, k) => (held[k] ? face : die()))
        }
        ;({ card, yb } = applyScore(card, yb, bestBox(card, dice), dice))
      }
      sum += cardTotals(card, yb).total
    }
    // Perfect play scores 254.6 points on average, common sense about 200.
    expect(sum / 100).toBeGreaterThan(225)
  })
})

test.each<[dice: number[], throws: number, card: YahtzeeCard, odds: Record<string, number>]>([
  [[1, 1, 1, 1, 2], 2, {}, { three: 1, four: 1, yahtzee: 11 / 36, house: 11 / 36, small: 0.412, large: 1133 / 7776 }],
  [[1, 2, 3, 4, 6], 1, {}, { small: 1, large: 1 / 6, three: 23 / 108, four: 13 / 648, house: 25 / 648, yahtzee: 1 / 1296 }],
  [[5, 5, 5, 5, 1], 1, { yahtzee: 0, three: 20, four: 0, small: 30 }, { house: 1 / 6, large: 1 / 6 }],
  [[1, 2, 3, 4, 6], 0, { three: 9 }, { small: 1, large: 0, four: 0, house: 0, yahtzee: 0 }],
])('odds of %j with %i throws left on %j', (dice, throws, card, odds) => {
  const given = boxOdds(card, dice, throws)
  expect(Object.keys(given).sort()).toEqual(Object.keys(odds).sort())
  for (const [box, chance] of Object.entries(odds)) expect(given[box as YahtzeeBox], box).toBeCloseTo(chance, 3)
})
