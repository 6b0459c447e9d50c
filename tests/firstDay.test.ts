import { expect, test } from 'vitest'
import { MINUTE } from '#/lib/time'
import { chatBetween, sendMessage } from '../dev/server/routes/chats'
import { openApp } from './app'
import { beginMatch } from './beginMatch'

test('a user signs in, sees a card, answers a message and plays a move', async () => {
  const { page, standIn, origin, errors } = await openApp({ town: true })
  const { world } = standIn
  const sara = world.addUser({ name: 'Sara', email: 'sara@example.com', me: { birth_date: '1999-04-07', gender: 'w' } })
  const mina = world.addUser({ name: 'Mina' })
  const chat = chatBetween(world, sara, mina)
  sendMessage(standIn, chat, mina, { text: 'Good morning' })

  await page.getByRole('textbox', { name: 'Email' }).fill('sara@example.com')
  await page.getByRole('button', { name: 'Continue', exact: true }).tap()
  await page.getByRole('textbox', { name: 'Verification code' }).fill('123456')
  await page
    .getByText(/in tune/)
    .filter({ visible: true })
    .first()
    .waitFor()

  await page.getByRole('link', { name: 'Chats' }).tap()
  await page.getByRole('button', { name: 'Mina', exact: true }).tap()
  await page.getByRole('textbox', { name: 'Message…' }).fill('Good morning, Mina')
  await page.getByRole('button', { name: 'Send', exact: true }).tap()
  await expect.poll(() => chat.messages.at(-1)?.text).toBe('Good morning, Mina')

  const match = beginMatch(standIn, 'monch2', sara, mina)
  // The turn lasts 15 seconds, and loading the page may take longer.
  match.turnAt += MINUTE
  const before = JSON.stringify(match.board)
  await page.goto(`${origin}/ludo?match=${match.id}`)
  await page.getByRole('button', { name: 'Roll' }).filter({ visible: true }).tap()
  await expect.poll(() => JSON.stringify(match.board)).not.toBe(before)
  expect(match.seats.some(({ missed }) => missed)).toBe(false)
  expect(errors).toEqual([])
})
