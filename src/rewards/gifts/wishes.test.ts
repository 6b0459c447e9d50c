import { expect, test, vi } from 'vitest'
import { standInForTests } from '../../../dev/server/standInForTests'

const server = standInForTests()

test('a wish that this version of the app doesn’t know stays on the list after a restart', async () => {
  const user = server.standIn.world.addUser()
  const lists = server.standIn.world.dataOf('wishes', () => new Map<number, string[]>()).set(user.id, ['newest', 'rose'])
  const start = async () => {
    server.stopApps()
    vi.resetModules()
    await server.signIn(user)
    return { ...(await import('./giftCalls')), ...(await import('#/core/net/writing/writeQueue')) }
  }
  await (await start()).loadMyWishes()
  await (await start()).sendQueuedWrites()
  expect(lists.get(user.id)).toEqual(['newest', 'rose'])
})
