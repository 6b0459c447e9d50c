import { createElement } from 'react'
import { renderToString } from 'react-dom/server'
import { beforeEach, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../../dev/localStorage'
import { startStandIn } from '../../../dev/server/standIn'

const entries = giveLocalStorage()
beforeEach(() => entries.clear())

test('what was asked for before the app ended is the same deed when its sheet opens again', async () => {
  const server = await startStandIn()
  const { world } = server.standIn
  const [sara, reza] = [world.addUser(), world.addUser()]
  /** The app starts, and somebody sends a cup of tea. */
  const sendTea = async (occasion?: 'birthday') => {
    vi.resetModules()
    await server.signIn(sara)
    const { useDeed } = await import('./useDeed')
    const { sendGift } = await import('#/rewards/gifts/giftCalls')
    let held: ReturnType<typeof useDeed> | undefined
    renderToString(
      createElement(() => {
        held = useDeed(true, 'tea')
        return null
      }),
    )
    return held!.ask((deed) => sendGift(reza.id, 'tea', occasion, deed))
  }
  const letGo = server.standIn.hold('POST /users/:id/gift')
  // Whose birthday it is isn't known yet after the next start.
  void sendTea('birthday')
  await letGo.reached
  const once = sara.me.coins
  expect(await sendTea()).toMatchObject({ ok: true, coins: once })
  expect(await sendTea()).toMatchObject({ ok: true, coins: Number(once) - 40 })
  await server.stop()
})
