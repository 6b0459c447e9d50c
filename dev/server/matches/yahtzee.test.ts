/*
 * Plays two-seat matches by calling the rules object directly, with no server in between.
 * createGame keeps the current board and a clock in a closure: act applies a player's action at
 * the present time, while pass moves the clock and then plays the events that have fallen due.
 * Tests read the outcome from the board itself, or through told for what others are shown of a
 * seat.
 */
import { expect, test } from 'vitest'
import { YAHTZEE_BOXES } from '#/games/yahtzee/rules/yahtzeeScore'
import { yahtzee } from './yahtzee'

type Board = ReturnType<typeof yahtzee.startBoard>
const MINUTE = 60_000

/** A match with its own clock. */
function createGame(house: number[] = []) {
  let now = 1_000_000
  let board: Board = yahtzee.startBoard([0, 1], 7, { now, settings: {} })
  return {
    see: () => board,
    act(seat: number, name: string, data: object = {}) {
      // The seat's current round is sent by default, and data can override it, which is how a test
      // sends a stale round.
      const turn = yahtzee.actions[name]!.run(board, { round: board.seats[seat]!.player.round, ...data }, { seat, now, version: 0 })
      if (turn) board = turn.board
      return turn?.step ?? null
    },
    pass(ms: number) {
      now += ms
      const steps: unknown[] = []
      // One call yields at most one event, so the loop asks again with the new board until nothing
      // is due.
      for (;;) {
        const passed = yahtzee.anytime!.nextEvent(board, now, { isBot: (seat) => house.includes(seat), version: 0 })
        if (!passed) return steps
        board = passed.board
        steps.push({ ...passed.step, seat: passed.seat })
      }
    },
  }
}
const told = (board: Board, seat: number) => yahtzee.playerView!(board, seat, { isBot: false, left: false }) as Record<string, unknown>

test('both play at once with the same dice, and see of each other only the rounds that both completed', () => {
  const { act, see } = createGame()
  expect(act(0, 'roll')).toEqual({ action: 'rolled' })
  expect(act(1, 'roll')).toEqual({ action: 'rolled' })
  const [first, second] = see().seats
  expect(first!.dice).toEqual(second!.dice)
  expect(act(0, 'score', { box: 'chance' })).toEqual({ action: 'scored' })
  // Seat 0 is in round 1 but seat 1 still in round 0, so the filled box stays hidden.
  expect(told(see(), 0)).toMatchObject({ round: 1, card: {}, total: 0 })
  act(1, 'score', { box: 'ones' })
  expect(told(see(), 0)).toMatchObject({ round: 1, card: { chance: expect.any(Number) } })
  expect(() => act(0, 'roll', { round: 0 })).toThrow('stale_round')
  // Round 1 has no throw yet, so there is nothing to score and the board stays as it was.
  expect(act(0, 'score', { box: 'twos' })).toBeNull()
})

test('when a player’s time runs out, the server fills a box, after a throw if necessary', () => {
  const { act, pass, see } = createGame()
  act(0, 'roll')
  // A round lasts 75 seconds: nothing is due after 60, and both seats lapse by 90.
  expect(pass(MINUTE)).toEqual([])
  expect(pass(MINUTE / 2)).toEqual([
    { action: 'lapsed', seat: 0 },
    { action: 'lapsed', seat: 1 },
  ])
  expect(see().seats.map(({ player }) => player.log)).toMatchObject([[{ auto: true }], [{ auto: true }]])
})

test('a resident plays a whole match, and the winner is paid', () => {
  const { act, pass, see } = createGame([1])
  for (const box of YAHTZEE_BOXES) {
    act(0, 'roll')
    act(0, 'score', { box })
  }
  expect(yahtzee.seatToPlay(see())).toBe(1)
  // The waits between computer moves are at most 4.8 seconds, so 13 minutes leave room for over
  // 160 steps.
  pass(13 * MINUTE)
  expect(yahtzee.seatToPlay(see())).toBeNull()
  const [mine, theirs] = see().seats.map(({ player }) => player.total) as [number, number]
  expect(theirs).toBeGreaterThan(mine)
  expect(yahtzee.finalPlaces(see())).toEqual([1, 0])
  expect([0, 1].map((seat) => yahtzee.resultFields!(see(), seat))).toMatchObject([
    { seat: 0, outcome: 'lose', coins: expect.any(Number) },
    { seat: 1, outcome: 'win' },
  ])
})

test('leaving loses the match, whatever the score', () => {
  const { act, see } = createGame()
  act(0, 'roll')
  act(0, 'score', { box: 'chance' })
  act(0, 'leave')
  expect(yahtzee.seatToPlay(see())).toBeNull()
  expect(yahtzee.finalPlaces(see())).toEqual([1, 0])
  expect(told(see(), 0)).toMatchObject({ forfeit: true })
})
