/*
 * Presses rows and messages of a seeded inbox in ways that differ from a plain tap: just after the
 * rows have changed places, and the way TalkBack presses. Both tests build their inbox through
 * openInbox, where one index ties a name to its friend, chat and messages.
 */
import { expect, test } from 'vitest'
import { chatBetween, sendMessage } from '../dev/server/routes/chats'
import { pause, SECOND } from '../src/lib/time'
import { pressByTalkBack, tapTooLate } from './app'
import { openAsSara } from './sara'

/** Sara has a message from each of them. The last one has written last. */
async function openInbox(...names: string[]) {
  const app = await openAsSara()
  const { standIn, me, go } = app
  const friends = names.map((name) => standIn.world.addUser({ name }))
  const chats = friends.map((friend) => chatBetween(standIn.world, me, friend))
  const write = (k: number, at = Date.now()) => sendMessage(standIn, chats[k]!, friends[k]!, { text: `Hello from ${names[k]}`, at })
  // With three names, the messages are 3, 2 and 1 seconds old, so a later write, stamped with the
  // current time, is newer than these.
  for (const k of names.keys()) write(k, Date.now() - (names.length - k) * SECOND)
  await go('/messages')
  const rowOf = (name: string) => app.page.getByRole('button', { name, exact: true })
  await rowOf(names.at(-1)!).waitFor()
  return { ...app, chats, write, rowOf }
}

test('when a new message moves the inbox right before a tap, the tap opens no other conversation', async () => {
  const { page, write, rowOf, chats } = await openInbox('Reza', 'Mina', 'Nora')
  const place = () => new URL(page.url()).pathname
  // Until the first touch, the app doesn't watch what moves.
  await page.getByRole('heading').first().tap()
  // Each round aims at the row then on top while another friend writes: Nora, Mina, Reza becomes
  // Reza, Nora, Mina, then Mina, Reza, Nora.
  for (const [ms, moved, above] of [
    [100, 2, 0],
    [200, 0, 1],
    [300, 1, 2],
  ] as const) {
    // Somebody who looks for a while before they tap.
    await pause(1.5 * SECOND)
    await tapTooLate(rowOf(['Reza', 'Mina', 'Nora'][moved]!), ms, () => write(above))
    // Gives a wrongly opened conversation time to show in the address before the next line reads
    // it.
    await page.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve, { timeout: 1000 })))
    expect(place()).toBe('/messages')
  }
  // With the rows at rest, a tap must still work.
  await rowOf('Mina').tap()
  await expect.poll(place).toBe(`/messages/${chats[1]!.id}`)
})

test('TalkBack can open the menu of a message, and close it by a press beside it', async () => {
  const { page, rowOf } = await openInbox('Reza')
  await pressByTalkBack(rowOf('Reza'))
  await page.getByRole('button', { name: 'Send a photo' }).waitFor()
  await pressByTalkBack(page.getByRole('article').getByText('Hello from Reza'))
  await page.getByRole('menuitem', { name: 'Reply' }).waitFor()
  // The menu is open now, so the same press counts as one beside it.
  await pressByTalkBack(page.getByRole('article').getByText('Hello from Reza'))
  await page.getByRole('menu').waitFor({ state: 'detached' })
})
