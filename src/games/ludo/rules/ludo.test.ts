/*
 * Checks the ludo rules from single helpers up to whole games. Fixed cases start from a position
 * built by `game`, apply one roll, move or server step, and compare the resulting state and the
 * order of its events. Squares are given as each seat's own progress, so pawns of two seats can
 * share a square with different numbers. The last group plays random games to the end and tests
 * general rules after every step, which covers positions that the tables don't list.
 */
import { describe, expect, test } from 'vitest'
import { pickHousePawn } from '../bot/pickHousePawn'
import { applyLudoStep, type LudoStep } from '../online/applyLudoStep'
import { cellCenter, LUDO_HOME, LUDO_RING, LUDO_SAFE_SQUARES, ludoCell, ludoPath, ludoRingSquare, ludoYardSlots } from './ludoGrid'
import { ludoRandom } from './ludoRandom'
import {
  applyLudoRoll,
  isLudoBlocked,
  type LudoEvent,
  type LudoResult,
  ludoTarget,
  movablePawns,
  moveLudoPawn,
  rollLudo,
} from './ludoRules'
import { DEFAULT_LUDO_RULES, isLudoOver, type LudoRules, type LudoState, ludoSeatToMove, ludoStateFromWire, newLudoGame } from './ludoState'

/** A game with seat 0 to move. Pawns that aren't given are in the yard. */
function game(pawns: Partial<Record<number, number[]>>, more: Partial<LudoState> = {}): LudoState {
  // The seats must reach `newLudoGame` as well as the final spread, so that the new game is set up
  // for them. The spread comes last, so a value in `more` wins over the built one.
  const fresh = newLudoGame(more.seats ?? [0, 1, 2, 3], 0)
  return { ...fresh, progress: fresh.progress.map((yard, seat) => yard.map((at, pawn) => pawns[seat]?.[pawn] ?? at)), ...more }
}
/**
 * Reduces events to their order, such as `roll turn`. An empty string means that nothing happened.
 */
const kinds = (events: LudoEvent[]) => events.map((event) => event.t).join(' ')

describe('the generator', () => {
  test('returns the same numbers on every phone', () => {
    // The exact numbers matter, because saved games continue from a stored seed. A change to the
    // generator would alter their later rolls.
    expect(ludoRandom(0)).toEqual([0.26642920868471265, 1144366260])
    expect(ludoRandom(1)).toEqual([0.6270739405881613, 2693097702])
    let state = newLudoGame([0, 1, 2, 3], 0)
    const dice: number[] = []
    for (let k = 0; k < 8; k++) {
      // Only rolls are chained here, without moves. Each roll passes its next seed on in the
      // state. The first fraction, 0.266, gives 1 + floor(1.598) = 2.
      const rolled = rollLudo({ ...state, dice: null })
      for (const event of rolled.events) if (event.t === 'roll') dice.push(event.value)
      state = rolled.state
    }
    expect(dice).toEqual([2, 1, 2, 5, 6, 3, 6, 2])
  })

  test('the built-in opponent always picks the same pawn for the same state', () => {
    expect(pickHousePawn(game({}, { dice: 5 }))).toBeNull()
    // Pawn 3 is in the yard and can't use a 2, so three pawns remain. Across 40 seeds each of them
    // must be picked at least once, which shows that the pick depends on the seed.
    const picks = Array.from({ length: 40 }, (_, rng) => pickHousePawn(game({ 0: [1, 5, 9] }, { dice: 2, rng })))
    expect(new Set(picks)).toEqual(new Set([0, 1, 2]))
    expect(pickHousePawn(game({ 0: [1, 5, 9] }, { dice: 2, rng: 7 }))).toBe(picks[7])
  })
})

