import { expect, test } from 'vitest'
import { DEEP_LINK_ROUTES } from '#/core/net/deepLinks'
import { openRoom, roomsOf } from '../dev/server/matches/rooms'
import { sendCode } from '../dev/server/routes/auth'
import { chatBetween, say } from '../dev/server/routes/chats'
import { blocksOf } from '../dev/server/routes/people'
import { publishPost } from '../dev/server/routes/posts'
import { installShell } from '../dev/shell/installShell'
import { phone } from '../dev/shell/plugins'
import { asGuest, openApp } from './app'

const LONG = 300_000

/** What only tells that somebody is here and what they have seen. */
const SEEN =
  /^\/(broadcasting\/auth|ads\/events|auth\/device|me\/(presence|badges\/\w+|notifications\/seen)|conversations\/\d+\/read|posts\/(\d+\/)?views?)$/
/** What a stranger may hang on to a link. */
const ASKS = '?room=1&seats=2&again=1&play=1&quick=1&friend=1&ref=BAHRAM1'

const media = [{ id: 1, kind: 'photo', src: '/toys/ludo.webp' }]

/** A member or a guest on a phone with its shell, and Bahram, who writes to them. */
async function openAs(who: 'member' | 'guest') {
  const app = await openApp({
    before: async (page, context) => {
      await context.addInitScript(installShell, phone())
      await asGuest(page)
    },
  })
  const { page, standIn, origin } = app
  const { world } = standIn
  // The first settings of an account are told by themselves.
  await expect.poll(() => standIn.calls.some(({ method, path }) => method === 'PATCH' && path === '/me/settings')).toBe(true)
  const me = world.findUser(({ guest }) => guest)!
  if (who === 'member') {
    Object.assign(me, { guest: false, email: 'sara@example.com', name: 'Sara' })
    await page.evaluate(() => {
      const { state } = JSON.parse(localStorage.getItem('kv.session')!)
      const identity = { channel: 'email', value: 'sara@example.com' }
      localStorage.setItem('kv.session', JSON.stringify({ state: { ...state, guestAt: null, identity }, version: 0 }))
    })
  }
  await page.goto(origin)
  const bahram = world.addUser({ name: 'Bahram', username: 'bahram', email: 'bahram@example.com' })
  const chat = chatBetween(world, me, bahram)
  await page.getByRole('navigation').waitFor()
  await page.waitForLoadState('networkidle')
  const isIn = (user: { id: number }) =>
    expect.poll(() => page.evaluate(() => JSON.parse(localStorage.getItem('kv.session')!).state.userId)).toBe(String(user.id))
  return { ...app, me, bahram, chat, isIn }
}

test.each(['member', 'guest'] as const)(
  'whatever link a %s follows, nothing is done before they have agreed',
  { timeout: LONG },
  async (who) => {
    const { page, standIn, me, bahram, chat, isIn } = await openAs(who)
    const table = openRoom(standIn, bahram, 'monch2', { isPrivate: true })
    const post = publishPost(standIn.world, bahram, { media, caption: 'Bridge' })
    const at: Record<string, { id: number }> = { chat, match: chat, post, p: post }
    const words: Record<string, string> = {
      username: 'bahram',
      code: table.code,
      token: 'bahram@example.com',
      g: 'monch',
      game: 'quiz',
      period: 'week',
    }
    const links = DEEP_LINK_ROUTES.map(([from]) =>
      from.replace(/:(\w+)/g, (_, name) => (name === 'id' ? String((at[from.split('/')[0]!] ?? table).id) : (words[name] ?? '7'))),
    )

    /** Until the page has asked for all that it wants. */
    async function quiet(): Promise<void> {
      for (let known = -1; known < standIn.calls.length; ) {
        known = standIn.calls.length
        await page.waitForTimeout(300)
      }
    }
    const done: Record<string, string[]> = {}
    async function follow(link: string, way: string, go: () => Promise<unknown>): Promise<void> {
      const before = standIn.calls.length
      await go()
      await quiet()
      const deeds = standIn.calls.slice(before).filter(({ method, path }) => method !== 'GET' && !SEEN.test(path))
      if (deeds.length) done[`${link} ${way}`] = deeds.map(({ method, path }) => `${method} ${path}`)
    }
    for (const link of links)
      await follow(link, 'from outside', () =>
        page.evaluate((url) => window.kvShell.emit('App', 'appUrlOpen', { url }), `kivora://${link}${ASKS}`),
      )

    for (const link of links) {
      say(standIn, chat, bahram, { text: `https://kivora.app/${link}${ASKS}` })
      await page.evaluate((url) => window.kvShell.emit('App', 'appUrlOpen', { url }), `kivora://chat/${chat.id}`)
      // One that invites to a game is drawn as a card.
      const isCard = /^(g|game\/room|game\/invite\/\d+)\/\w/.test(link)
      const written = isCard
        ? page.getByRole('button', { name: 'Join', exact: true }).last()
        : page.getByRole('link', { name: `https://kivora.app/${link}${ASKS}`, exact: true })
      await written.waitFor()
      await follow(link, 'in a chat', () => written.dispatchEvent('click'))
    }
    expect(done).toEqual({})
    expect(roomsOf(standIn).map(({ players }) => players)).toEqual([[bahram.id]])
    await isIn(me)
  },
)

