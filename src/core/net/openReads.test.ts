import { expect, test } from 'vitest'
import { standInForTests } from '../../../dev/server/standInForTests'

const server = standInForTests()

test('a response is older than a change that was made after its request, and a pending request affects no other response', async () => {
  await server.signIn(server.standIn.world.addUser())
  const { apiRequest } = await import('./apiClient')
  const { trackChanges } = await import('./openReads')
  const changes = trackChanges<string>()
  const letGo = server.standIn.hold('GET /me')
  const wasOlder = apiRequest('/me').then(() => ['changed', 'unchanged'].map((id) => changes.isResponseOlder(id)))
  await letGo.reached
  changes.note('changed')
  await apiRequest('/me/wallet')
  expect(changes.isResponseOlder('changed')).toBe(false)
  letGo()
  expect(await wasOlder).toEqual([true, false])
})