describe('the board', () => {
  test('has 52 adjacent squares that form a ring', () => {
    // Cells are arrays, which a set compares by identity. As strings, equal cells count once.
    expect(new Set(LUDO_RING.map(String)).size).toBe(52)
    LUDO_RING.forEach(([column, row], square) => {
      // The remainder joins the last square to the first. A diagonal step counts as adjacent,
      // because the ring cuts the inner corners, as from [5, 6] to [6, 5].
      const [nextColumn, nextRow] = LUDO_RING[(square + 1) % 52]!
      expect(Math.max(Math.abs(nextColumn - column), Math.abs(nextRow - row))).toBe(1)
    })
    expect(LUDO_SAFE_SQUARES).toEqual([0, 8, 13, 21, 26, 34, 39, 47])
  })

  // For seat 0, progress 50 is its last ring cell and 51 is already in the home lane, so it skips
  // ring square 51. The other seats check the rotation: [1, 6] turned once is [14 - 6, 1] = [8,
  // 1].
  test.each([
    [0, -1, null],
    [0, 0, [1, 6]],
    [0, 50, [0, 7]],
    [0, 51, [1, 7]],
    [0, 56, [7, 7]],
    [1, 0, [8, 1]],
    [2, 55, [9, 7]],
    [3, 51, [7, 13]],
  ])('seat %i at %i', (seat, progress, cell) => expect(ludoCell(seat, progress)).toEqual(cell))

  test('paths, squares and slots', () => {
    // Leaving the yard passes one cell, the start, whatever was rolled.
    expect(ludoPath(0, -1, 0)).toEqual([[1, 6]])
    expect(ludoPath(0, 49, 52)).toEqual([ludoCell(0, 50), ludoCell(0, 51), ludoCell(0, 52)])
    // Seat 3 starts on square 39, so progress 50 wraps round to (39 + 50) % 52 = 37. The yard, the
    // lane and home aren't on the ring.
    expect([-1, 0, 50, 51, 56].map((progress) => ludoRingSquare(3, progress))).toEqual([null, 39, 37, null, null])
    expect(cellCenter([7, 7])).toEqual([0.5, 0.5])
    // Slots run row by row, so the first is at the top left and the last at the bottom right. The
    // yard of seat 2 begins at cell [9, 9].
    const [first, , , last] = ludoYardSlots(2)
    expect(first![0]).toBeCloseTo((9 + 3 - 0.213 * 4.56) / 15)
    expect(last![1]).toBeCloseTo((9 + 3 + 0.217 * 4.56) / 15)
  })
})

// To compare seats, add each one's start to its progress. Seat 1 at 39 is on (13 + 39) % 52 = 0,
// the start of seat 0, and seat 2 at 38 is on (26 + 38) % 52 = 12. Seat 1 at 51 is in its own
// lane, so a pair there blocks nobody.
test.each<[what: string, pawns: Partial<Record<number, number[]>>, dice: number | null, movable: number[]]>([
  ['no die', { 0: [3] }, null, []],
  ['without a six, no pawn leaves the yard', { 0: [3] }, 5, [0]],
  ['with a six, pawns can leave the yard', { 0: [3] }, 6, [0, 1, 2, 3]],
  ['an opponent’s block on the start field keeps pawns in the yard', { 0: [3], 1: [39, 39] }, 6, [0]],
  ['a single opposing pawn on the start field doesn’t keep pawns in the yard', { 0: [3], 1: [39] }, 6, [0, 1, 2, 3]],
  ['a pawn needs the exact number to reach home', { 0: [52, 51, 56, 50] }, 5, [1, 3]],
  ['a pawn can stop before a block', { 0: [10], 1: [-1, -1, 51, 51], 2: [38, 38] }, 1, [0]],
  ['a pawn can’t move onto a block', { 0: [10], 2: [38, 38] }, 2, []],
  ['a pawn can’t pass a block', { 0: [10], 2: [38, 38] }, 3, []],
  ['a player’s own blocks don’t stop their pawns', { 0: [10, 12, 12] }, 2, [0, 1, 2]],
  ['a home lane is never blocked', { 0: [48], 1: [38, 38] }, 4, [0]],
])('%s', (_, pawns, dice, movable) => {
  expect(movablePawns(game(pawns, { dice }))).toEqual(movable)
})

