import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { DAY, MINUTE } from '#/lib/time'
import { startStandIn } from '../standIn'
import type { User } from '../world'
import { gameSettings, type Match, matchById, matchCard, openMatch, playAction } from './matches'
import type { QuizBoard } from './quiz'

let server: Awaited<ReturnType<typeof startStandIn>>
let sara: User
let match: Match
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

const ways = { lang: 'fa', quick: 1, onlyLikes: false, plays: true, owl: false } as unknown as User['ways']
// Only `Date` is faked, so real timers keep running for the server.
beforeEach(() => {
  // Time passes only when a test says so.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { world } = server.standIn
  sara = world.addUser({ name: 'Sara' })
  // Sara sits in seat 0 and the neighbour in seat 1. The tests index `seats` by this order.
  match = openMatch(server.standIn, 'quiz', [sara, world.addUser({ name: 'Neighbour', ways })])
})
afterEach(() => void vi.useRealTimers())

const now = () => matchById(server.standIn, match.id)
const act = (name: string, data = {}) => playAction(server.standIn, sara, match.id, name, data)
/** Advances the match's time. */
function pass(seconds: number): void {
  // Reading through `now()` first applies what is already due, then the times move. `until` stays
  // as it is, so matches at different times need the system clock instead.
  const board = now().board as QuizBoard
  const back = (at: number) => at - seconds * 1000
  const seats = board.seats.map((seat) => ({ ...seat, nextAt: back(seat.nextAt), endsAt: seat.endsAt && back(seat.endsAt) }))
  match.board = { ...board, seats }
}

test('a resident gets ready and answers all six questions, even while the user still thinks', () => {
  const [, neighbour] = (now().board as QuizBoard).seats
  expect(neighbour!.ready).toBe(false)
  pass(5)
  expect((now().board as QuizBoard).seats[1]!.ready).toBe(true)
  act('next')
  // The slowest guess takes 3600 + 7000 ms, so twelve seconds are enough for the neighbour's first
  // answer.
  for (let k = 0; k < 12; k++) pass(1)
  const { opponent } = matchCard(server.standIn.world, now(), sara) as unknown as { opponent: { pips: string[] } }
  // The opponent's results are shown only for questions that the user has answered too.
  expect(opponent.pips[0]).toBe('done')
  pass(100)
  expect((now().board as QuizBoard).seats[1]!.answers).toHaveLength(6)
})

test('a player who never answers loses, and the match ends', () => {
  // Sara never sends `next`. Her first question is missed 45 seconds after her planned start, and
  // later ones open and run out by themselves.
  for (let minute = 0; minute < 5; minute++) pass(60)
  const { state, result } = now()
  expect(state).toBe('done')
  expect(result!.players.find(({ user_id }) => user_id === sara.id)).toMatchObject({ correct: 0 })
})

test('if they don’t play at the same time, a resident doesn’t wait for the user, who has a day and misses one question at a time', () => {
  const { world } = server.standIn
  gameSettings(world, sara, 'quiz').live = false
  match = openMatch(server.standIn, 'quiz', [sara, world.addUser({ name: 'Neighbour', ways })])
  vi.setSystemTime(Date.now() + 5 * MINUTE)
  expect((now().board as QuizBoard).seats.map(({ answers }) => answers.length)).toEqual([0, 6])
  expect(matchCard(server.standIn.world, now(), sara)).toMatchObject({ state: 'playing', live: false })
  act('next')
  vi.setSystemTime(Date.now() + 5 * MINUTE)
  // A missed question leaves `endsAt` null here, so no second one runs out until Sara sends `next`
  // again.
  expect((now().board as QuizBoard).seats[0]).toMatchObject({ answers: [{ c: -1 }], endsAt: null })
  act('next')
  act('answer', { round: 1, choice: 1 })
  vi.setSystemTime(Date.now() + DAY)
  expect(now().state).toBe('done')
})

test('no question comes twice in ten matches', () => {
  const { world } = server.standIn
  const next = () => openMatch(server.standIn, 'quiz', [sara, world.addUser()]).board as QuizBoard
  const questions = Array.from({ length: 10 }, next).flatMap(({ seats }) => seats[0]!.questions)
  // Ten matches with six questions each give 60 different ones only if nothing repeats.
  expect(new Set(questions).size).toBe(60)
})

test('an answer that arrives twice counts once', () => {
  act('next')
  act('answer', { round: 0, choice: 1 })
  act('answer', { round: 0, choice: 2 })
  expect((now().board as QuizBoard).seats[0]!.answers).toMatchObject([{ c: 1 }])
  expect(() => act('answer', { round: 3, choice: 1 })).toThrow('illegal_step')
})

test('no lifeline works after the last question', () => {
  act('next')
  // The next question accepts answers while the last result is still showing, so no time has to
  // pass between rounds.
  for (let round = 0; round < 6; round++) act('answer', { round, choice: 1 })
  for (const id of ['time', 'cut2', 'skip']) expect(() => act('lifeline', { id })).toThrow('lifeline_used')
})
