/*
 * Plays football matches against the rules directly, with time that advances only in `pass`. The
 * helper does the server's part: it keeps the table and the version, hands actions and due events
 * to the rules, and stores the table that they return. `put` replaces parts of the table, to set
 * up a situation without playing up to it.
 */
import { expect, test } from 'vitest'
import { discBodyIndex } from '#/games/football/rules/world'
import { type FootballTable, football } from './football'

const START = 1_000_000
const HARD = { disc: 3, ix: 20_000, iy: 0 }

/** A match with its own clock, starting at 0. */
function createGame(house: number[] = [], settings: Record<string, unknown> = {}) {
  let table = football.startBoard([0, 1], 7, {
    now: START,
    settings,
    players: [0, 1].map((seat) => ({ isBot: house.includes(seat), settings })),
  })
  // Starts at the beginning of the first turn, after the pause in which the players see each
  // other.
  let now = table.startedAt
  let version = 0
  const applyTurn = (turn: { board: FootballTable; step: Record<string, unknown> | null } | null) => {
    if (!turn) return null
    table = turn.board
    version++
    return turn.step
  }
  return {
    see: () => table,
    put: (change: Partial<FootballTable>) => {
      table = { ...table, ...change }
    },
    act: (seat: number, name: string, data: object = HARD) =>
      applyTurn(football.actions[name]!.run(table, { version, ...data }, { seat, now, version })),
    pass(ms: number) {
      now += ms
      const kinds: unknown[] = []
      // Ends when nothing more is due, which is certain once the match is finished, because nobody
      // has the turn then.
      for (;;) {
        const passed = football.anytime!.nextEvent(table, now, { isBot: (seat) => house.includes(seat), version })
        if (!passed) return kinds
        kinds.push(applyTurn(passed)!.kind)
      }
    },
  }
}
const pays = (table: FootballTable) => [0, 1].map((seat) => football.resultFields!(table, seat))

test('a shot counts once, on the player’s turn, and only for the positions at which it was aimed', () => {
  const { act, see } = createGame()
  expect(() => act(1, 'shot')).toThrow('not_your_turn')
  // In order: no such disc, no speed, too much speed, a fraction, and a text instead of a number.
  for (const data of [{ disc: 5 }, { ix: 0 }, { ix: 27_000 }, { iy: 0.5 }, { disc: '1' }])
    expect(act(0, 'shot', { ...HARD, ...data })).toBeNull()
  expect(act(0, 'shot')).toMatchObject({ kind: 'shot', disc: 3, after: { turn: 'b', turns: 1 } })
  // It is this player's turn now, but the version has moved on to 1, so a shot aimed at version 0
  // is refused.
  expect(() => act(1, 'shot', { ...HARD, version: 0 })).toThrow('stale_turn')
  expect(see().state.bodies[3]).not.toEqual([0.62, 0.38])
})

test('a turn begins after the last shot was shown, and a player who misses three turns loses', () => {
  const { act, pass, see } = createGame()
  act(0, 'shot')
  expect(see().turnAt).toBeGreaterThan(see().startedAt + 500)
  expect(pass(12_000)).toEqual([])
  // Five turns of 12 seconds pass. Side b misses the first, third and fifth, and its third miss
  // ends the match.
  expect(pass(60_000)).toEqual(['timeout', 'timeout', 'timeout', 'timeout', 'forfeit'])
  expect(see()).toMatchObject({ left: 'b', state: { phase: 'finished', turn: null, misses: { a: 2, b: 3 } } })
  expect(football.finalPlaces(see())).toEqual([0, 1])
  expect(pays(see())).toMatchObject([
    { outcome: 'win', forfeit: false },
    { outcome: 'lose', forfeit: true, coins: 0 },
  ])
})

test('a ball that still rolls when the time runs out can score', () => {
  const { act, put, see } = createGame()
  const bodies = see().state.bodies.with(10, [1.45, 0.5]).with(discBodyIndex('a', 3), [1.3, 0.5]).with(discBodyIndex('b', 0), [1.2, 0.9])
  // The time ends 100 ms after the start, before the shot has been shown, so the shot also
  // finishes the match.
  put({ state: { ...see().state, bodies }, endsAt: see().startedAt + 100 })
  expect(act(0, 'shot')).toMatchObject({ goal: 'a', after: { score: { a: 1, b: 0 }, phase: 'finished', turn: null } })
  expect(pays(see())).toMatchObject([{ outcome: 'win', coins: 5 }, { outcome: 'lose' }])
})

test('residents finish a match within its time, and score some goals', () => {
  const { pass, see } = createGame([0, 1], { minutes: 5 })
  const kinds = pass(310_000)
  expect(kinds.length).toBeGreaterThan(25)
  // The last event is left out because it may be the final whistle instead of a shot.
  expect(new Set(kinds.slice(0, -1))).toEqual(new Set(['shot']))
  expect(see().state).toMatchObject({ phase: 'finished', turn: null })
  expect(see().state.score.a + see().state.score.b).toBeGreaterThan(0)
})
