import type { Page, Request } from 'playwright'
import { expect, test } from 'vitest'
import { DEEP_LINK_ROUTES } from '#/core/links/deepLinks'
import { MINUTE } from '#/lib/time'
import { openRoom, roomsOf } from '../dev/server/matches/rooms'
import { sendCode } from '../dev/server/routes/auth'
import { chatBetween, sendMessage } from '../dev/server/routes/chats'
import { publishPost } from '../dev/server/routes/posts'
import { blocksOf } from '../dev/server/town/bonds'
import { installShell } from '../dev/shell/installShell'
import { phonePlugins } from '../dev/shell/plugins'
import { asGuest, openApp } from './app'

const LONG = 10 * MINUTE
/** Pages that start side by side slow each other down on a busy machine. */
const SIDE_BY_SIDE = { timeout: 2 * MINUTE }

/** Requests that only report the user's presence and what they have seen. */
const SEEN =
  /^\/(broadcasting\/auth|ads\/events|auth\/device|me\/(presence|badges\/\w+|notifications\/seen)|conversations\/\d+\/read|posts\/(\d+\/)?views?)$/
/** Parameters that a stranger could add to a link. */
const ASKS = '?room=1&seats=2&again=1&play=1&quick=1&friend=1&ref=BAHRAM1'

const media = [{ id: 1, kind: 'photo', src: '/toys/ludo.webp' }]

const hearsLinks = (page: Page) =>
  expect.poll(() => page.evaluate(() => window.kvShell.listening('App', 'appUrlOpen')), SIDE_BY_SIDE).toBeGreaterThan(0)

