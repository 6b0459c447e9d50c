import { expect, test } from 'vitest'
import { chatBetween, sendMessage } from '../dev/server/routes/chats'
import { beforeLoaded, setClockAhead } from './app'
import { openAsSara } from './sara'

/** Sara's app with a conversation with Reza, who has just written. */
async function openChat(options?: Parameters<typeof openAsSara>[0]) {
  const app = await openAsSara(options)
  const { standIn, me, go, page } = app
  const reza = standIn.world.addUser({ name: 'Reza' })
  const chat = chatBetween(standIn.world, me, reza)
  sendMessage(standIn, chat, reza, { text: 'Hello' })
  await go(`/messages/${chat.id}`)
  await page.getByRole('article').getByText('Hello').waitFor()
  return { ...app, chat, reza }
}

test('after a switch of the VPN, a message arrives once, and so does the answer', async () => {
  const { page, standIn, chat, reza } = await openChat()
  standIn.switchVpn()
  await page.getByRole('textbox').fill('Are you there?')
  await page.getByRole('button', { name: 'Send', exact: true }).tap()
  await expect.poll(() => chat.messages.map(({ text }) => text)).toEqual(['Hello', 'Are you there?'])
  sendMessage(standIn, chat, reza, { text: 'Yes' })
  // `waitFor` fails if its locator matches two elements, so an answer that is shown twice doesn't
  // pass.
  await page.getByRole('article').getByText('Yes').waitFor()
})

test('on a phone whose clock is in 2020, a new message is from today', async () => {
  // Months count from 0, so this is 1 February 2020, which lies in 2020 in every time zone. The
  // difference is negative: the clock goes back.
  const { page } = await openChat({ before: (opened) => setClockAhead(opened, Date.UTC(2020, 1) - Date.now()) })
  expect(await page.evaluate(() => new Date(Date.now()).getFullYear())).toBe(2020)
  await page.getByText('Today', { exact: true }).waitFor()
})

test('a choice that the user makes and takes back before the page has loaded is taken back on the server, too', async () => {
  const { page, standIn, me, go } = await openAsSara()
  await go('/settings/privacy')
  const showsAge = (is: boolean) => page.getByRole('switch', { name: 'Show my age', checked: is })
  const hasRead = () => standIn.calls.some(({ method, path }) => method === 'GET' && path === '/me')
  await showsAge(true).waitFor()
  await expect.poll(hasRead).toBe(true)
  await beforeLoaded(page, async () => {
    // Empties the log in place, so that `hasRead` now tells only of requests from here on. The
    // earlier read had to be in the log before this, or it could turn up late and count as a new
    // one.
    standIn.calls.length = 0
    await showsAge(true).tap()
    await showsAge(false).tap()
    expect(hasRead()).toBe(false)
  })
  // The switch is the opposite of the stored value: on means `ageHidden: false`. The two taps lead
  // from on to off and back to on.
  await expect.poll(() => me.me.settings).toMatchObject({ privacy: { ageHidden: false } })
  await showsAge(true).waitFor()
})
