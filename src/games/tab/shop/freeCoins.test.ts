import { expect, test } from 'vitest'
import { recordAdEvent } from '#/rewards/ads/adEvents'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { freeCoinsToday, isVideoPaid, readCoins, setFreeCoinsToday } from './freeCoins'

const server = standInForTests()

test('the fourth video of the day pays nothing, on whichever phones the videos were watched', async () => {
  await server.signIn()
  const watch = async () => {
    const before = await readCoins()
    recordAdEvent('shop.freecoins', 'complete', 'adivery')
    return isVideoPaid(before)
  }
  const paid = []
  for (let video = 0; video < 4; video++) paid.push(await watch())
  expect(paid).toEqual([true, true, true, false])
})

test('each account has its own count, and finds it again', async () => {
  const me = await server.signIn()
  setFreeCoinsToday(3)
  await server.signIn()
  expect(freeCoinsToday()).toBe(0)
  await server.signIn(me)
  expect(freeCoinsToday()).toBe(3)
})
