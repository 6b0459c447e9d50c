/*
 * Checks that a match is announced although it began after the hub was loaded and before the
 * socket was connected. The order of the steps creates that gap.
 */
import { expect, test, vi } from 'vitest'
import { buildSettings } from '#/core/build/buildSettings'
import { startRealtime, waitForEvents, watchUserChannel } from '#/core/realtime/socket'
import { useWaitedMatches } from '#/games/platform/lobby/waitedMatches'
import { QuietSocket } from '../../../dev/phones'
import { openMatch } from '../../../dev/server/matches/matches'
import { standInForTests } from '../../../dev/server/standInForTests'
import { startGames } from './startGames'

vi.stubGlobal('WebSocket', QuietSocket)
const server = standInForTests()

test('a match that begins before the socket is connected is announced, even if another phone has sent the invitation', async () => {
  const { standIn } = server
  const me = await server.signIn()
  const friend = standIn.world.addUser()
  // This match exists before `startGames`. The chess match below begins after it, and its id is
  // the one that must be announced.
  openMatch(standIn, 'football', [me, friend])
  await waitForEvents(String(me.id))
  await startGames()
  const { id } = openMatch(standIn, 'chess', [me, friend])
  buildSettings.realtimeOrigin = server.origin
  startRealtime()
  watchUserChannel(String(me.id))
  await vi.waitFor(() => expect(useWaitedMatches.getState().asked).toMatchObject({ id }))
})