test('a roll is blocked only if rival pairs are the reason why no pawn can use it', () => {
  // The pair is on square 12: a 1 stops before it, a 2 would land on it and a 3 would have to pass
  // it.
  expect([1, 2, 3].map((value) => isLudoBlocked(game({ 0: [10], 2: [38, 38] }), value))).toEqual([false, true, true])
  // With every pawn in the yard, a 5 is useless even without blocks, so rivals aren't the reason.
  expect(isLudoBlocked(game({}), 5)).toBe(false)
})

describe('rolls', () => {
  test('the third six in a row ends the turn', () => {
    // The first two sixes are used, taking the pawn from 10 to 16 and then to 22. Each move keeps
    // the turn and the streak, so the next six counts as the third.
    let { state } = applyLudoRoll(game({ 0: [10] }), 6)
    state = applyLudoRoll(moveLudoPawn(state, 0).state, 6).state
    // The third six moves nothing, so the pawn stays on 22. The new seed, 99, must still be
    // stored, or the next roll would repeat this one.
    const burnt = applyLudoRoll(moveLudoPawn(state, 0).state, 6, 99)
    expect(kinds(burnt.events)).toBe('roll burn turn')
    expect(burnt.state).toMatchObject({ turn: 1, sixStreak: 0, dice: null, rng: 99 })
    expect(burnt.state.progress[0]).toEqual([22, -1, -1, -1])
  })

  test('a six that no pawn can use ends the turn', () => {
    // Both pawns of seat 1 are on the start square of seat 0, whose pawns are all in the yard. The
    // bonus for a six comes with a move, so an unusable six earns nothing.
    const { state, events } = applyLudoRoll(game({ 1: [39, 39] }), 6)
    expect(kinds(events)).toBe('roll turn')
    expect(state).toMatchObject({ turn: 1, sixStreak: 0, dice: null })
  })
})

describe('moves', () => {
  // `turn` is the expected index after the move. A bonus shows as a missing `turn` event and an
  // unchanged index. In the capture case, seat 1's pawn at 50 is on square 11, which is passed but
  // not captured, while seat 2's pawn at 38 is on square 12, where the move ends. Without `pawn`,
  // the first movable pawn is used.
  test.each<[what: string, state: LudoState, events: string, turn: number, pawn?: number]>([
    ['an ordinary move ends the turn', game({ 0: [10] }, { dice: 2 }), 'move turn', 1],
    ['a six earns another roll', game({ 0: [10] }, { dice: 6, sixStreak: 1 }), 'move', 0],
    ['a capture earns another roll', game({ 0: [10], 1: [51, 50], 2: [38] }, { dice: 2 }), 'move capture', 0],
    ['a pawn on a safe square can’t be captured', game({ 0: [6], 1: [47] }, { dice: 2 }), 'move turn', 1],
    ['a pawn that reaches home earns another roll', game({ 0: [54] }, { dice: 2 }), 'move home', 0],
    ['a player’s last pawn that reaches home earns no roll', game({ 0: [56, 56, 50, 56] }, { dice: 6 }), 'move home finished turn', 1],
    ['players who have finished are skipped', game({ 0: [10] }, { dice: 2, ranking: [1, 2] }), 'move turn', 3],
    [
      'with four players, the game ends when the third one finishes',
      game({ 0: [56, 56, 50, 56] }, { dice: 6, ranking: [1, 2] }),
      'move home finished over',
      0,
    ],
    [
      'with two players, the game ends when the first one finishes',
      game({ 0: [56, 56, 50, 56] }, { dice: 6, seats: [0, 2] }),
      'move home finished over',
      0,
    ],
    ['an illegal move changes nothing', game({ 0: [10] }, { dice: 2 }), '', 0, 1],
  ])('%s', (_, state, events, turn, pawn = movablePawns(state)[0]!) => {
    const result = moveLudoPawn(state, pawn)
    expect(kinds(result.events)).toBe(events)
    expect(result.state.turn).toBe(turn)
    // A refused move must return the same object, not an equal copy.
    if (!events) expect(result.state).toBe(state)
  })

  test('without blocks two pawns are captured together, and `free-move` keeps the die', () => {
    const cfg: LudoRules = { ...DEFAULT_LUDO_RULES, blocks: false, captureBonus: 'free-move' }
    // Pawns 0 and 2 of seat 2 share square 12, which would be closed to seat 0 if blocks applied.
    // The die stays at 2 because the capturing pawn can use it again, from 12 to 14.
    const { state, events } = moveLudoPawn(game({ 0: [10], 2: [38, 5, 38] }, { cfg, dice: 2 }), 0)
    expect(events.slice(1)).toEqual([0, 2].map((pawn) => ({ t: 'capture', seat: 0, victim: 2, pawn, at: ludoCell(0, 12) })))
    expect(state).toMatchObject({ turn: 0, dice: 2 })
    expect(state.progress[2]).toEqual([-1, 5, -1, -1])
  })

  test('targets', () => {
    const state = game({ 0: [54, 53] }, { dice: 3 })
    // With a 3, the pawn at 54 would overshoot home at 56, the one at 53 lands on it exactly, and
    // the one in the yard needs a six.
    expect([0, 1, 2].map((pawn) => ludoTarget(state, pawn))).toEqual([null, [7, 7], null])
    expect(ludoTarget({ ...state, dice: 6 }, 2)).toEqual([1, 6])
    expect(ludoTarget({ ...state, dice: null }, 1)).toBeNull()
  })
})

