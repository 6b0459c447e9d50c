import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { chatBetween, sendMessage } from '../dev/server/routes/chats'
import { asGuest, openApp } from './app'

const countOnTab = (page: Page) => page.getByRole('navigation').getByRole('link', { name: 'Chats' }).locator('b').allInnerTexts()
const row = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** Opens the inbox of a guest who has received one message from each of these users. */
async function openInbox(...names: string[]) {
  const app = await openApp({ before: asGuest, path: '/messages' })
  const { page, standIn } = app
  const { world } = standIn
  await expect.poll(() => page.evaluate(() => localStorage.getItem('kv.token'))).toBeTruthy()
  const me = world.findUser(({ guest }) => guest)!
  const friends = names.map((name) => {
    const friend = world.addUser({ name })
    const chat = chatBetween(world, me, friend)
    const write = (text: string) => sendMessage(standIn, chat, friend, { text })
    write(`Hello from ${name}`)
    return { chat, write }
  })
  await row(page, names.at(-1)!).waitFor()
  const unreadOnServer = () => friends.filter(({ chat }) => (chat.read.get(me.id) ?? 0) < chat.messages.at(-1)!.id).length
  return { ...app, friends, unreadOnServer }
}

test('the tab, the list and the server show the same count, whatever the order of events', async () => {
  const { page, friends, unreadOnServer } = await openInbox('Sara', 'Reza', 'Mina', 'Omid')
  const agreeOn = async (count: number) => {
    await expect.poll(() => countOnTab(page)).toEqual([String(count)])
    await page.getByText(`${count} waiting for your reply`).waitFor()
    await expect.poll(unreadOnServer).toBe(count)
  }
  await agreeOn(4)

  await row(page, 'Sara').tap()
  await expect.poll(unreadOnServer).toBe(3)
  await page.goBack()
  await agreeOn(3)
  friends[0]!.write('One more thing')
  await agreeOn(4)

  await row(page, 'Reza').tap({ trial: true })
  await row(page, 'Reza').dispatchEvent('pointerdown', { clientX: 9, clientY: 9 })
  const bar = page.getByRole('toolbar')
  await bar.waitFor()
  await row(page, 'Mina').tap()
  await bar.getByRole('button', { name: 'Read' }).tap()
  await agreeOn(2)
  await page.reload()
  await agreeOn(2)
})
