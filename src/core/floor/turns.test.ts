/*
 * Runs the turn queue of turns.ts on fake timers and records who gets to speak. Each asked speaker
 * pushes its text into one shared list, so the order of that list is the order of turns. The
 * queue's store lives as long as the module, so each test has to leave it idle for the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearAlert, pushAlert } from '#/ui/kit/alertStore'
import type { Speaker } from './speakers'
import { inTurn, setDoing } from './turns'

let heard: string[] = []
const ask = (kind: Speaker, says: string = kind) => inTurn(kind, () => heard.push(says))
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(() => {
  vi.useFakeTimers()
  heard = []
})
afterEach(async () => {
  // The notice goes first, since nobody speaks under it. The long wait then lets rests, pauses and
  // late speakers run out before real timers return.
  clearAlert()
  setDoing('browse')
  await pass(200_000)
  vi.useRealTimers()
})

test.each([
  ['browse', ['match', 'news', 'warning', 'gift', 'visits', 'update']],
  ['read', ['match', 'news', 'warning', 'visits']],
  ['talk', ['match', 'news', 'warning']],
  ['make', []],
  ['play', []],
] as const)('who may speak up while somebody is at “%s”', async (doing, expected) => {
  setDoing(doing)
  const callOff = (['match', 'news', 'warning', 'gift', 'visits', 'update'] as const).map((kind) => ask(kind))
  await pass(200_000)
  expect(heard).toEqual(expected)
  // Whoever wasn't heard still waits, and would speak once the cleanup returns to browsing. For
  // the others this does nothing.
  for (const stop of callOff) stop()
})

test('people come one soon after the other, and what can wait comes a minute later', async () => {
  for (const kind of ['badge', 'gift', 'match', 'news'] as const) ask(kind)
  await pass(0)
  // Nobody else had asked yet.
  expect(heard).toEqual(['badge'])
  await pass(600)
  expect(heard).toEqual(['badge', 'match'])
  await pass(600)
  expect(heard).toEqual(['badge', 'match', 'news'])
  await pass(59_000)
  expect(heard).toHaveLength(3)
  // 60.2 seconds have passed so far; the gift waits a minute from the last turn that began a
  // pause.
  await pass(1000)
  expect(heard).toEqual(['badge', 'match', 'news', 'gift'])
})

test('nothing takes the place of a notice, and of several visits the last word tells', async () => {
  pushAlert({ id: 'copied', title: 'Copied' })
  ask('visits', 'one visit')
  ask('visits', 'two visits')
  // Called off while the notice still blocks it; once it had run, this would change nothing.
  ask('news')()
  await pass(60_000)
  expect(heard).toEqual([])
  clearAlert()
  await pass(600)
  expect(heard).toEqual(['two visits'])
})

test('a question keeps the floor until it is answered', async () => {
  let answer = () => {}
  inTurn('permission', () => new Promise<void>((resolve) => (answer = resolve)))
  ask('match')
  // Well below the minute after which an unanswered question gives way.
  await pass(10_000)
  expect(heard).toEqual([])
  answer()
  await pass(600)
  expect(heard).toEqual(['match'])
})
