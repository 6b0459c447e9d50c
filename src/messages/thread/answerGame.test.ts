import { expect, test, vi } from 'vitest'
import { toChatMessage } from '#/messages/records'
import { acceptInvite, createInvite } from '../../../dev/server/routes/invites'
import { standInForTests } from '../../../dev/server/standInForTests'
import { answerGame } from './answerGame'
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
  await answerGame({ threadId: 1, message, answer: 'accept', answered: new Set(), navigate, onQuiz: () => {} })
  expect(navigate.mock.calls).toEqual([[expect.stringMatching(place)]])
})

test('two friends who accept each other’s invitations at once get one match, and both are taken to its game', async () => {
  const me = await server.signIn()
  const reza = server.standIn.world.addUser({ name: 'Reza', seenAt: Date.now() })
  const { id: inviteId } = createInvite(server.standIn, reza, me, 'chess')
  acceptInvite(server.standIn, createInvite(server.standIn, me, reza, 'nard'))
  const game = { game: 'chess', state: 'invite' as const, inviteId }
  const message = { id: '1', mine: false, text: '', at: 1, kind: 'game' as const, game }
  const navigate = vi.fn()
  await answerGame({ threadId: 1, message, answer: 'accept', answered: new Set(), navigate, onQuiz: () => {} })
  expect(navigate.mock.calls).toEqual([[expect.stringMatching(/^\/nard\?match=\d+$/)]])
})

test('an invitation that is no longer open is remembered as ended, and the friend isn’t told anything', async () => {
  await server.signIn()
  server.standIn.trouble({ on: 'POST /games/invites/:id/accept', status: 409, body: { error: 'invite_closed' } })
  const game = { game: 'chess', state: 'invite' as const, inviteId: 7 }
  const message = { id: '1', mine: false, text: '', at: 1, kind: 'game' as const, game }
  await answerGame({ threadId: 1, message, answer: 'accept', answered: new Set(), navigate: () => {}, onQuiz: () => {} })
  expect(useEndedInvites.getState().ids).toEqual([7])
  expect(server.standIn.calls.filter(({ path }) => /decline|messages/.test(path))).toEqual([])
})