/** Opens the app for a member or a guest, on a phone with its native shell. Another user, Bahram, writes to them. */
async function openAs(who: 'member' | 'guest') {
  const app = await openApp({
    before: async (page, context) => {
      await context.addInitScript(installShell, phonePlugins())
      await asGuest(page)
    },
  })
  const { page, standIn, origin } = app
  const { world } = standIn
  // A new account gets its settings from the phone. Until their responses have arrived, another page would send them again.
  const unsent = () => page.evaluate(() => JSON.parse(localStorage.getItem('kv.writes') ?? '{}').state?.entries)
  await expect.poll(() => world.findUser(({ guest }) => guest)?.me.settings).toMatchObject({ locale: 'en', theme: 'light' })
  await expect.poll(unsent).toEqual([])
  const me = world.findUser(({ guest }) => guest)!
  if (who === 'member') {
    Object.assign(me, { guest: false, email: 'sara@example.com', name: 'Sara' })
    // On a page without the app, because the app could overwrite the entry.
    await page.goto(`${origin}/icon.svg`)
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
  await hearsLinks(page)
  const isIn = (user: { id: number }) =>
    expect.poll(() => page.evaluate(() => JSON.parse(localStorage.getItem('kv.session')!).state.userId)).toBe(String(user.id))
  return { ...app, me, bahram, chat, isIn }
}

/** Also finds elements under a sheet that has opened by itself. */
const anywhere = { exact: true, includeHidden: true }
/** The number of pages that follow links side by side. */
const LANES = 3
/** A page without requests for this time has loaded everything. */
const QUIET_MS = 250
/** A longer request may be a video, for example, which stays open as long as nobody watches it. */
const MAX_MS = 4000

/** Follows links in a page, one after another, and records for each link the requests that do more than read. */
function follower(page: Page) {
  const done: string[] = []
  const asked = new Set<Request>()
  let link = ''
  let last = Date.now()
  page.on('request', (request) => {
    asked.add(request)
    const path = new URL(request.url()).pathname.replace(/^\/v1/, '')
    if (request.method() !== 'GET' && !SEEN.test(path)) done.push(`${link}: ${request.method()} ${path} ${request.postData()}`)
  })
  const answered = (request: Request) => {
    asked.delete(request)
    last = Date.now()
  }
  page.on('requestfinished', answered)
  page.on('requestfailed', answered)
  async function follow(name: string, go: () => Promise<unknown>): Promise<void> {
    link = name
    await go()
    last = Date.now()
    const since = last
    const isBusy = () => asked.size > 0 && Date.now() - since < MAX_MS
    while (isBusy() || Date.now() - last < QUIET_MS) await page.waitForTimeout(50)
    asked.clear()
  }
  return { done, follow }
}

test.each(['member', 'guest'] as const)(
  'whatever link a %s follows, nothing happens before they have agreed',
  { timeout: LONG },
  async (who) => {
    const { page, context, origin, standIn, me, bahram, chat, isIn } = await openAs(who)
    const { world } = standIn
    const table = openRoom(standIn, bahram, 'monch2', { isPrivate: true })
    const post = publishPost(world, bahram, { media, caption: 'Bridge' })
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

    async function followSome(lane: number): Promise<string[]> {
      const own = lane ? await context.newPage() : page
      if (lane) await own.goto(origin)
      const friend = world.addUser({ name: 'Mina' })
      const letters = chatBetween(world, me, friend)
      const open = (url: string) => own.evaluate((to) => window.kvShell.emit('App', 'appUrlOpen', { url: to }), url)
      const { done, follow } = follower(own)
      await follow('the start', () => hearsLinks(own))
      for (const link of links.filter((_, k) => k % LANES === lane)) {
        await follow(`${link} from outside`, () => open(`kivora://${link}${ASKS}`))
        sendMessage(standIn, letters, friend, { text: `https://kivora.app/${link}${ASKS}` })
        await open(`kivora://chat/${letters.id}`)
        // An invitation to a game is shown as a card.
        const isCard = /^(g|game\/room|game\/invite\/\d+)\/\w/.test(link)
        const written = isCard
          ? own.getByRole('button', { name: 'Join', ...anywhere }).last()
          : own.getByRole('link', { name: `https://kivora.app/${link}${ASKS}`, ...anywhere })
        await written.waitFor(SIDE_BY_SIDE)
        await follow(`${link} in a chat`, () => written.dispatchEvent('click'))
      }
      return done
    }
    const done = await Promise.all(Array.from({ length: LANES }, (_, lane) => followSome(lane)))
    expect(done.flat()).toEqual([])
    expect(roomsOf(standIn).map(({ players }) => players)).toEqual([[bahram.id]])
    await isIn(me)
  },
)

test('an address opened in a browser asks first too, but a reload doesn’t', { timeout: LONG }, async () => {
  const { page, origin, standIn, me, bahram } = await openAs('member')
  const table = openRoom(standIn, bahram, 'monch2', { isPrivate: true })
  const { done, follow } = follower(page)
  const question = page.getByRole('heading', { name: 'Ready to play?' })
  for (const address of [`/ludo/lobby?room=${table.id}&seats=2`, '/yahtzee?friend=1', '/chess/lobby?again=1', '/game?quick=1'])
    await follow(address, async () => {
      await page.goto(origin + address)
      await question.waitFor()
    })
  expect(done).toEqual([])
  expect(table.players).toEqual([bahram.id])

  await page.goto(`${origin}/chess/lobby?friend=1`)
  await page.getByRole('dialog').getByRole('button', { name: 'Play', exact: true }).tap()
  const own = () => roomsOf(standIn).filter(({ players }) => players.includes(me.id)).length
  await expect.poll(own).toBe(1)
  await follow('a reload', () => page.reload())
  expect(page.url()).toContain('/chess/lobby')
  await expect.poll(() => question.count()).toBe(0)
})

test('a sign-in link shows the current account, and switches to the other one only if the user agrees', { timeout: LONG }, async () => {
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

test('after an expired session, a link asks before it signs in to another account, and drafts are kept', { timeout: LONG }, async () => {
  const { page, standIn, origin, me, chat } = await openAs('member')
  const drafts = () => page.evaluate(() => localStorage.getItem('kv.chat.drafts'))
  await page.evaluate((id) => {
    localStorage.setItem('kv.chat.drafts', JSON.stringify({ state: { texts: { [id]: 'half a letter' } }, version: 0 }))
  }, chat.id)
  standIn.world.revoke(({ userId }) => userId === me.id)
  await page.goto(origin)
  await page.getByText('You’ve been signed out on this phone').waitFor()
  sendCode(standIn.world, 'bahram@example.com')
  await hearsLinks(page)
  await page.evaluate(() => window.kvShell.emit('App', 'appUrlOpen', { url: 'kivora://l/bahram@example.com' }))
  await page.getByText('You were last in as').waitFor()
  expect(standIn.calls.some(({ path }) => path === '/auth/link/verify')).toBe(false)
  await page.getByRole('button', { name: 'I asked for it, sign me in' }).tap()
  await page.getByRole('heading', { name: 'Switch to Bahram’s account?' }).waitFor()
  await page.getByText('1 unfinished message').waitFor()
  await page.getByRole('button', { name: 'Stay for now' }).tap()
  await page.waitForURL(`${origin}/`)
  expect(await drafts()).toContain('half a letter')
})

test('a link to a private table names its owner, and seats only users who agree', { timeout: LONG }, async () => {
  const { page, standIn, me, bahram } = await openAs('guest')
  const table = openRoom(standIn, bahram, 'monch2', { isPrivate: true })
  await page.evaluate((url) => window.kvShell.emit('App', 'appUrlOpen', { url }), `kivora://g/${table.code}`)
  await page.getByRole('heading', { name: 'Bahram has invited you to play' }).waitFor()
  expect(table.players).toEqual([bahram.id])
  await page.getByRole('button', { name: 'Join the game' }).tap()
  await expect.poll(() => table.players).toEqual([bahram.id, me.id])
})

test('another user’s post doesn’t open for editing', { timeout: LONG }, async () => {
  const { page, standIn, bahram, origin } = await openAs('guest')
  const post = publishPost(standIn.world, bahram, { media, caption: 'Bridge' })
  await page.goto(`${origin}/post/${post.id}/edit`)
  await page.waitForURL(`${origin}/post/${post.id}`)
  expect(await page.getByRole('button', { name: 'Delete post' }).count()).toBe(0)
})

test('a block made on another phone closes the conversation that is open on this one', { timeout: LONG }, async () => {
  const { page, standIn, me, bahram, chat } = await openAs('guest')
  sendMessage(standIn, chat, bahram, { text: 'Hello' })
  await page.evaluate((url) => window.kvShell.emit('App', 'appUrlOpen', { url }), `kivora://chat/${chat.id}`)
  await page.getByRole('textbox').waitFor()
  blocksOf(standIn.world, me).block.add(bahram.id)
  // The app returns to the foreground.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.getByRole('button', { name: 'Unblock' }).waitFor()
  await expect.poll(() => page.getByRole('textbox').count()).toBe(0)
})

test('a phone that was told to forget an account no longer shows it', { timeout: LONG }, async () => {
  const { page, standIn, origin } = await openAs('member')
  // Before the app starts, because the running app may still write its own data.
  await page.addInitScript(() => {
    const { state } = JSON.parse(localStorage.getItem('kv.session') ?? '{}')
    if (!state?.userId) return
    const known = { name: 'Sara', photo: null, masked: 'sa•••@example.com', identity: state.identity }
    localStorage.setItem('kv.session', JSON.stringify({ state: { ...state, known }, version: 0 }))
  })
  await page.goto(`${origin}/settings`)
  for (const name of [/^Account /, /^Remove account from this phone/])
    await page.getByRole('button', { name, includeHidden: true }).dispatchEvent('click')
  // A warning about data that exists only on this phone may come first.
  await page.getByRole('button', { name: /^(Remove|Leave anyway)$/ }).tap()
  await page.getByRole('button', { name: 'Continue', exact: true }).waitFor()
  await expect.poll(() => page.getByText('Sara').count()).toBe(0)
  await expect.poll(() => standIn.calls.some(({ method, path }) => method === 'DELETE' && path.startsWith('/auth/devices/'))).toBe(true)
})

test('a user who is already in the app is asked before an invite code is used', { timeout: LONG }, async () => {
  const { page, standIn, bahram, chat } = await openAs('guest')
  const redeemed = () => standIn.calls.filter(({ path }) => path === '/me/referral/redeem').map(({ body }) => body.code)
  const question = page.getByRole('heading', { name: 'Did a friend invite you?' })
  const open = (to: string) => page.evaluate((url) => window.kvShell.emit('App', 'appUrlOpen', { url }), `kivora://${to}`)
  await open('i/BAHRAM1')
  await question.waitFor()
  sendMessage(standIn, chat, bahram, { text: 'https://kivora.app/i/BAHRAM1' })
  await open(`chat/${chat.id}`)
  await question.waitFor({ state: 'detached' })
  await page.getByRole('link', { name: /BAHRAM1/ }).tap()
  await question.waitFor()
  expect(redeemed()).toEqual([])
  await page.getByRole('button', { name: 'Use this code' }).tap()
  await expect.poll(redeemed).toEqual(['BAHRAM1'])
})
