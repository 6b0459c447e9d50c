import { expect, onTestFinished, test, vi } from 'vitest'
import { openMatch, playAction } from '../../../../dev/server/matches/matches'
import { holdingsOf } from '../../../../dev/server/routes/session'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { joinNardMatch } from './nardOnline'

// Without a socket, steps only arrive through the API.
vi.stubGlobal('WebSocket', { OPEN: 1 })
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }))
const server = standInForTests()

test('when the opponent leaves, the result contains what the server has paid', async () => {
  const me = await server.signIn()
  const opponent = server.standIn.world.addUser({ name: 'Reza' })
  const before = holdingsOf(me).coins
  const { id } = openMatch(server.standIn, 'nard', [me, opponent])
  const { table, startFollowing } = joinNardMatch(id, false)
  onTestFinished(startFollowing())
  await vi.waitFor(() => expect(table.getState().ready).toBe(true))
  playAction(server.standIn, opponent, id, 'leave', {})
  await vi.waitFor(() =>
    expect(table.getState()).toMatchObject({ state: { phase: 'over' }, prize: { coins: holdingsOf(me).coins - before } }),
  )
  expect(table.getState().prize!.xp).toBeGreaterThan(0)
})
