/*
 * Tests the match rules as functions that take a state and return a new one with the events that
 * led there. Most tests build a position with `at` and `nardBoardOf`, apply one action and compare
 * only the fields that matter. The last test plays whole random matches and checks after each
 * action what has to hold in every position.
 */
import { describe, expect, test } from 'vitest'
import { mulberry32 } from '#/lib/mulberry32'
import { NARD_CHECKERS, type NardPair, type NardSide, otherNardSide, pipCount } from './nardBoard'
import {
  canDouble,
  NardError,
  type NardResult,
  type NardState,
  nardCommit,
  nardDouble,
  nardDrop,
  nardNextGame,
  nardOpening,
  nardResign,
  nardRoll,
  nardTake,
  newNardMatch,
} from './nardMatch'
import { applyNardStep, expandDice, type NardStep, nardMoveRule, nardNextSteps, removeDie } from './nardMoves'
import { nardBoardOf } from './nardSamples.testing'

/**
 * Joins the event types in order, so one string checks both which events came and their sequence.
 */
const kinds = ({ events }: NardResult) => events.map((event) => event.t).join(' ')
/**
 * Side 0 is to roll unless `more` says otherwise. `match` comes last, so its score and target are
 * always the ones passed here.
 */
const at = (score: NardPair, target = 5, more: Partial<NardState> = {}): NardState => {
  const fresh = newNardMatch(target)
  return { ...fresh, phase: 'roll', ...more, match: { ...fresh.match, score } }
}
const step = (from: number, to: number, die: number) => ({ from, to, die })

test('the higher die starts and plays both dice; after a tie both sides roll again', () => {
  const fresh = newNardMatch(3)
  expect(nardOpening(fresh, 4, 4)).toMatchObject({ state: { phase: 'opening' }, events: [{ t: 'opening', dice: [4, 4], turn: null }] })
  // Side 1 starts because 5 beats 2, yet the dice keep the order of the sides.
  expect(nardOpening(fresh, 2, 5).state).toMatchObject({ phase: 'move', turn: 1, dice: [2, 5] })
})

test('a side that can’t move passes', () => {
  // Side 0 has to enter from the bar first. A 3 leads to 24 - 3 = 21 and a 4 to 20, and two
  // opposing checkers hold each of them, so the checker on 10 can't move either.
  const board = nardBoardOf({ 21: -2, 20: -2, 10: 1 }, [1, 0])
  const rolled = nardRoll(at([0, 0], 5, { board }), 3, 4)
  expect(kinds(rolled)).toBe('roll blocked')
  expect(rolled.state).toMatchObject({ phase: 'roll', turn: 1, dice: [] })
})

test('the board decides whether a step hits, not the caller', () => {
  const board = nardBoardOf({ 10: 1, 7: -1, 5: 1 })
  // The first step lands on the single checker on 7 but claims `hit: false`. The cast is needed
  // because `nardCommit` doesn't accept `hit` in its type.
  const played = nardCommit(at([0, 0], 5, { board, phase: 'move', dice: [3, 1] }), [
    { ...step(10, 7, 3), hit: false } as NardStep,
    step(7, 6, 1),
  ])
  expect(played.events[0]).toMatchObject({ t: 'step', step: { hit: true } })
  expect(played.state.board.bar).toEqual([0, 1])
})

