import { expect, test } from 'vitest'
import { DAY, MINUTE } from '#/lib/time'
import { matchesWith } from '../dev/server/matches/matches'
import { openRoom, roomById } from '../dev/server/matches/rooms'
import { chatBetween, sendMessage } from '../dev/server/routes/chats'
import { createInvite } from '../dev/server/routes/invites'
import { asGuest, openApp } from './app'

test('accepting an invitation in Play closes the user’s open table, and the conversation leads to the match', {
  timeout: 10 * MINUTE,
}, async () => {
  const { page, standIn, origin, errors } = await openApp({ before: asGuest })
  const { world } = standIn
  await expect.poll(() => page.evaluate(() => localStorage.getItem('kv.token')), { timeout: MINUTE }).toBeTruthy()
  const me = world.findUser(({ guest }) => guest)!
  const reza = world.addUser({ name: 'Reza', seenAt: Date.now() + DAY })
  const table = openRoom(standIn, me, 'monch2')
  const { id } = createInvite(standIn, reza, me, 'football')
  const chat = chatBetween(world, reza, me)
  sendMessage(standIn, chat, reza, { kind: 'game', payload: { game: 'football', state: 'invite', invite_id: id } })

  await page.goto(`${origin}/game`)
  await page.getByRole('button', { name: 'Accept' }).press('Enter')
  await expect.poll(() => matchesWith(standIn, me)).toHaveLength(1)
  const [match] = matchesWith(standIn, me)
  const isAtMatch = () => expect.poll(() => new URL(page.url()).searchParams.get('match'), { timeout: MINUTE }).toBe(String(match!.id))
  await isAtMatch()
  // Otherwise another player could sit down there while the user is elsewhere.
  await expect.poll(() => roomById(standIn, table.id).state, { timeout: MINUTE }).toBe('closed')
  // The answer is still being sent when the match opens.
  await expect.poll(() => chat.messages.at(-1)?.payload, { timeout: MINUTE }).toMatchObject({ state: 'accepted' })

  await page.goto(`${origin}/messages/${chat.id}`)
  await page.getByText('You accepted the invitation').waitFor()
  await page.getByRole('button', { name: 'Go to the game' }).press('Enter')
  await isAtMatch()
  expect(errors).toEqual([])
})
