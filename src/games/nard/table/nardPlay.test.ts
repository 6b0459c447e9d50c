/*
 * Checks the table's pure functions without rendering anything: the layout with checker ids, the
 * geometry, the reading of taps, the spent dice and the turning point. Layout and geometry are
 * tested against many sample positions and the rules' own functions, the others with small
 * positions whose results can be worked out by hand.
 */
import { describe, expect, test } from 'vitest'
import { NARD_BAR, NARD_OFF, type NardSide, nardStartBoard } from '../rules/nardBoard'
import { applyNardStep, nardMovesForDie } from '../rules/nardMoves'
import { nardBoardOf, nardPositions } from '../rules/nardSamples.testing'
import { layoutPositions, nardHitTest } from './nardGeometry'
import { applyLayoutStep, nardLayoutBoard, nardLayoutOf, sameNardBoard } from './nardLayout'
import { dieSpent, readNardTap, stepBetween } from './nardMove'
import { nardSwing } from './nardSwing'

describe('the layout with individual checkers', () => {
  test('matches the rules after every step, and each checker keeps its id', () => {
    for (const { board, side, dice } of nardPositions(300, 5)) {
      const layout = nardLayoutOf(board)
      expect(sameNardBoard(nardLayoutBoard(layout), board)).toBe(true)
      // Each step starts again from the same `layout`, so this also relies on `applyLayoutStep`
      // leaving its input unchanged.
      for (const step of nardMovesForDie(board, side, dice[0]!)) {
        const after = applyLayoutStep(layout, side, step)
        expect(nardLayoutBoard(after)).toEqual(applyNardStep(board, side, step))
        // The last id in a list is the top checker. The one on top of the source before the step
        // must be on top of the target afterwards.
        const moved = (step.from === NARD_BAR ? layout.bar[side] : layout.pts[step.from]!).at(-1)
        expect((step.to === NARD_OFF ? after.off[side] : after.pts[step.to]!).at(-1)).toBe(moved)
      }
    }
  })

  test('a step that doesn’t fit the board changes nothing', () => {
    const layout = nardLayoutOf(nardStartBoard())
    // Point 1 is empty at the start, so the layout is rebuilt from its board. The ids are equal
    // only because this layout was freshly numbered; after some moves they could be assigned
    // differently.
    expect(applyLayoutStep(layout, 0, { from: 1, to: 0, die: 1, hit: false })).toEqual(layout)
  })
})

describe('places on the board', () => {
  test.each<[me: NardSide]>([[0], [1]])('every checker’s position maps to its place, for side %i', (me) => {
    // Drawing and hit testing must be inverses for both players, or a tap on a checker would be
    // read as another place.
    for (const { board } of nardPositions(60, 8)) {
      const layout = nardLayoutOf(board)
      const places = layoutPositions(layout, me)
      for (const [point, ids] of layout.pts.entries())
        for (const id of ids) expect(nardHitTest(places[id]!.x, places[id]!.y, me)).toBe(point)
      for (const id of layout.bar.flat()) expect(nardHitTest(places[id]!.x, places[id]!.y, me)).toBe(NARD_BAR)
      for (const id of layout.off.flat()) expect(nardHitTest(places[id]!.x, places[id]!.y, me)).toBe('tray')
    }
  })

  test('both players see their home at the bottom right', () => {
    // The same spot is each player's own point 0, which is 0 for side 0 and 23 for side 1. In the
    // next line `x` lies on the frame and is clamped to the first column.
    expect([nardHitTest(13, 12, 0), nardHitTest(13, 12, 1)]).toEqual([0, 23])
    expect([nardHitTest(0, 0.1, 0), nardHitTest(0, 0.1, 1)]).toEqual([12, 11])
  })

  test('checkers lie closer together in tall stacks and on a full bar', () => {
    // Ids 0 to 7 form the stack, 8 to 10 are side 0's on the bar, and side 1's there begin at 15.
    // Eight in a stack are 4.2 / 7 = 0.6 apart. On the bar, three keep the maximum of 0.72, while
    // eight get 3.2 / 8 = 0.4. The sign shows the direction in which they pile up.
    const places = layoutPositions(nardLayoutOf(nardBoardOf({ 0: 8 }, [3, 8])), 0)
    expect(places[1]!.y - places[0]!.y).toBeCloseTo(-0.6)
    expect(places[9]!.y - places[8]!.y).toBeCloseTo(0.72)
    expect(places[16]!.y - places[15]!.y).toBeCloseTo(-0.4)
  })
})

describe('what a tap does', () => {
  const lone = nardBoardOf({ 12: 1 })
  // The steps of two single dice, leading from 12 to 9 and to 7. Place 4 would need both dice, so
  // no step leads there.
  const steps = [...nardMovesForDie(lone, 0, 3), ...nardMovesForDie(lone, 0, 5)]
  test.each<[what: string, selected: number | null, place: number | 'tray', meant: object]>([
    ['selects a checker that has two possible moves', null, 12, { do: 'select', from: 12 }],
    ['moves the selected checker to a possible target', 12, 7, { do: 'step', step: { to: 7, die: 5 } }],
    ['another place', 12, 4, { do: 'clear' }],
    ['clears the selection if the checker can’t reach the tray', 12, 'tray', { do: 'clear' }],
  ])('%s', (_, selected, place, meant) => expect(readNardTap(steps, selected, place)).toMatchObject(meant))

  test('if there is only one possible move, one tap is enough', () => {
    expect(readNardTap(nardMovesForDie(lone, 0, 3), null, 12)).toMatchObject({ do: 'step', step: { to: 9 } })
  })

  test('bearing off uses the smaller die if both fit', () => {
    const home = nardBoardOf({ 2: 1 })
    // The larger die comes first on purpose: the result must come from the sorting in
    // `stepBetween`, not from the order of the steps.
    const both = [...nardMovesForDie(home, 0, 5), ...nardMovesForDie(home, 0, 3)]
    expect(stepBetween(both, 2, 'tray')).toMatchObject({ die: 3 })
  })
})

// With a double, the second die is spent once two steps are left and the first once none are.
// Three left means the second is only half used, so it still counts as unspent.
test.each<[values: number[], left: number[], spent: boolean[]]>([
  [
    [6, 3],
    [6, 3],
    [false, false],
  ],
  [[6, 3], [3], [true, false]],
  [
    [4, 4],
    [4, 4, 4],
    [false, false],
  ],
  [
    [4, 4],
    [4, 4],
    [false, true],
  ],
  [[4, 4], [], [true, true]],
])('dice %j with %j left are marked as spent: %j', (values, left, spent) => {
  expect([0, 1].map((k) => dieSpent({ values, left }, k))).toEqual(spent)
})

// In the first story the opponent's move brings the largest rise, but the answer is index 3, the
// player's own step from 0.7 to 0.8. In the second the player gains only 0.05, which isn't enough.
test('the turning point of a match is the player’s own move, and only one with a large gain', () => {
  const story = (...chances: [p: number, by: NardSide][]) => chances.map(([p, by]) => ({ game: 1, p, by, hit: false }))
  expect(nardSwing(story([0.5, 0], [0.9, 1], [0.7, 0], [0.8, 0]), 0)).toBe(3)
  expect(nardSwing(story([0.5, 0], [0.9, 1], [0.95, 0]), 0)).toBeNull()
  // The next game begins with even chances, whoever rolls first.
  const [lost, next] = story([0.1, 1], [0.5, 0])
  // The rise from 0.1 to 0.5 would be large enough, but the samples belong to different games.
  expect(nardSwing([lost!, { ...next!, game: 2 }], 0)).toBeNull()
})
