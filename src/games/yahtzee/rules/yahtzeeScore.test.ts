import { describe, expect, test } from 'vitest'
import {
  allowedBoxes,
  applyScore,
  cardTotals,
  LOWER_BOXES,
  openBoxes,
  roundsTotal,
  scorePreview,
  UPPER_BOXES,
  YAHTZEE_BOXES,
  type YahtzeeBox,
  type YahtzeeCard,
} from './yahtzeeScore'

/** Points by box, in the card's order. */
const scores = (dice: number[], card: YahtzeeCard = {}) => YAHTZEE_BOXES.map((box) => scorePreview(card, dice, box))
const filled = (boxes: readonly YahtzeeBox[], points = 0): YahtzeeCard => Object.fromEntries(boxes.map((box) => [box, points]))
const _ = null

test.each<[dice: number[], card: YahtzeeCard, expected: (number | null)[]]>([
  [[1, 2, 3, 4, 4], {}, [1, 2, 3, 8, 0, 0, 0, 0, 0, 30, 0, 0, 14]],
  [[6, 2, 4, 3, 5], {}, [0, 2, 3, 4, 5, 6, 0, 0, 0, 30, 40, 0, 20]],
  [[1, 2, 3, 5, 6], {}, [1, 2, 3, 0, 5, 6, 0, 0, 0, 0, 0, 0, 17]],
  [[3, 5, 3, 5, 3], {}, [0, 0, 9, 0, 10, 0, 19, 0, 25, 0, 0, 0, 19]],
  [[2, 2, 2, 2, 1], {}, [1, 8, 0, 0, 0, 0, 9, 9, 0, 0, 0, 0, 9]],
  [[4, 4, 4, 4, 4], {}, [0, 0, 0, 20, 0, 0, 20, 20, 0, 0, 0, 50, 20]],
  // The joker: it goes to its own upper box, otherwise to a lower one, otherwise it gives 0 points in another upper box.
  [[6, 6, 6, 6, 6], { yahtzee: 50 }, [_, _, _, _, _, 30, _, _, _, _, _, _, _]],
  [[6, 6, 6, 6, 6], { yahtzee: 0, sixes: 18, four: 0 }, [_, _, _, _, _, _, 30, _, 25, 30, 40, _, 30]],
  [[6, 6, 6, 6, 6], { ...filled(LOWER_BOXES), sixes: 6, twos: 4 }, [0, _, 0, 0, 0, _, _, _, _, _, _, _, _]],
])('points of %j on the card %j', (dice, card, expected) => expect(scores(dice, card)).toEqual(expected))

test('without dice there is no preview', () => expect(scorePreview({}, null, 'chance')).toBeNull())

describe('filling a box', () => {
  const sixes = [6, 6, 6, 6, 6]
  test.each<[what: string, card: YahtzeeCard, box: YahtzeeBox, points: number, bonus: number]>([
    ['the first yahtzee earns no bonus', {}, 'yahtzee', 50, 0],
    ['a yahtzee in another box earns no bonus while the yahtzee box is open', {}, 'house', 0, 0],
    ['another yahtzee earns a bonus', { yahtzee: 50 }, 'sixes', 30, 100],
    ['another yahtzee earns a bonus even in a box where it scores 0', { ...filled(LOWER_BOXES), yahtzee: 50, sixes: 6 }, 'ones', 0, 100],
    ['a yahtzee earns no bonus if the yahtzee box was scratched', { yahtzee: 0, sixes: 6 }, 'large', 40, 0],
  ])('%s', (_, card, box, points, bonus) => {
    expect(applyScore(card, 1, box, sixes)).toEqual({ card: { ...card, [box]: points }, yb: bonus ? 2 : 1, points, bonus })
  })

  test.each<[card: YahtzeeCard, box: YahtzeeBox]>([
    [{ sixes: 0 }, 'sixes'],
    [{ yahtzee: 50 }, 'chance'],
  ])('the card %j refuses %s', (card, box) => expect(() => applyScore(card, 0, box, sixes)).toThrow(`illegal box ${box}`))
})

test('totals', () => {
  const card = { ones: 3, twos: 6, threes: 9, fours: 12, fives: 15, sixes: 18, chance: 200 }
  expect(cardTotals(card, 0)).toEqual({ upper: 63, upperBonus: 35, lower: 200, yahtzeeBonus: 0, total: 298 })
  expect(cardTotals({ ...card, ones: 2 }, 2)).toEqual({ upper: 62, upperBonus: 0, lower: 200, yahtzeeBonus: 200, total: 462 })
  expect(cardTotals({}, 0).total).toBe(0)
})

test('the total after an earlier round', () => {
  const log = [
    { r: 0, box: 'yahtzee' as const, pts: 50, bonus: 0 },
    { r: 1, box: 'sixes' as const, pts: 30, bonus: 100 },
    { r: 2, box: 'chance' as const, pts: 20, bonus: 0 },
  ]
  expect([0, 1, 2, 3].map((round) => roundsTotal(log, round))).toEqual([0, 50, 180, 200])
})

test('every game fills thirteen boxes, and their points add up to the total', () => {
  for (let game = 0; game < 300; game++) {
    let card: YahtzeeCard = {}
    let yb = 0
    let sum = 0
    for (let round = 0; round < 13; round++) {
      // Produces many yahtzees, so that jokers meet every kind of card.
      const dice = [0, 1, 2, 3, 4].map((die) => 1 + ((game * 7 + round * 5 + (game % 3 ? 0 : die * round)) % 6))
      const allowed = allowedBoxes(card, dice)
      expect(allowed.length).toBeGreaterThan(0)
      const fill = applyScore(card, yb, allowed[(game + round) % allowed.length]!, dice)
      sum += fill.points + fill.bonus
      ;({ card, yb } = fill)
    }
    expect(Object.keys(card)).toHaveLength(13)
    expect(openBoxes(card)).toEqual([])
    const { total, upperBonus } = cardTotals(card, yb)
    expect(total).toBe(sum + upperBonus)
    expect(upperBonus > 0).toBe(UPPER_BOXES.reduce((upper, box) => upper + card[box]!, 0) >= 63)
  }
})
