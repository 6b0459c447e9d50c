/*
 * Checks which server responses become an offer of a native update, and how long "later" postpones
 * one. The offers are computed for the versions of this build, with the time of the response as a
 * second input.
 */
import { expect, test } from 'vitest'
import type { Bootstrap } from '#/core/access/bootstrapStore'
import { useRunningApp } from './runningApp'
import { isSnoozed, nagHours, snoozeFor } from './snooze'
import { offerFrom } from './updateOffer'

const running = useRunningApp.getState()
/**
 * By default the response is as fresh as can be, so it belongs to this run and a forced update
 * stays forced.
 */
const offerOf = (data: Bootstrap, fetchedAt = Date.now()) => offerFrom({ data, mustUpdate: data.must_update === true, fetchedAt }, running)

test('the server can force an update without naming a version', () => {
  expect(offerOf({ must_update: true })).toMatchObject({ forced: true, name: '', build: 0, notes: { fa: [], en: [] } })
})

test('an update without a link is offered only if it is forced, and then leads to our own site', () => {
  const version = { latest: '9.0.0', build: 9_000_000 }
  expect(offerOf({ version })).toBeNull()
  expect(offerOf({ version: { ...version, download_url: 'https://cdn.example/9.apk' } })).toMatchObject({ forced: false, store: null })
  expect(offerOf({ version, must_update: true })).toMatchObject({ forced: true, store: { web: 'https://kivora.app' } })
})

test('texts that the server has set to null are empty', () => {
  const version = { latest: null, changelog: { fa: null, en: '- One' } } as never
  expect(offerOf({ must_update: true, version })).toMatchObject({ name: '', notes: { fa: [], en: ['One'] } })
})

test('a user who has installed a forced update isn’t locked out by an earlier run’s response', () => {
  const word = { must_update: true, version: { latest: running.version, build: running.build } }
  // One second before this run began. The build in the response is already installed, so the order
  // to update counts as done; build 9000000 isn't installed, so it stays forced.
  const lastRun = performance.timeOrigin - 1000
  expect(offerOf(word)).toMatchObject({ forced: true, name: running.version })
  expect(offerOf(word, lastRun)).toBeNull()
  expect(offerOf({ must_update: true, version: { latest: '9', build: 9_000_000 } }, lastRun)).toMatchObject({ forced: true })
})

test.each([
  [0, 24],
  [-3, 24],
  ['12', 24],
  [undefined, 24],
  [0.5, 0.5],
])('if the server says %j, "later" lasts %j hours', (lever, hours) => {
  expect(nagHours(lever)).toBe(hours)
})

test('"later" lasts at least an hour, and applies to one release only', () => {
  const now = Date.now()
  // Half an hour is raised to one here, although nagHours passes 0.5 through unchanged.
  const snooze = snoozeFor(0.5, 300)
  expect(snooze.snoozedUntil).toBeGreaterThanOrEqual(now + 3_600_000)
  expect([isSnoozed(snooze, 300), isSnoozed(snooze, 301)]).toEqual([true, false])
})
