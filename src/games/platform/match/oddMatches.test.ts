import { expect, test, vi } from 'vitest'
import { newNardMatch } from '#/games/nard/rules/nardMatch'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { syncFootballMatch } from '../../football/match/footballCalls'
import { fetchNardMatch } from '../../nard/online/nardCalls'

vi.stubGlobal('WebSocket', { OPEN: 1 })
const server = standInForTests()
const { cube: _, ...noCube } = newNardMatch(3)

test.each([
  ['nard without a cube', fetchNardMatch, { nard: noCube }],
  ['nard without a board', fetchNardMatch, { nard: { ...newNardMatch(3), board: null } }],
  ['football with a missing disc', syncFootballMatch, { pitch: { bodies: Array(10).fill([0, 0]) } }],
])('%s is refused', async (_, read, odd) => {
  await server.signIn()
  const data = { id: 7, game: 'any', state: 'playing', version: 3, players: [], ...odd }
  for (const on of ['GET /games/matches/:id', 'GET /games/nard/matches/:id']) server.standIn.trouble({ on, status: 200, body: { data } })
  await expect(read(7)).rejects.toThrow('the reply holds no')
})
