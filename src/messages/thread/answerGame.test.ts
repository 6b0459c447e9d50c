import { expect, test, vi } from 'vitest'
import { refreshGamesHub } from '#/games/platform/hub/refreshHub'
import { toChatMessage } from '#/messages/records'
import { matchCard, openMatch } from '../../../dev/server/matches/matches'
import { createInvite } from '../../../dev/server/routes/invites'
import { standInForTests } from '../../../dev/server/standInForTests'
import { answerGame, runningMatch } from './answerGame'
import { useEndedInvites } from './endedInvites'

const server = standInForTests()

test.each([
  ['that the catalogue doesn’t list leads to its match', 'nard', /^\/nard\?match=\d+$/],
  ['that is newer than the app leads to the page about the game', 'curling', /^\/games\/curling$/],
])('an accepted invitation to a game %s', async (_, game, place) => {
  const me = await server.signIn()
  const reza = server.standIn.world.addUser({ name: 'Reza', seenAt: Date.now() })
  const { id } = createInvite(server.standIn, reza, me, game)
  const payload = { game, state: 'invite', invite_id: id }
  const message = toChatMessage({ id: 1, conversation_id: 1, sender_id: reza.id, kind: 'game', text: null, at: 1, payload }, me.id, null)
  const navigate = vi.fn()
  await answerGame({ threadId: 1, message, answer: 'accept', navigate, onQuiz: () => {} })
  expect(navigate.mock.calls).toEqual([[expect.stringMatching(place)]])
})

test('with two games against the same person, a conversation leads to the newer one', async () => {
  const me = await server.signIn()
  const reza = server.standIn.world.addUser({ name: 'Reza' })
  const [, newer] = [1, 2].map(() => String(openMatch(server.standIn, 'chess', [me, reza]).id))
  await refreshGamesHub()
  expect(runningMatch({ game: 'chess', state: 'accepted' }, reza)).toBe(newer)
})

const inviteMessage = (game: string, inviteId: number) => ({
  id: '1',
  mine: false,
  text: '',
  at: 1,
  kind: 'game' as const,
  game: { game, state: 'invite' as const, inviteId },
})

test('two friends who have invited each other to different games are taken to the one that begins', async () => {
  const me = await server.signIn()
  const reza = server.standIn.world.addUser({ name: 'Reza', seenAt: Date.now() })
  const match = openMatch(server.standIn, 'nard', [me, reza])
  const body = { match: matchCard(server.standIn.world, match, me) }
  server.standIn.trouble({ on: 'POST /games/invites/:id/accept', status: 200, body })
  const navigate = vi.fn()
  await answerGame({ threadId: 1, message: inviteMessage('chess', 7), answer: 'accept', navigate, onQuiz: () => {} })
  expect(navigate.mock.calls).toEqual([[`/nard?match=${match.id}`]])
})

test.each(['accept', 'decline'] as const)(
  'while an answer is pending, also in a conversation that was opened again, %s does nothing',
  async (answer) => {
    const me = await server.signIn()
    const reza = server.standIn.world.addUser({ name: 'Reza', seenAt: Date.now() })
    const message = inviteMessage('chess', createInvite(server.standIn, reza, me, 'chess').id)
    const navigate = vi.fn()
    const letGo = server.standIn.hold('POST /games/invites/:id/accept')
    const first = answerGame({ threadId: 1, message, answer: 'accept', navigate, onQuiz: () => {} })
    await letGo.reached
    await answerGame({ threadId: 1, message, answer, navigate, onQuiz: () => {} })
    letGo()
    await first
    expect(navigate).toHaveBeenCalledOnce()
    expect(server.standIn.calls.filter(({ path }) => /invites.*(accept|decline)/.test(path))).toHaveLength(1)
  },
)

test('an invitation that is no longer open is remembered as ended, and the friend isn’t told anything', async () => {
  await server.signIn()
  server.standIn.trouble({ on: 'POST /games/invites/:id/accept', status: 409, body: { error: 'invite_closed' } })
  await answerGame({ threadId: 1, message: inviteMessage('chess', 7), answer: 'accept', navigate: () => {}, onQuiz: () => {} })
  expect(useEndedInvites.getState().ids).toEqual([7])
  expect(server.standIn.calls.filter(({ path }) => /decline|messages/.test(path))).toEqual([])
})
