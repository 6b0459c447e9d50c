import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { startStandIn } from '../standIn'
import type { User } from '../world'
import { type Match, matchById, matchCard, openMatch, play } from './matches'
import type { QuizBoard } from './quiz'

let server: Awaited<ReturnType<typeof startStandIn>>
let sara: User
let match: Match
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

const ways = { lang: 'fa', quick: 1, onlyLikes: false, plays: true, owl: false } as unknown as User['ways']
beforeEach(() => {
  // Time passes only when a test says so.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { world } = server.standIn
  sara = world.addUser({ name: 'Sara' })
  match = openMatch(server.standIn, 'quiz', [sara, world.addUser({ name: 'Neighbour', ways })])
})
afterEach(() => void vi.useRealTimers())

const now = () => matchById(server.standIn, match.id)
const act = (name: string, data = {}) => play(server.standIn, sara, match.id, name, data)
/** Lets time pass in the match. */
function pass(seconds: number): void {
  const board = now().board as QuizBoard
  const back = (at: number) => at - seconds * 1000
  const seats = board.seats.map((seat) => ({ ...seat, nextAt: back(seat.nextAt), endsAt: seat.endsAt && back(seat.endsAt) }))
  match.board = { ...board, seats }
}

test('a neighbour gets ready and plays all six, also while the person thinks', () => {
  const [, neighbour] = (now().board as QuizBoard).seats
  expect(neighbour!.ready).toBe(false)
  pass(5)
  expect((now().board as QuizBoard).seats[1]!.ready).toBe(true)
  act('next')
  for (let k = 0; k < 12; k++) pass(1)
  const { opponent } = matchCard(server.standIn.world, now(), sara) as unknown as { opponent: { pips: string[] } }
  // Whether they were right is told only of questions that the person has answered too.
  expect(opponent.pips[0]).toBe('done')
  pass(100)
  expect((now().board as QuizBoard).seats[1]!.answers).toHaveLength(6)
})

test('who never answers loses all the same, and the match ends', () => {
  for (let minute = 0; minute < 5; minute++) pass(60)
  const { state, result } = now()
  expect(state).toBe('done')
  expect(result!.players.find(({ user_id }) => user_id === sara.id)).toMatchObject({ correct: 0 })
})

test('an answer that comes twice counts once', () => {
  act('next')
  act('answer', { round: 0, choice: 1 })
  act('answer', { round: 0, choice: 2 })
  expect((now().board as QuizBoard).seats[0]!.answers).toMatchObject([{ c: 1 }])
  expect(() => act('answer', { round: 3, choice: 1 })).toThrow('illegal_step')
})

test('after the last question there is nothing to help with', () => {
  act('next')
  for (let round = 0; round < 6; round++) act('answer', { round, choice: 1 })
  for (const id of ['time', 'cut2', 'skip']) expect(() => act('lifeline', { id })).toThrow('lifeline_used')
})