describe('the end of a game', () => {
  const last = { 0: 1 }
  // The winner bears off its last checker from point 0. With 14 opposing checkers on the board and
  // none on the bar, one is already off, so the game is single. Point 5 is the loser's own point
  // 23 - 5 = 18, in the winner's home board, which gives 3 × 2 = 6 points.
  test.each<[what: string, stands: Record<number, number>, bar: NardPair, cube: number, points: number]>([
    ['single', { ...last, 20: -14 }, [0, 0], 2, 2],
    ['gammon', { ...last, 20: -15 }, [0, 0], 1, 2],
    ['backgammon, because the loser has a checker in the winner’s home board', { ...last, 20: -14, 5: -1 }, [0, 0], 2, 6],
    ['backgammon, because the loser has a checker on the bar', { ...last, 20: -14 }, [0, 1], 1, 3],
  ])('%s', (_, stands, bar, value, points) => {
    // The target of 7 is above the highest result of 6, so the match goes on. Only one checker is
    // left, so a single step completes the move although two dice were rolled.
    const state = at([0, 0], 7, { board: nardBoardOf(stands, bar), phase: 'move', dice: [6, 5], cube: { value, owner: 0 } })
    const ended = nardCommit(state, [step(0, -1, 6)])
    expect(kinds(ended)).toBe('step game')
    expect(ended.state).toMatchObject({ phase: 'gameover', dice: [], match: { score: [points, 0] }, last: { points } })
    expect(nardNextGame(ended.state)).toMatchObject({ phase: 'opening', cube: { value: 1, owner: -1 }, match: { game: 2 } })
  })

  test('when a side first needs only one more point, the next game is played without the cube', () => {
    // Sets up the offer by hand instead of calling `nardDouble`, so that the cube's value can be
    // chosen freely. Side 1 refuses, and side 0 gets `value` points.
    const loseGame = (state: NardState, value = 1) => nardDrop({ ...state, phase: 'cube', offer: 0, cube: { value, owner: -1 } }, 1).state
    const fourth = loseGame(at([3, 0]))
    expect(fourth.match).toMatchObject({ score: [4, 0], crawford: true })
    expect(canDouble({ ...fourth, phase: 'roll', turn: 1 }, 1)).toBe(false)
    // Side 1 now also reaches 4 of 5 points, but the game without the cube has been played, so
    // `crawford` isn't set a second time.
    const lost = nardDrop({ ...fourth, phase: 'cube', offer: 1, cube: { value: 4, owner: -1 } }, 0).state
    expect(lost.match).toMatchObject({ score: [4, 4], crawford: false, postCrawford: true })
  })

  test('resigning gives the opponent all the points that it still needs', () => {
    // Side 1 has 0 of 7 points and gets all 7, whatever the cube shows.
    const left = nardResign(at([6, 0], 7), 0)
    expect(kinds(left)).toBe('game match')
    expect(left.state).toMatchObject({ phase: 'over', match: { score: [6, 7] }, last: { winner: 1, points: 7, resigned: true } })
  })
})

describe('the cube', () => {
  // The score cases turn on the current value, not the doubled one: 2 + 2 = 4 is below 5, but 3 +
  // 2 = 5 would win. The target of 99 leaves the limit of 64 as the only reason to refuse.
  test.each<[what: string, state: NardState, side: NardSide, may: boolean]>([
    ['in the middle, it belongs to both players', at([0, 0]), 0, true],
    ['a player can’t double during the opponent’s turn', at([0, 0]), 1, false],
    ['there is no doubling in a single game', at([0, 0], 1), 0, false],
    ['a player can’t double if the opponent owns the cube', at([0, 0], 5, { cube: { value: 2, owner: 1 } }), 0, false],
    ['a player can double if the current value wouldn’t win the match', at([2, 0], 5, { cube: { value: 2, owner: 0 } }), 0, true],
    ['a player can’t double if the current value would win the match', at([3, 0], 5, { cube: { value: 2, owner: 0 } }), 0, false],
    ['64 is the highest value', at([0, 0], 99, { cube: { value: 64, owner: 0 } }), 0, false],
  ])('%s', (_, state, side, may) => expect(canDouble(state, side)).toBe(may))

  test('after an accepted double the doubler rolls; after a refused one it wins the previous value of the cube', () => {
    // The cube stays at 4 while the offer is open. Only `nardTake` raises it to 8, so refusing
    // costs 4.
    const offered = nardDouble(at([0, 0], 7, { cube: { value: 4, owner: 0 } }), 0)
    expect(offered.events).toEqual([{ t: 'double', side: 0, value: 8 }])
    expect(nardTake(offered.state, 1).state).toMatchObject({ phase: 'roll', turn: 0, offer: null, cube: { value: 8, owner: 1 } })
    const dropped = nardDrop(offered.state, 1)
    expect(kinds(dropped)).toBe('drop game')
    expect(dropped.state).toMatchObject({ phase: 'gameover', match: { score: [4, 0] }, last: { kind: 1, dropped: true } })
  })
})

