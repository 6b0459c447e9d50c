import { describe, expect, test } from 'vitest'
import { type NardBoard, type NardSide, nardStartBoard, otherNardSide } from '../rules/nardBoard'
import { NARD_ROLLS, nardHitRisk } from '../rules/nardHitRisk'
import { applyNardStep, expandDice, nardMovesForDie, nardSequences, removeDie } from '../rules/nardMoves'
import { nardBoardOf, nardPositions } from '../rules/nardSamples.testing'
import { botShouldDouble, botTakes, nardBotMove } from './nardBot'
import { blotExposure, homePointCount, isNardRace, longestPrime, nardEvaluate, nardWinChance } from './nardEvaluate'

describe('rolls that hit', () => {
  test.each([
    [1, 11],
    [2, 12],
    [3, 14],
    [4, 15],
    [5, 15],
    [6, 17],
    [7, 6],
    [8, 6],
    [9, 5],
    [10, 3],
    [11, 2],
    [12, 3],
    [15, 1],
    [16, 1],
    [18, 1],
    [20, 1],
    [13, 0],
  ])('at a distance of %i, %i of 36 rolls hit', (away, rolls) => {
    expect(nardHitRisk(nardBoardOf({ 22: 1, [22 - away]: -1 }), 0)).toEqual(new Map([[22, rolls]]))
    expect(nardHitRisk(nardBoardOf({ 1: -1, [1 + away]: 1 }), 1)).toEqual(new Map([[1, rolls]]))
  })

  test('points held in between reduce the number of rolls that hit', () => {
    const direct = nardBoardOf({ 20: 1, 14: -1, 18: 2, 17: 2, 16: 2 })
    expect(nardHitRisk(direct, 0).get(20)).toBe(13)
  })

  /** Collects hits by trying every partial play of a roll. */
  function collectHits(board: NardBoard, side: NardSide, dice: number[], hits: Set<number>) {
    for (const die of new Set(dice)) {
      for (const step of nardMovesForDie(board, side, die)) {
        if (step.hit) hits.add(step.to)
        collectHits(applyNardStep(board, side, step), side, removeDie(dice, die), hits)
      }
    }
  }
  test('the fast count equals the one from trying every play', () => {
    for (const { board, side } of nardPositions(60, 3)) {
      const counted = new Map([...nardHitRisk(board, side).keys()].map((point) => [point, 0]))
      for (const { dice, weight } of NARD_ROLLS) {
        const hits = new Set<number>()
        collectHits(board, otherNardSide(side), expandDice(dice), hits)
        for (const point of hits) counted.set(point, counted.get(point)! + weight)
      }
      expect(nardHitRisk(board, side)).toEqual(counted)
    }
  })
})

