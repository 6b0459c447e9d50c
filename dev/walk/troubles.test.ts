import { expect, test } from 'vitest'
import { DAY, SECOND } from '#/lib/time'
import { giveWholeApps } from '../wholeApp'
import { listedPosts, openScreens, type Phone } from './phone'
import { takeStep } from './steps'
import { BEGINNING, type Kind, startTown } from './town'

giveWholeApps()

/** `act`: Sara does something, or has a trouble. */
async function openTown(kind?: Kind) {
  const town = await startTown(['Sara', 'Reza'], kind)
  return { ...town, act: (what: string, n = 0) => takeStep(town, { who: 0, what, n, wait: 0 }), phone: () => town.phones[0]! }
}

const lastMessage = ({ app }: Phone) => app.useMessages.getState().threads[0]!.messages.at(-1)!

test.each([
  ['switchesVpn', 9],
  ['slowNetwork', 7],
])('with the trouble %s, the app still waits for a response after %s seconds, and then goes on', async (trouble, seconds) => {
  const { act, phone, advanceTime, stop } = await openTown()
  await act(trouble)
  await act('writes')
  await advanceTime(seconds * SECOND)
  expect(lastMessage(phone()).state).toBe('sending')
  await advanceTime(15 * SECOND)
  expect(lastMessage(phone()).state).toBeUndefined()
  await stop()
})

test('a phone whose clock is wrong takes over the server’s time, and starts with it', async () => {
  const { act, phone, advanceTime, stop } = await openTown()
  const daysAhead = () =>
    phone().runOnPhone(async () => {
      const { serverNow } = await import('#/core/clock/serverClock')
      return [Date.now(), serverNow()].map((time) => Math.trunc((time - BEGINNING) / DAY))
    })
  await act('wrongClock')
  expect(await daysAhead()).toEqual([1, 1])
  await act('looksAround')
  await advanceTime(SECOND)
  expect(await daysAhead()).toEqual([1, 0])
  await act('restarts')
  expect(await daysAhead()).toEqual([1, 0])
  await stop()
})

test('everybody writes at the same moment, before they see what the others write', async () => {
  const { act, phones, stop } = await openTown()
  await act('everybody')
  await act('writes')
  expect(phones.map(lastMessage)).toMatchObject(phones.map(() => ({ mine: true, state: 'sending' })))
  await stop()
})

test('a user who hurries makes a choice before any response has arrived, and takes it back', async () => {
  const { act, phone, stop } = await openTown()
  await act('hurries')
  const seen: unknown[] = []
  await phone().runOnPhone(async () => {
    const { useReachability } = await import('#/core/net/connection/reachability')
    phone().app.useSettingsStore.subscribe(({ theme }) => seen.push([theme, useReachability.getState().isSilent]))
  })
  await act('chooses theme')
  expect(seen).toEqual([
    ['dark', true],
    ['light', true],
  ])
  await stop()
})

test('while time passes, strangers write to a popular user and like their post', async () => {
  const { phone, advanceTime, endCrowd, stop } = await openTown('popular')
  const countThreads = () => phone().app.useMessages.getState().threads.length
  const before = countThreads()
  expect(before).toBeGreaterThan(120)
  await advanceTime(10 * SECOND)
  endCrowd()
  await advanceTime(10 * SECOND)
  expect(countThreads()).toBe(before + 2)
  await openScreens(phone())
  expect(Math.max(...listedPosts(phone().app).map(({ likes }) => likes))).toBeGreaterThanOrEqual(40)
  await stop()
})
