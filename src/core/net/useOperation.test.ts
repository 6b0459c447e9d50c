import { beforeEach, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../../dev/localStorage'
import { startStandIn } from '../../../dev/server/standIn'

const entries = giveLocalStorage()
beforeEach(() => entries.clear())

test('an operation without a response before the app ended continues when its sheet opens again', async () => {
  const server = await startStandIn()
  const { world } = server.standIn
  const [sara, reza] = [world.addUser(), world.addUser()]
  /** Starts the app and sends a gift. */
  const sendTea = async (occasion?: 'birthday') => {
    vi.resetModules()
    await server.signIn(sara)
    const { giftOperation, sendGift } = await import('#/rewards/gifts/giftCalls')
    const { isOperationUnsure } = await import('./useOperation')
    return { isUnsure: isOperationUnsure(giftOperation(reza.id, 'tea')), outcome: await sendGift(reza.id, 'tea', occasion) }
  }
  const letGo = server.standIn.hold('POST /users/:id/gift')
  // After the restart, it isn't known yet whose birthday it is.
  void sendTea('birthday')
  await letGo.reached
  const once = sara.me.coins
  expect(await sendTea()).toMatchObject({ isUnsure: true, outcome: { ok: true } })
  expect(sara.me.coins).toBe(once)
  expect(await sendTea()).toMatchObject({ isUnsure: false, outcome: { ok: true } })
  expect(sara.me.coins).toBe(Number(once) - 40)
  await server.stop()
})
