import { expect, test, vi } from 'vitest'
import { currentAlert } from '#/ui/kit/alertStore'
import { matchById, openMatch } from '../../../../dev/server/matches/matches'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { leaveMatch } from './matchCalls'

vi.stubGlobal('WebSocket', { OPEN: 1 })
const server = standInForTests()

test('a match that is given up without a network is over for the other one too, sooner or later', async () => {
  const me = await server.signIn()
  const match = openMatch(server.standIn, 'chess', [me, server.standIn.world.addUser({ name: 'Reza' })])
  server.standIn.trouble({ on: 'POST /games/chess/matches/:id/leave', drop: 'before' })
  await expect(leaveMatch('chess', match.id)).rejects.toThrow()
  await vi.waitFor(() => expect(currentAlert()).toMatchObject({ id: 'match' }))
  await vi.waitFor(() => expect(matchById(server.standIn, match.id).state).toBe('done'))
})
