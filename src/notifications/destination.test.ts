import { expect, onTestFinished, test, vi } from 'vitest'
import { standInForTests } from '../../dev/server/standInForTests'
import { destinationOf, routeOf } from './destination'

const server = standInForTests()

test('a match opens the conversation with that person, or the match’s own screen if the server takes too long', async () => {
  await server.signIn()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const matchWith = ({ id, name }: { id: number; name: string }) => ({
    type: 'match.new' as const,
    params: { matchId: id, actor: { id, name } },
  })
  const { world } = server.standIn
  expect(await destinationOf(matchWith(world.addUser({ name: 'Sara' })))).toMatch(/^\/messages\/\d+$/)

  const reza = matchWith(world.addUser({ name: 'Reza' }))
  const letGo = server.standIn.hold('POST /conversations/with/:id')
  const found = destinationOf(reza)
  await letGo.reached
  vi.advanceTimersByTime(3000)
  const place = await found
  expect(place).toBe(routeOf(reza))
  expect(place).toBeTruthy()
})
