import { expect, onTestFinished, test, vi } from 'vitest'
import { recordAdEvent } from '#/rewards/ads/adEvents'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'
import { holdingsOf } from '../../../../dev/server/routes/session'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { followVideo, freeCoinsToday, setFreeCoinsToday } from './freeCoins'

const server = standInForTests()

/** Watches a video for coins, and returns whether it was paid. `during`: what happens before its end. */
async function watchVideo(during?: () => unknown): Promise<boolean> {
  // This already starts reading the balance, so what happens in `during` can overlap with that
  // first reading.
  const isPaid = followVideo()
  await during?.()
  recordAdEvent('shop.freecoins', 'complete', 'adivery')
  return isPaid()
}
const coins = () => useWalletStore.getState().coins

test('a video is paid even if its coins arrive some seconds later, and the shown balance includes them', async () => {
  const user = await server.signIn()
  await syncWallet()
  const before = coins()
  // The report's response is held until `letGo()`, so the test decides when the coins arrive
  // relative to it.
  const letGo = server.standIn.hold('POST /ads/events', { status: 200, body: {} })
  const isPaid = watchVideo()
  await letGo.reached
  letGo()
  // The server pays later.
  setTimeout(() => {
    // The coins come half a second after the release, so the reading without a pause is too early
    // and the one after a further second finds them.
    holdingsOf(user).coins += 45
  }, 500)
  expect(await isPaid).toBe(true)
  expect(coins()).toBe(before + 45)
})

test('the fourth video of the day pays nothing, on whichever phones the videos were watched', async () => {
  await server.signIn()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true, advanceTimeDelta: 500 })
  onTestFinished(() => void vi.useRealTimers())
  const paid = []
  // Each video is awaited before the next begins. An unpaid one can go through every pause, 0 + 1
  // + 2 + 4 = 7 seconds, before it gives false.
  for (let video = 0; video < 4; video++) paid.push(await watchVideo())
  expect(paid).toEqual([true, true, true, false])
})

test.each([
  ['a purchase was under way', 'POST /games/cosmetics', () => useWalletStore.getState().buyAvatar('av-27', 900, 'coin')],
  ['the balance couldn’t be read', 'GET /me/wallet', () => {}],
])('a video is paid although %s when it began', async (_, on, prepare) => {
  await server.signIn({ me: { coins: 1000 } })
  await syncWallet()
  // The request is held while the video begins and then fails, so the starting balance can be null
  // and has to be read again after the video.
  const letGo = server.standIn.hold(on, { status: 503 })
  prepare()
  const isPaid = watchVideo(async () => {
    await letGo.reached
    letGo()
  })
  expect(await isPaid).toBe(true)
})

test('each account has its own count, and finds it again', async () => {
  const me = await server.signIn()
  setFreeCoinsToday(3)
  // Signing in without an argument gives another account, whose entry doesn't exist yet.
  await server.signIn()
  expect(freeCoinsToday()).toBe(0)
  await server.signIn(me)
  expect(freeCoinsToday()).toBe(3)
})
