import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { givePhones, startPhone } from '../../../../dev/phones'
import { matchById, openMatch } from '../../../../dev/server/matches/matches'
import { startStandIn } from '../../../../dev/server/standIn'

givePhones()
let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

test('a move made offline arrives even if Android ends the app, and waits only once if the user returns', async () => {
  const { world } = server.standIn
  const players = [world.addUser(), world.addUser()]
  const { id } = openMatch(server.standIn, 'chess', players)
  // Seat 0 moves first, so the test signs in as whoever got it.
  const white = (matchById(server.standIn, id) as { seats: { user: number }[] }).seats[0]!.user
  const openApp = async (disk?: Map<string, string>) => {
    const phone = startPhone(disk)
    const app = await phone.runOnPhone(async () => {
      await server.signIn({ id: white })
      const { followChessMatch } = await import('./followChessMatch')
      return { followChessMatch, ...(await import('#/core/net/writing/writeQueue')) }
    })
    return { ...phone, app }
  }

  const { app, runOnPhone, setOnLine, leaveApp, returnToApp, kill } = await openApp()
  const match = runOnPhone(() => app.followChessMatch(id, false))
  runOnPhone(() => match.startFollowing(() => {}))
  await vi.waitFor(() => expect(match.store.getState().phase).toBe('playing'))
  setOnLine(false)
  runOnPhone(() => void match.playOwnMove('e2e4'))
  leaveApp()
  returnToApp()
  // On return, the board has taken the move out of the queue, as it sends the move itself.
  // Otherwise, the move would wait twice after the next `leaveApp`.
  expect(runOnPhone(app.queuedKinds)).toEqual([])
  leaveApp()

  const next = await openApp(kill())
  await next.runOnPhone(next.app.sendQueuedWrites)
  expect(matchById(server.standIn, id)).toMatchObject({ board: { moves: ['e2e4'] } })
  next.kill()
})