describe('server data', () => {
  test('a board may contain objects instead of lists', () => {
    const wire = {
      seats: [3, 1],
      turn: 1,
      dice: 4,
      six_streak: 1,
      progress: { 1: { 0: 5, 1: 6, 2: 7, 3: 8 }, 3: [-1, 0, 56, 2] },
      ranking: [],
    }
    // Both the outer list and a seat's pawns may be objects with numeric keys. Seats that don't
    // play get empty lists, and a missing seed becomes 0.
    expect(ludoStateFromWire(wire)).toEqual({
      cfg: DEFAULT_LUDO_RULES,
      seats: [3, 1],
      turn: 1,
      dice: 4,
      sixStreak: 1,
      progress: [[], [5, 6, 7, 8], [], [-1, 0, 56, 2]],
      ranking: [],
      rng: 0,
    })
    expect(ludoStateFromWire({ ...wire, turn: null, progress: [] })).toMatchObject({ turn: 0, progress: [[], [], [], []] })
    // `turn` is an index into `seats`, not a seat number. With two seats, 2 is out of range and
    // falls back to 0.
    expect(ludoStateFromWire({ ...wire, turn: 2 }).turn).toBe(0)
    expect(ludoStateFromWire(null)).toMatchObject({ seats: [], dice: null })
  })

  const step = (more: Partial<LudoStep>): LudoStep => ({ version: 8, seat: 0, pawn: null, action: 'play', events: [], ...more })

  test('a roll uses the server’s value and keeps the seed', () => {
    const rolled = applyLudoStep(game({ 0: [10] }, { rng: 5 }), step({ events: [{ t: 'roll', seat: 0, value: 4 }] }))
    expect(rolled?.state).toMatchObject({ dice: 4, rng: 5 })
  })

  test('a capture gets the reward of the same captured pawn', () => {
    const taken = (pawn: number, coins: number): LudoEvent => ({ t: 'capture', seat: 0, victim: 2, pawn, at: [0, 0], coins })
    // The server lists rewards for pawns 0 and 1, but by the local rules only pawn 1, at 38, is
    // captured. It gets its own 3 coins and not the first reward in the list. The cell also comes
    // from the local rules, not from the server's [0, 0].
    const moved = applyLudoStep(game({ 0: [10], 2: [5, 38] }, { dice: 2 }), step({ pawn: 0, events: [taken(0, 9), taken(1, 3)] }))
    expect(moved?.events[1]).toEqual({ t: 'capture', seat: 0, victim: 2, pawn: 1, at: ludoCell(0, 12), coins: 3 })
  })

  test('a resignation doesn’t change the state', () => {
    const state = game({})
    expect(applyLudoStep(state, step({ action: 'forfeit' }))).toEqual({ state, events: [] })
  })

  test('a roll without a value and an impossible move are rejected', () => {
    // Without a die the step has to bring a roll, and this one has no events.
    expect(applyLudoStep(game({ 0: [10] }), step({}))).toBeNull()
    // Pawn 3 is in the yard, and a 2 doesn't let it out.
    expect(applyLudoStep(game({ 0: [10] }, { dice: 2 }), step({ pawn: 3 }))).toBeNull()
  })
})

