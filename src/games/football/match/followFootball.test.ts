import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { type Match, matchCard, openMatch, playAction } from '../../../../dev/server/matches/matches'
import { standInForTests } from '../../../../dev/server/standInForTests'
import type { User } from '../../../../dev/server/world'
import { parseMatch } from '../../platform/match/gameMatch'
import { discBodyIndex, type FootballSide } from '../rules/world'
import { type FollowedFootball, type FootballShow, followFootball } from './followFootball'
import { footballSince } from './footballCalls'
import { mySideIn } from './footballView'

// Without a socket, turns only arrive through the API.
vi.stubGlobal('WebSocket', { OPEN: 1 })
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }))
const server = standInForTests()

let [me, reza]: User[] = []
let match: Match
let sync: FollowedFootball
let show: FootballShow
/** The effects shown so far, in order. */
let shown: string[]

const seatOf = (user: User) => match.seats.find((seat) => seat.user === user.id)!.seat
const sideOf = (user: User): FootballSide => (seatOf(user) === 0 ? 'a' : 'b')
const pitch = () => (match.board as { state: { bodies: unknown[]; turn: FootballSide; score: object } }).state
const forward = (user: User) => (sideOf(user) === 'a' ? 20_000 : -20_000)
const rezaShoots = () => playAction(server.standIn, reza!, match.id, 'shot', { disc: 3, ix: forward(reza!), iy: 0, version: match.version })
const shoot = () => sync.shootDisc(3, forward(me!), 0)
const state = () => sync.store.getState()
const receiveTurns = async (since = state().view.version) => {
  const { events, deadline_at: deadlineAt } = await footballSince(match.id, since)
  await Promise.all(events.map((turn) => sync.enqueueTurn(turn, { deadlineAt })))
}

beforeEach(async () => {
  me = await server.signIn()
  reza = server.standIn.world.addUser({ name: 'Reza' })
  match = openMatch(server.standIn, 'football', [me, reza])
  pitch().turn = sideOf(me)
  shown = []
  const record = (what: string) => () => void shown.push(what)
  show = {
    playShot: async () => void shown.push('play'),
    wait: async () => {},
    onKick: (isMine) => shown.push(isMine ? 'my kick' : 'their kick'),
    showBodies: () => {},
    onGoal: record('goal'),
    onTimeout: record('timeout'),
    onOwnTurn: record('turn'),
    onEnd: record('end'),
    onStaleShot: record('stale'),
  }
  sync = followFootball(match.id, () => show, parseMatch(matchCard(server.standIn.world, match, me)))
  stop = sync.startFollowing()
})
let stop = () => {}
afterEach(() => stop())

test('the user’s shot plays at once and only once, even if it is confirmed several times', async () => {
  const sent = shoot()
  expect(shown).toEqual(['my kick', 'play'])
  expect(state().busy).toBe(true)
  await sent
  await receiveTurns(0)
  expect(shown).toEqual(['my kick', 'play'])
  expect(state()).toMatchObject({ busy: false, bodies: pitch().bodies, view: { version: 1, turn: sideOf(reza!) } })
  await shoot()
  expect(match.version).toBe(1)

  rezaShoots()
  await receiveTurns()
  expect(shown.slice(2)).toEqual(['their kick', 'play', 'turn'])
  expect(state().shots).toEqual({ a: 1, b: 1 })
})

test.each([
  ['refused', { status: 409 }, ['stale'], 0],
  ['lost on the way and sent again', { drop: 'before' }, [], 1],
  ['lost at every attempt', { drop: 'before', times: 3 }, ['stale'], 0],
  ['accepted, although the response is lost', { drop: 'after' }, [], 1],
] as const)('a shot that is %s', async (_, error, expected, version) => {
  server.standIn.trouble({ on: 'POST /games/football/matches/:id/shot', ...error })
  await shoot()
  expect(shown).toEqual(['my kick', 'play', ...expected])
  expect(state()).toMatchObject({ busy: false, bodies: pitch().bodies, view: { version } })
})

test('a shot that counts isn’t called refused if the server refuses its repetition', async () => {
  const on = 'POST /games/football/matches/:id/shot'
  server.standIn.trouble({ on, drop: 'after' })
  server.standIn.trouble({ on, status: 409 })
  await shoot()
  expect(shown).toEqual(['my kick', 'play'])
  expect(state()).toMatchObject({ busy: false, bodies: pitch().bodies, view: { version: 1 } })
})

test('if a turn is missing, the whole match is reloaded, and no shot plays', async () => {
  await shoot()
  rezaShoots()
  const { events } = await footballSince(match.id, 1)
  await sync.enqueueTurn({ ...events[0]!, version: 3 }, { deadlineAt: null })
  expect(shown).toEqual(['my kick', 'play'])
  expect(state()).toMatchObject({ bodies: pitch().bodies, view: { version: 2, turn: sideOf(me!) } })
})

test('a goal is celebrated before the next effect, and the result follows the last turn', async () => {
  const ownSide = sideOf(me!)
  const at = (x: number) => (ownSide === 'a' ? x : 1.6 - x)
  const { bodies } = pitch()
  bodies[10] = [at(1.45), 0.5]
  bodies[discBodyIndex(ownSide, 3)] = [at(1.3), 0.5]
  bodies[discBodyIndex(ownSide === 'a' ? 'b' : 'a', 0)] = [at(1.2), 0.9]
  await sync.resyncMatch()
  await shoot()
  playAction(server.standIn, reza!, match.id, 'leave', {})
  // There is no event for it, so the app requests the match.
  await vi.waitFor(() => expect(state().phase).toBe('over'))
  expect(shown).toEqual(['my kick', 'play', 'goal', 'end'])
  expect(state()).toMatchObject({ phase: 'over', view: { state: 'done', score: { [ownSide]: 1 }, turn: null } })
  expect(mySideIn(state())).toBe(ownSide)
  expect(state().view.result?.players.find(({ user_id }) => user_id === me!.id)).toMatchObject({ outcome: 'win', coins: 5 })

  // A match that is opened after its end shows the same result.
  const late = followFootball(match.id, () => show)
  const stopLate = late.startFollowing()
  await vi.waitFor(() => expect(late.store.getState()).toMatchObject({ phase: 'over', shots: { [ownSide]: 1 } }))
  stopLate()
})

test('a user who resigns just after the end stays for the result', async () => {
  playAction(server.standIn, reza!, match.id, 'leave', {})
  expect(await sync.resignMatch()).toBe(true)
  expect(state().view.result?.players.find(({ user_id }) => user_id === me!.id)).toMatchObject({ outcome: 'win' })
})

test('a shot that got stuck doesn’t bring back an older turn when it ends', async () => {
  let endShot = () => {}
  show.playShot = () => new Promise((resolve) => (endShot = resolve))
  pitch().turn = sideOf(reza!)
  await sync.resyncMatch()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  rezaShoots()
  void receiveTurns()
  await vi.waitFor(() => expect(state().busy).toBe(true))
  playAction(server.standIn, me!, match.id, 'shot', { disc: 3, ix: forward(me!), iy: 0, version: 1 })
  await vi.advanceTimersByTimeAsync(15_000)
  await vi.waitFor(() => expect(state().view.version).toBe(2))
  endShot()
  await vi.advanceTimersByTimeAsync(0)
  expect(state()).toMatchObject({ busy: false, bodies: pitch().bodies, view: { version: 2, turn: sideOf(reza!) } })
})
