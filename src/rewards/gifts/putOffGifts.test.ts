import { expect, test, vi } from 'vitest'
import { giveGift } from '../../../dev/server/routes/gifts'
import { standInForTests } from '../../../dev/server/standInForTests'

const server = standInForTests()

test('a gift that the user has left wrapped isn’t offered again after a restart, but a new one is', async () => {
  const { world, realtime } = server.standIn
  const [sara, reza] = [world.addUser(), world.addUser({ name: 'Reza' })]
  const start = async () => {
    server.stopApps()
    vi.resetModules()
    await server.signIn(sara)
    const { loadUnseenGifts, useUnseenGiftsStore, waitingGifts } = await import('./giftInventory')
    await loadUnseenGifts(true)
    return { store: useUnseenGiftsStore, waiting: () => waitingGifts(useUnseenGiftsStore.getState()).map(({ gift }) => gift) }
  }
  giveGift({ world, realtime }, reza, sara, 'bear')
  const { store, waiting } = await start()
  expect(waiting()).toEqual(['bear'])
  store.setState(({ list }) => ({ putOff: list.map(({ key }) => key) }))
  giveGift({ world, realtime }, reza, sara, 'rose')
  expect((await start()).waiting()).toEqual(['rose'])
})