// The error's message is its code, so `toThrow` tells the codes apart. In the `illegal_step` case,
// 12 to 11 fails because five opposing checkers stand on 11 at the start.
test.each<[code: string, call: () => unknown]>([
  ['not_opening', () => nardOpening(at([0, 0]), 1, 2)],
  ['not_roll', () => nardRoll(newNardMatch(1), 1, 2)],
  ['not_move', () => nardCommit(at([0, 0]), [])],
  ['incomplete', () => nardCommit(at([0, 0], 5, { phase: 'move', dice: [3, 1] }), [step(7, 4, 3)])],
  ['illegal_step', () => nardCommit(at([0, 0], 5, { phase: 'move', dice: [3, 1] }), [step(7, 4, 3), step(12, 11, 1)])],
  ['cannot_double', () => nardDouble(at([0, 0]), 1)],
  ['no_offer', () => nardTake(nardDouble(at([0, 0]), 0).state, 0)],
  ['no_offer', () => nardDrop(at([0, 0]), 0)],
  ['over', () => nardResign(nardResign(at([0, 0]), 0).state, 1)],
  ['not_gameover', () => nardNextGame(at([0, 0]))],
])('%s', (code, call) => expect(call).toThrow(new NardError(code as NardError['code'])))

test('random matches come to an end, and no checker is ever lost', () => {
  // The fixed seed makes each run play the same matches, so a failure can be repeated.
  const random = mulberry32(5)
  const die = () => 1 + Math.floor(random() * 6)
  const pickRandom = <T>(items: T[]) => items[Math.floor(random() * items.length)]!

  function playRandomMove({ board, turn, dice }: NardState): NardStep[] {
    const rule = nardMoveRule(board, turn, dice)
    const steps: NardStep[] = []
    // `left` shrinks in the body. As long as fewer than `rule.total` steps are played, there has
    // to be a legal next one, or `pickRandom` would return undefined.
    for (let left = expandDice(dice); steps.length < rule.total; ) {
      const next = pickRandom(nardNextSteps(board, turn, left, steps.length, rule))
      board = applyNardStep(board, turn, next)
      left = removeDie(left, next.die)
      steps.push(next)
    }
    return steps
  }
  function actRandomly(state: NardState): NardState {
    const { phase, turn } = state
    if (phase === 'opening') return nardOpening(state, die(), die()).state
    if (phase === 'gameover') return nardNextGame(state)
    if (phase === 'move') return nardCommit(state, playRandomMove(state)).state
    // `turn` is still the doubler's, so the other side answers.
    if (phase === 'cube') return (random() < 0.5 ? nardTake : nardDrop)(state, otherNardSide(turn)).state
    return canDouble(state, turn) && random() < 0.05 ? nardDouble(state, turn).state : nardRoll(state, die(), die()).state
  }

  // The generator runs on between matches, so the three with target 7 differ.
  for (const target of [1, 3, 5, 7, 7, 7]) {
    let state = newNardMatch(target)
    let crawfords = 0
    for (let acts = 0; state.phase !== 'over'; acts++) {
      // The copy shows whether an action has changed the state passed to it, which callers keep
      // using.
      const before = structuredClone(state)
      const after = actRandomly(state)
      expect(state).toEqual(before)
      const { pts, bar, off } = after.board
      for (const side of [0, 1] as const) {
        const standing = pts.reduce((sum, count) => sum + Math.max(0, side === 0 ? count : -count), 0)
        expect(standing + bar[side] + off[side]).toBe(NARD_CHECKERS)
      }
      // A finished move that doesn't end the game must bring its side closer to home. Other
      // transitions are left out, since a new game sets the board up again.
      if (state.phase === 'move' && after.phase === 'roll') {
        expect(pipCount(after.board, state.turn)).toBeLessThan(pipCount(state.board, state.turn))
      }
      if (after.match.crawford && !state.match.crawford) crawfords++
      // Stops a match that would otherwise never end.
      expect(acts).toBeLessThan(20_000)
      state = after
    }
    expect(Math.max(...state.match.score)).toBeGreaterThanOrEqual(target)
    // Can also be 0, as when a side goes from 3 points straight to a target of 5.
    expect(crawfords).toBeLessThanOrEqual(1)
  }
})