describe('complete games', () => {
  const deepFreeze = (state: LudoState) => {
    // Modules run in strict mode, so a rule that writes to the old state throws here instead of
    // silently changing it.
    for (const part of [state, state.progress, state.ranking, ...state.progress]) Object.freeze(part)
    return state
  }
  const free: LudoRules = { ...DEFAULT_LUDO_RULES, blocks: false, captureBonus: 'free-move' }

  test.each([
    ['four seats', [3, 0, 1, 2], DEFAULT_LUDO_RULES],
    ['two seats', [3, 1], DEFAULT_LUDO_RULES],
    ['other rules', [0, 1, 2, 3], free],
  ])('%s: random games end without breaking a rule', (_, seats, cfg) => {
    for (let seed = 0; seed < 30; seed++) {
      let state = newLudoGame(seats, seed * 7919, cfg)
      let steps = 0
      while (!isLudoOver(state)) {
        const seat = ludoSeatToMove(state)
        // This is the same object as `state`, not a copy. It still holds the old position after
        // the step because the rules build new states.
        const before = deepFreeze(state)
        const pawn = pickHousePawn(state)
        // `pawn` can't be null once a die is set, because `checkResult` has made sure that a die
        // is only left standing if some pawn can use it.
        const result: LudoResult = state.dice === null ? rollLudo(state) : moveLudoPawn(state, pawn!)
        state = result.state
        checkResult(before, seat, result)
        // Turns a game that never ends into a failure instead of a hanging test.
        expect(++steps).toBeLessThan(20_000)
      }
      // The game ends when one seat is left, and that seat gets no place.
      expect(state.ranking).toHaveLength(seats.length - 1)
    }
  })

  function checkResult(before: LudoState, seat: number, { state, events }: LudoResult) {
    const { seats, cfg, ranking } = state
    const last = events.at(-1)!
    // A final `turn` event must name the seat that now moves, and that seat can't have finished.
    // Without one, the turn must be unchanged. `over` has to agree with `isLudoOver`, a streak of
    // three may not survive, and ranked seats need all their pawns at home.
    const broken =
      (last.t === 'turn' ? last.seat !== ludoSeatToMove(state) || ranking.includes(last.seat) : state.turn !== before.turn) ||
      (last.t === 'over') !== isLudoOver(state) ||
      (state.dice !== null && movablePawns(state).length === 0) ||
      state.sixStreak > 2 ||
      ranking.some((done) => state.progress[done]!.some((at) => at !== LUDO_HOME)) ||
      seats.some((each) => {
        const pawns = state.progress[each]!
        const lost = events.filter((event) => event.t === 'capture' && event.victim === each).length
        // Pawns of the seats that didn't move may change only by capture, so the number of changed
        // pawns must equal the number of capture events against that seat.
        const gone = pawns.filter((at, pawn) => at !== before.progress[each]![pawn])
        return pawns.length !== cfg.pawns || pawns.some((at) => at < -1 || at > LUDO_HOME) || (each !== seat && gone.length !== lost)
      })
    // This comparison can't succeed. It makes the test fail with both states and the events in the
    // message.
    if (broken) expect({ before, state, events }).toBe('a sound step')
  }
})