describe('evaluation of positions', () => {
  test('a race begins when the sides have passed each other', () => {
    expect(isNardRace(nardBoardOf({ 8: 2, 9: -2 }))).toBe(true)
    expect(isNardRace(nardBoardOf({ 9: 2, 8: -2 }))).toBe(false)
    expect(isNardRace(nardBoardOf({ 8: 2 }, [0, 1]))).toBe(false)
    expect(nardEvaluate(nardBoardOf({ 8: 1, 20: -1 }), 0)).toBeCloseTo(4 + 5 * 0.6 - 9 + 14 * 1.5)
    expect(nardEvaluate(nardBoardOf({ 0: 4, 3: 3, 23: -1 }), 0)).toBeCloseTo(1 + 5 * 0.6 - (16 + 2 * 1.2 + 0.4 + 4 * 0.6) + 8 * 1.5)
  })

  test.each<[what: string, board: NardBoard, side: NardSide, chance: number, index: number]>([
    ['one direct shot, 3 away', nardBoardOf({ 10: 1, 7: -2 }), 0, 11 / 36, 10],
    ['two direct', nardBoardOf({ 10: 1, 7: -2, 5: -2 }), 0, 16 / 36, 10],
    ['one direct shot and two indirect ones', nardBoardOf({ 13: 1, 10: -1, 6: -2, 1: -3 }), 0, 17 / 36, 13],
    ['an opposing checker on the bar, 4 away', nardBoardOf({ 3: 1 }, [0, 1]), 0, 11 / 36, 3],
    ['the same for side 1', nardBoardOf({ 20: -1 }, [1, 0]), 1, 11 / 36, 3],
    ['no opposing checker in reach', nardBoardOf({ 13: 1, 0: -1 }), 0, 0, 13],
  ])('exposure of a single checker: %s', (_, board, side, chance, index) => {
    expect(blotExposure(board, side)).toBeCloseTo(chance * ((24 - index) * 0.9 + 4))
  })

  test('the start position matches a calculation by hand', () => {
    const start = nardStartBoard()
    expect([homePointCount(start, 0), longestPrime(start, 1)]).toEqual([1, 1])
    // Held points: 6, 8, 13 and 24. Two stacks of five. One home point on each side.
    const expected = (5.8 + 2.6 + 0.4 + 1.4) * 1.6 - 2 * 1.2 + 1.2 - 0.8
    expect(nardEvaluate(start, 0)).toBeCloseTo(expected)
    expect(nardEvaluate(start, 1)).toBeCloseTo(expected)
    expect(nardWinChance(start, 0, 0)).toBeCloseTo(1 / (1 + Math.exp(-0.45)))
    expect(nardWinChance(start, 1, 0)).toBeCloseTo(1 - 1 / (1 + Math.exp(-0.45)))
  })

  test('winning chances in a race', () => {
    expect(nardWinChance(nardBoardOf({ 5: 10, 18: -10 }), 0, 0)).toBeCloseTo(1 / (1 + Math.exp(-0.69)))
    expect(nardWinChance(nardBoardOf({ 18: -1 }), 0, 1)).toBe(1)
    expect(nardWinChance(nardBoardOf({ 18: -1 }), 1, 1)).toBe(0)
  })
})

describe('the bot', () => {
  const board = nardStartBoard()
  const ranked = nardSequences(board, 0, [3, 1])
    .map((play) => ({ steps: play.steps, worth: nardEvaluate(play.board, 0) }))
    .sort((a, b) => b.worth - a.worth)
  const countWithin = (window: number) => ranked.filter(({ worth }) => worth >= ranked[0]!.worth - window).length
  const draws =
    (...numbers: number[]) =>
    () =>
      numbers.shift()!

  test.each<[level: 'easy' | 'normal' | 'hard', draws: number[], place: number]>([
    ['hard', [], 0],
    ['normal', [0.79], 0],
    ['easy', [0.54], 0],
    ['easy', [0.55, 0], 1],
    ['easy', [0.99, 0.9999], countWithin(14) - 1],
  ])('%s with %j plays move %i', (level, numbers, place) => {
    expect(nardBotMove(board, 0, [3, 1], level, draws(...numbers))).toEqual(ranked[place]!.steps)
  })

  test('if no other move is nearly as good, a slip still plays the best one', () => {
    const lone = nardBoardOf({ 5: 1, 4: 1, 23: -3 })
    expect(nardBotMove(lone, 0, [6, 5], 'normal', draws(0.9)).map(({ to }) => to)).toEqual([-1, -1])
    expect(nardBotMove(nardBoardOf({ 10: 1, 4: -2, 5: -2 }), 0, [6, 5], 'easy')).toEqual([])
  })

  test.each<[pips: number, doubles: boolean, takes: boolean]>([
    [0, false, true],
    [2, true, true],
    [6, true, false],
    [20, false, false],
  ])('doubling with a lead of %i pips in a race', (ahead, doubles, takes) => {
    const race = nardBoardOf({ 5: 10, 18: -10, 17: -Math.floor(ahead / 7), 23: -(ahead % 7) })
    expect(botShouldDouble(race, 0)).toBe(doubles)
    expect(botTakes(race, 1)).toBe(takes)
  })
})
