/*
 * Checks that a resigned match stays out of the user's running matches in two cases: when the
 * request fails and is sent later, and when an older list arrives after the resignation.
 */
import { expect, test, vi } from 'vitest'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { matchById, openMatch } from '../../../../dev/server/matches/matches'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { gamesState } from '../hub/hubStore'
import { refreshGamesHub } from '../hub/refreshHub'
import { fetchMatch, leaveMatch } from './matchCalls'

// This stub can't be constructed, so no socket opens and the resignation has to use the POST
// route.
vi.stubGlobal('WebSocket', { OPEN: 1 })
const server = standInForTests()

test('a match resigned without a connection also ends for the opponent, as soon as the server can be reached', async () => {
  const me = await server.signIn()
  const match = openMatch(server.standIn, 'chess', [me, server.standIn.world.addUser({ name: 'Reza' })])
  await refreshGamesHub()
  expect(gamesState().active).toHaveLength(1)
  server.standIn.trouble({ on: 'POST /games/chess/matches/:id/leave', drop: 'before', times: 4 })
  await expect(leaveMatch('chess', match.id)).rejects.toThrow()
  // `giveUp` filters the stored list before it rethrows, so no refresh is needed here.
  expect(gamesState().active).toEqual([])
  await refreshGamesHub()
  expect(gamesState().active).toEqual([])
  await vi.waitFor(() => expect(currentAlert()).toMatchObject({ id: 'match' }))
  await vi.waitFor(() => expect(matchById(server.standIn, match.id).state).toBe('done'))
})

test('a match that is resigned while the list of running matches is loading doesn’t return to it', async () => {
  const me = await server.signIn()
  const match = openMatch(server.standIn, 'chess', [me, server.standIn.world.addUser({ name: 'Reza' })])
  const letGo = server.standIn.hold('GET /games/me')
  const loaded = refreshGamesHub()
  // The list has to be requested before the resignation, or it wouldn't be outdated.
  await letGo.reached
  // Another request, so that the list has arrived.
  await vi.waitFor(() => expect(server.standIn.calls.filter(({ path }) => path === '/games/active')).toHaveLength(1))
  await fetchMatch(match.id)
  // On success `giveUp` leaves `active` alone but keeps the path, by which `withoutGivenUp`
  // recognises the match.
  await leaveMatch('chess', match.id)
  letGo()
  await loaded
  expect(gamesState().active).toEqual([])
})
