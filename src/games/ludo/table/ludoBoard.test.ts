import { expect, test } from 'vitest'
import { parseMatch } from '#/games/platform/match/gameMatch'
import { hasMovesLeft, openingSeat } from '../lobby/lobbySeats'
import { rotateToFirstSeat } from '../lobby/ludoHandoff'
import { LUDO_HOME } from '../rules/ludoGrid'
import { applyLudoRoll, moveLudoPawn } from '../rules/ludoRules'
import { LUDO_SEAT_ORDER, spinFor } from '../rules/ludoSeats'
import { isLast, type LudoState, newLudoGame } from '../rules/ludoState'
import { LUDO_BOARD_LIST } from '../stall/ludoThemes'
import { motionBetween } from './ludoMotion'
import { ludoStandings, placesIn } from './ludoResults'
import { findTopCapturer } from './ludoTable'
import { placePawns, turnPoint } from './placePawns'

const [THEME] = LUDO_BOARD_LIST

/** Pawns that aren't given are in the yard. */
function game(pawns: Partial<Record<number, number[]>>, more: Partial<LudoState> = {}): LudoState {
  const fresh = newLudoGame([0, 1, 2, 3], 0)
  return { ...fresh, progress: fresh.progress.map((yard, seat) => yard.map((at, pawn) => pawns[seat]?.[pawn] ?? at)), ...more }
}

test('a moving pawn visits every field, a captured one stays until it lands, and one from the yard appears at its start', () => {
  // Field 14 of seat 0 is field 1 of seat 1.
  const before = game({ 0: [10], 1: [1] }, { dice: 4 })
  const { state } = moveLudoPawn(before, 0)
  const motion = motionBetween(before, state)
  expect(motion?.walk).toMatchObject({ key: '0:0', cells: { length: 5 } })
  expect(motion?.taken).toEqual([{ key: '1:0', seat: 1, cell: motion!.walk!.cells.at(-1) }])

  const six = game({}, { dice: 6 })
  expect(motionBetween(six, moveLudoPawn(six, 2).state)).toEqual({ walk: null, taken: [], entered: ['0:2'] })
  expect(motionBetween(six, applyLudoRoll({ ...six, dice: null }, 5).state)).toBeNull()
})

test('pawns on the same field are slightly offset, and the last one shows their number', () => {
  const placed = placePawns(game({ 0: [8, 8], 1: [47] }), THEME!)
  const pawnsOnTrack = placed.filter(({ inYard }) => !inYard)
  expect(pawnsOnTrack.map(({ stack }) => stack)).toEqual([0, 0, 3])
  expect(new Set(pawnsOnTrack.map(({ u, v }) => `${u} ${v}`)).size).toBe(3)
})

test.each([0, 1, 2, 3])('the board is rotated so that the yard of seat %i is at the bottom left', (seat) => {
  const ownPawns = placePawns(game({}), THEME!, spinFor(seat)).filter((pawn) => pawn.seat === seat)
  for (const { u, v } of ownPawns) expect([u < 0.4, v > 0.6]).toEqual([true, true])
  expect(turnPoint([0.1, 0.2], 4)).toEqual([expect.closeTo(0.1), expect.closeTo(0.2)])
})

test.each([
  [{ 3: 5, 0: 6, 1: 6, 2: 2 }, 0],
  [{ 3: 6, 0: 1, 1: 6, 2: 2 }, 3],
  [{ 3: 1, 0: 2, 1: 3, 2: 4 }, 2],
])('of the throws %o the highest gets the first turn, and of equal ones the earlier seat', (throws, first) => {
  expect(openingSeat(LUDO_SEAT_ORDER.four, throws)).toBe(first)
  expect(rotateToFirstSeat(LUDO_SEAT_ORDER.four, first)[0]).toBe(first)
})

test('only a single leader in captures is marked, and only a single last player counts as last', () => {
  expect([findTopCapturer([0, 0, 0, 0]), findTopCapturer([2, 1, 0, 2]), findTopCapturer([1, 0, 3, 2])]).toEqual([null, null, 2])
  expect(isLast(game({ 0: [5], 1: [5], 2: [5] }), 3)).toBe(true)
  expect(isLast(game({ 0: [5], 1: [5] }), 3)).toBe(false)
})

test.each<[what: string, ranking: number[], gaveUp: number[], paid: number[], places: number[]]>([
  ['nobody gave up', [2, 0, 1], [], [2, 0, 1], [2, 0, 1, 3]],
  ['all others gave up, although one of them got a reward', [], [3, 0, 2], [0, 1], [1, 3, 0, 2]],
  ['the built-in opponent continued for two players, and finished first for one of them', [0, 1, 3], [3, 0], [1, 2], [1, 2, 0, 3]],
  ['the first player to finish left before the others had finished', [2, 0, 1], [2], [2, 0, 1], [2, 0, 1, 3]],
])('places at a table of four: %s', (_, ranking, gaveUp, paid, places) => {
  const seats = [3, 0, 1, 2]
  const state = game({}, { seats, ranking })
  const players = seats.map((seat) => ({ seat, user: { id: seat + 10 }, state: gaveUp.includes(seat) ? 'forfeit' : 'playing' }) as const)
  const result = { void: false, players: seats.map((seat) => ({ user_id: seat + 10, coins: paid.includes(seat) ? 6 : 0, xp: 0 })) }
  expect(ludoStandings(state, [], placesIn(state, players, result)).map(({ seat }) => seat)).toEqual(places)
})

test('a standing contains the captures and the pawns at home', () => {
  const ended = game({ 3: [LUDO_HOME, LUDO_HOME, LUDO_HOME, LUDO_HOME] }, { seats: [3, 1], ranking: [3] })
  expect(ludoStandings(ended, [0, 1, 0, 2])).toEqual([
    { seat: 3, captures: 2, home: 4, pawns: 4 },
    { seat: 1, captures: 1, home: 0, pawns: 4 },
  ])
})

test('a user who has finished isn’t held by the running match', () => {
  const match = (ranking: number[]) => parseMatch({ id: 1, game: 'monch', players: [{ seat: 0, user: { id: -1 } }], board: { ranking } })!
  expect([[], [2], [2, 0]].map((ranking) => hasMovesLeft(match(ranking)))).toEqual([true, true, false])
})
