import { expect, onTestFinished, test, vi } from 'vitest'
import { recordAdEvent } from '#/rewards/ads/adEvents'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { fetchCoins, freeCoinsToday, isVideoPaid, setFreeCoinsToday } from './freeCoins'

const server = standInForTests()

test('a video is paid even if its coins arrive some seconds later', async () => {
  await server.signIn()
  const before = await fetchCoins()
  recordAdEvent('shop.freecoins', 'complete', 'adivery')
  server.standIn.trouble({ on: 'GET /me/wallet', status: 200, body: { coins: before } })
  expect(await isVideoPaid(before)).toBe(true)
})

test('the fourth video of the day pays nothing, on whichever phones the videos were watched', async () => {
  await server.signIn()
  const watchVideo = async () => {
    const before = await fetchCoins()
    recordAdEvent('shop.freecoins', 'complete', 'adivery')
    return isVideoPaid(before)
  }
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true, advanceTimeDelta: 500 })
  onTestFinished(() => void vi.useRealTimers())
  const paid = []
  for (let video = 0; video < 4; video++) paid.push(await watchVideo())
  expect(paid).toEqual([true, true, true, false])
})

test('coins aren’t compared if a purchase was under way when the video began', async () => {
  await server.signIn()
  await syncWallet()
  const letGo = server.standIn.hold('POST /games/cosmetics')
  useWalletStore.getState().buyDice('obsidian', 450)
  const before = await fetchCoins()
  letGo()
  recordAdEvent('shop.freecoins', 'complete', 'adivery')
  expect(await isVideoPaid(before)).toBe(false)
})

test('each account has its own count, and finds it again', async () => {
  const me = await server.signIn()
  setFreeCoinsToday(3)
  await server.signIn()
  expect(freeCoinsToday()).toBe(0)
  await server.signIn(me)
  expect(freeCoinsToday()).toBe(3)
})
