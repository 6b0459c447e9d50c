import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DAY } from '#/lib/time'
import { giveLocalStorage } from '../../../../dev/localStorage'
import { startStandIn } from '../../../../dev/server/standIn'

const entries = giveLocalStorage()
beforeEach(() => entries.clear())
afterEach(() => void vi.useRealTimers())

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
    // The properties are evaluated in order, so `isUnsure` tells the state before this gift is
    // sent.
    return { isUnsure: isOperationUnsure(giftOperation(reza.id, 'tea')), outcome: await sendGift(reza.id, 'tea', occasion) }
  }
  const letGo = server.standIn.hold('POST /users/:id/gift')
  // After the restart, it isn't known yet whose birthday it is.
  void sendTea('birthday')
  await letGo.reached
  const once = sara.me.coins
  // The repetition counts as the same operation, although it lacks the occasion of the first
  // attempt.
  expect(await sendTea()).toMatchObject({ isUnsure: true, outcome: { ok: true } })
  expect(sara.me.coins).toBe(once)
  expect(await sendTea()).toMatchObject({ isUnsure: false, outcome: { ok: true } })
  expect(sara.me.coins).toBe(Number(once) - 40)
  await server.stop()
})

test('a gift without a response is paid once, even if the user tries again a day later', async () => {
  const server = await startStandIn()
  const { world } = server.standIn
  const [sara, reza] = [world.addUser(), world.addUser()]
  vi.resetModules()
  await server.signIn(sara)
  const { giftOperation, sendGift } = await import('#/rewards/gifts/giftCalls')
  const { forgetOldOperation } = await import('../request/requestOnce')
  const { isOperationUnsure } = await import('./useOperation')
  const [tea, rose] = [giftOperation(reza.id, 'tea'), giftOperation(reza.id, 'rose')]
  const storedNames = () => Object.keys(JSON.parse(entries.get('kv.asked') ?? '{}').state.named)
  const loseTea = async (days: number) => {
    server.standIn.trouble({ on: 'POST /users/:id/gift', drop: 'after', times: 3 })
    await sendGift(reza.id, 'tea')
    // Only `Date` is faked, so requests still run on real timers. `Date.now()` may already be
    // faked here, so the days of several calls add up.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + days * DAY })
    return sara.me.coins
  }

  const once = await loseTea(1)
  // The sheet was closed, and opens again.
  forgetOldOperation(tea)
  expect(isOperationUnsure(tea)).toBe(true)
  expect(await sendGift(reza.id, 'tea')).toMatchObject({ ok: true })
  expect(sara.me.coins).toBe(once)

  // The server may have forgotten the key by now, however late the user has last tried.
  await loseTea(4)
  // The first attempt is now eight days old and the last one four. That the operation is forgotten
  // shows that its age counts from the first.
  const twice = await loseTea(4)
  forgetOldOperation(tea)
  expect(isOperationUnsure(tea)).toBe(false)
  await sendGift(reza.id, 'tea')
  expect(sara.me.coins).toBe(Number(twice) - 40)

  await loseTea(8)
  server.standIn.trouble({ on: 'POST /users/:id/gift', drop: 'after', times: 3 })
  await sendGift(reza.id, 'rose')
  // The rose has pushed out the old tea, although nobody called `forgetOldOperation` for it.
  expect(storedNames()).toEqual([rose])
  await server.stop()
})