test('a sign-in link names the account that one is in, and leads into the other only with a word', { timeout: LONG }, async () => {
  const { page, standIn, me, bahram, isIn } = await openAs('member')
  sendCode(standIn.world, 'bahram@example.com')
  const open = () => page.evaluate(() => window.kvShell.emit('App', 'appUrlOpen', { url: 'kivora://l/bahram@example.com' }))
  await open()
  await page.getByRole('heading', { name: 'Sign in with this link?' }).waitFor()
  await page.getByText('sa•••@example.com').waitFor()
  await page.getByRole('button', { name: 'Stay in my account' }).tap()
  await page.getByRole('navigation').waitFor()
  await isIn(me)
  expect(standIn.calls.some(({ path }) => path === '/auth/link/verify')).toBe(false)
  await open()
  await page.getByRole('button', { name: 'I asked for it, sign me in' }).tap()
  await isIn(bahram)
})

test('a link to somebody’s private table names them, and seats nobody who doesn’t want to sit', { timeout: LONG }, async () => {
  const { page, standIn, me, bahram } = await openAs('guest')
  const table = openRoom(standIn, bahram, 'monch2', { isPrivate: true })
  await page.evaluate((url) => window.kvShell.emit('App', 'appUrlOpen', { url }), `kivora://g/${table.code}`)
  await page.getByRole('heading', { name: 'Bahram has invited you to play' }).waitFor()
  expect(table.players).toEqual([bahram.id])
  await page.getByRole('button', { name: 'Join the game' }).tap()
  await expect.poll(() => table.players).toEqual([bahram.id, me.id])
})

test('somebody else’s post doesn’t open for editing', { timeout: LONG }, async () => {
  const { page, standIn, bahram, origin } = await openAs('guest')
  const post = publishPost(standIn.world, bahram, { media, caption: 'Bridge' })
  await page.goto(`${origin}/post/${post.id}/edit`)
  await page.waitForURL(`${origin}/post/${post.id}`)
  expect(await page.getByRole('button', { name: 'Delete post' }).count()).toBe(0)
})

test('a block that was made on another phone closes the conversation that is open here', { timeout: LONG }, async () => {
  const { page, standIn, me, bahram, chat } = await openAs('guest')
  say(standIn, chat, bahram, { text: 'Hello' })
  await page.evaluate((url) => window.kvShell.emit('App', 'appUrlOpen', { url }), `kivora://chat/${chat.id}`)
  await page.getByRole('textbox').waitFor()
  blocksOf(standIn.world, me).block.add(bahram.id)
  // The app comes back to the front.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.getByText('You blocked this person').waitFor()
  expect(await page.getByRole('textbox').count()).toBe(0)
})

test('a phone that was told to forget an account recognises nobody', { timeout: LONG }, async () => {
  const { page, standIn, origin } = await openAs('member')
  await page.evaluate(() => {
    const { state } = JSON.parse(localStorage.getItem('kv.session')!)
    const known = { name: 'Sara', photo: null, masked: 'sa•••@example.com', identity: state.identity }
    localStorage.setItem('kv.session', JSON.stringify({ state: { ...state, known }, version: 0 }))
  })
  await page.goto(`${origin}/settings`)
  await page.getByRole('button', { name: /^Account / }).tap()
  await page.getByRole('button', { name: /^Remove account from this phone/ }).tap()
  // What only this phone has may be named first.
  await page.getByRole('button', { name: /^(Remove|Leave anyway)$/ }).tap()
  await page.getByRole('button', { name: 'Continue', exact: true }).waitFor()
  expect(await page.getByText('Sara').count()).toBe(0)
  expect(standIn.calls.some(({ method, path }) => method === 'DELETE' && path.startsWith('/auth/devices/'))).toBe(true)
})

test('whoever is in already says whether an invite code is theirs to use', { timeout: LONG }, async () => {
  const { page, standIn } = await openAs('guest')
  const redeemed = () => standIn.calls.filter(({ path }) => path === '/me/referral/redeem').map(({ body }) => body.code)
  await page.evaluate(() => window.kvShell.emit('App', 'appUrlOpen', { url: 'kivora://i/BAHRAM1' }))
  await page.getByRole('heading', { name: 'Did a friend invite you?' }).waitFor()
  expect(redeemed()).toEqual([])
  await page.getByRole('button', { name: 'Use this code' }).tap()
  await expect.poll(redeemed).toEqual(['BAHRAM1'])
})
