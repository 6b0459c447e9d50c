import { expect, test } from 'vitest'
import { standInForTests } from '../../dev/server/standInForTests'
import { destinationOf, routeOf } from './destination'

const server = standInForTests()

test('a match opens the conversation with its person, or what shows the match when the server takes too long', async () => {
  await server.signIn()
  // A busy machine takes its time to load it.
  await import('#/messages/store/openThreadWith')
  const matchWith = ({ id, name }: { id: number; name: string }) => ({
    type: 'match.new' as const,
    params: { matchId: id, actor: { id, name } },
  })
  const { world } = server.standIn
  expect(await destinationOf(matchWith(world.addUser({ name: 'Sara' })))).toMatch(/^\/messages\/\d+$/)

  const reza = matchWith(world.addUser({ name: 'Reza' }))
  server.standIn.trouble({ on: 'POST /conversations/with/:id', delayMs: 20_000 })
  const place = await destinationOf(reza)
  expect(place).toBe(routeOf(reza))
  expect(place).toBeTruthy()
})
