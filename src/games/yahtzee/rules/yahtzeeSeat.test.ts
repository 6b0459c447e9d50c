import { describe, expect, test } from 'vitest'
import { sharedDie } from './sharedDie'
import { LOWER_BOXES, YAHTZEE_BOXES, type YahtzeeBox, type YahtzeeCard } from './yahtzeeScore'
import { duelPrize, maskRival, NO_HOLDS, newYahtzeePlayer, newYahtzeeSeat, placeFor, throwFor, type YahtzeeSeat } from './yahtzeeSeat'

const HOLD_TWO = [true, false, true, false, false]
const seat = newYahtzeeSeat(null)
const thrown = (...holds: (readonly boolean[])[]) => holds.reduce<YahtzeeSeat>((before, held) => throwFor(before, 1, held)!, seat)
const filled = (boxes: readonly YahtzeeBox[]): YahtzeeCard => Object.fromEntries(boxes.map((box) => [box, 0]))

test.each([
  [1, 0, 0, [5, 6, 4, 5, 3]],
  [1, 12, 2, [4, 4, 3, 4, 4]],
  [0xfedcba98, 0, 0, [3, 6, 3, 1, 1]],
  [0xfedcba98, 0, 1, [1, 2, 5, 3, 2]],
])('seed %i, round %i, throw %i', (seed, round, roll, dice) => {
  expect([0, 1, 2, 3, 4].map((die) => sharedDie(seed, round, roll, die))).toEqual(dice)
})

describe('a throw', () => {
  test('holds nothing at first, then the given dice; all players get the same faces', () => {
    const first = thrown(HOLD_TWO)
    expect(first).toMatchObject({ dice: [5, 6, 4, 5, 3], held: NO_HOLDS, player: { rolls: 1, heldCount: 0 } })
    const all = throwFor(first, 1, NO_HOLDS)!
    const some = throwFor(first, 1, HOLD_TWO)!
    expect(some).toMatchObject({ held: HOLD_TWO, player: { rolls: 2, heldCount: 2 } })
    expect(some.dice).toEqual(all.dice!.map((face, die) => (HOLD_TWO[die] ? first.dice![die] : face)))
  })

  test('is refused if every die is held, after the third throw, and after the last round', () => {
    expect(throwFor(thrown(NO_HOLDS), 1, [true, true, true, true, true])).toBeNull()
    expect(throwFor(thrown(NO_HOLDS, NO_HOLDS, NO_HOLDS), 1, NO_HOLDS)).toBeNull()
    expect(throwFor({ ...seat, player: { ...seat.player, round: 13 } }, 1, NO_HOLDS)).toBeNull()
  })
})

describe('a box', () => {
  test('stores the dice and the throws that led to them, and the next round begins', () => {
    const before = thrown(NO_HOLDS, HOLD_TWO)
    const { dice, player } = placeFor(before, 'chance')!
    const sum = before.dice!.reduce((a, b) => a + b)
    expect(player).toMatchObject({ round: 1, rolls: 0, heldCount: 0, card: { chance: sum }, total: sum })
    expect(player.log).toEqual([
      { r: 0, box: 'chance', pts: sum, bonus: 0, dice: before.dice, path: before.path, keeps: [NO_HOLDS, HOLD_TWO], auto: false },
    ])
    expect(dice).toBeNull()
  })

  test('is refused before a throw, if it is full, and if a joker has to go elsewhere', () => {
    const joker = { ...seat, dice: [6, 6, 6, 6, 6], player: { ...seat.player, card: { yahtzee: 50 } } }
    expect(placeFor(seat, 'chance')).toBeNull()
    expect(placeFor(joker, 'yahtzee')).toBeNull()
    expect(placeFor(joker, 'chance')).toBeNull()
    expect(placeFor(joker, 'sixes')?.player).toMatchObject({ yb: 1, total: 180 })
  })
})

test('the opponent’s progress is visible, but their boxes only for rounds that both have completed', () => {
  const [one, two, three] = YAHTZEE_BOXES.slice(0, 3).map((box, r) => ({
    r,
    box,
    pts: 3,
    bonus: r ? 100 : 0,
    dice: [1, 1, 1, 2, 3],
    path: [],
    keeps: [],
    auto: false,
  }))
  const player = { ...newYahtzeePlayer(null), round: 3, rolls: 2, yb: 2, total: 209, log: [one!, two!, three!] }
  expect(maskRival(player, 2)).toMatchObject({ round: 3, rolls: 2, card: { ones: 3, twos: 3 }, yb: 1, total: 106, log: [one, two] })
  expect(maskRival(player, 0)).toMatchObject({ card: {}, yb: 0, total: 0, log: [] })
})

test.each([
  ['a win', {}, 0, 200, 150, { outcome: 'win', coins: 40, xp: 60 }],
  ['a draw with a yahtzee', { yahtzee: 50 }, 0, 150, 150, { outcome: 'draw', coins: 35, xp: 30 }],
  ['a loss with two yahtzees', { yahtzee: 50 }, 1, 150, 151, { outcome: 'lose', coins: 45, xp: 15 }],
  ['a loss with a scratched yahtzee box', filled(LOWER_BOXES), 0, 10, 20, { outcome: 'lose', coins: 5, xp: 15 }],
])('%s earns the correct number of coins', (_, card, yb, mine, theirs, prize) => {
  const player = newYahtzeePlayer(null)
  expect(duelPrize({ ...player, card, yb, total: mine }, { ...player, total: theirs })).toEqual(prize)
})
