import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { give } from '../dev/server/routes/gifts'
import { openApp } from './app'

type Stored = Record<string, string>

const isMap = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null && !Array.isArray(value)

/** Changes everything within a value, the innermost first. */
function throughout(value: unknown, change: (value: unknown) => unknown): unknown {
  if (Array.isArray(value)) return change(value.map((item) => throughout(item, change)))
  if (isMap(value)) return change(Object.fromEntries(Object.entries(value).map(([name, item]) => [name, throughout(item, change)])))
  return change(value)
}
/** Every field, but not the frame in which a store writes them. */
const inEach = (change: (value: unknown) => unknown) => (entry: string) => {
  try {
    const stored = JSON.parse(entry)
    if (!isMap(stored) || !isMap(stored.state)) return JSON.stringify(throughout(stored, change))
    const fields = Object.entries(stored.state).map(([name, field]) => [name, throughout(field, change)])
    return JSON.stringify({ state: Object.fromEntries(fields), version: stored.version })
  } catch {
    return entry
  }
}

const DAMAGES: Record<string, (entry: string) => string> = {
  'with odd items among the others': inEach((value) =>
    Array.isArray(value) ? [null, ...value, 7, 'x', {}, []] : isMap(value) ? { odd: null, ...value, 0: {}, more: [7] } : value,
  ),
  'with texts for numbers, and numbers for texts': inEach((value) =>
    typeof value === 'string' ? 7 : typeof value === 'number' ? 'x' : value,
  ),
  'with nothing in any field': inEach((value) => (Array.isArray(value) || isMap(value) ? value : null)),
  'cut off': (entry) => entry.slice(0, entry.length / 2),
}

const store = (state: object, version = 0) => JSON.stringify({ state, version })
const name = { fa: 'رضا', en: 'Reza' }
const line = { id: -1_000_001, parent: null, author: { id: 7, name }, body: 'mine', gif: null, at: 1, likes: 0, replies: 0, mine: true }
/** What a walk through the app doesn't leave behind. */
const MORE: Stored = {
  'kv.activity': store({ entries: [{ id: 'a', kind: 'follow', subject: 'Reza', route: '/u/7', at: 1 }] }, 1),
  'kv.chat.drafts': store({ texts: { 7: 'half a' } }),
  'kv.comments.unsent': store({ comments: [{ post: 7, line: { ...line, send: 'failed' }, key: 'k' }] }),
  'kv.deeds': store({ entries: [{ kind: 'post.like', about: '7', key: 'k', data: { id: 7, liked: true }, at: 1, path: '/posts/7/like' }] }),
  'kv.gameInvites': store({ sent: { 7: { personId: 7, game: 'quiz', at: 1 } } }),
  'kv.history': store(
    { entries: [{ id: 'a', game: 'quiz', at: 1, outcome: 'win', opponent: name, photo: '', fallback: '', coins: 1, xp: 1 }] },
    1,
  ),
  'kv.ledger': store({ entries: [{ id: 'a', kind: 'gift', amount: 1, currency: 'coin', at: 1 }], source: 'device' }, 2),
  'kv.likes': store({ ids: [7] }, 2),
  'kv.passes': store({ people: [{ id: 7, name, age: 30, fallback: '', at: 1 }] }, 1),
  'kv.posts.hidden': store({ ids: [7] }),
  'kv.postViews': store({ seen: { 7: 7 } }),
  'kv.promote': store({ promos: { 7: { plan: 'd1', at: 1, until: 9e15 } } }),
  'kv.reports': store({ queue: [{ id: 'r', key: 'u7', reasons: ['scam'], note: '', at: 1 }] }),
  'kv.waitedAt': store({ tables: { 7: 1 }, invited: { 7: { game: 'quiz', at: 1, before: ['7'] } } }),
  'kv.search.history': store({ entries: [{ kind: 'tag', value: 'tea', label: 'tea' }] }),
  'kv.support': store({ drafts: [{ tapKey: 'k', category: 'other', subject: 'Hello', body: 'there', at: 1, tries: 1, why: 'server' }] }, 4),
}

const PLACES = [
  '/',
  '/explore',
  '/messages',
  '/game',
  '/me',
  '/me/gifts',
  '/me/badges',
  '/missions',
  '/wheel',
  '/cup',
  '/settings',
  '/notifications',
]

async function walk(page: Page): Promise<void> {
  await page.locator('main, [role=main], nav').first().waitFor()
  for (const path of PLACES) {
    await page.evaluate((to) => {
      history.pushState(null, '', to)
      dispatchEvent(new PopStateEvent('popstate'))
    }, path)
    await page.waitForTimeout(500)
  }
}

test('whatever a phone has kept can be damaged: every tab opens, with a network and without', { timeout: 400_000 }, async () => {
  const { page, origin, standIn } = await openApp({ town: true })
  const { world } = standIn
  const me = world.addUser({ name: 'Sara', email: 'sara@example.com', me: { birth_date: '1999-04-07', gender: 'w' } })
  give(standIn, world.addUser({ name: 'Reza' }), me, 'bear')
  const { token, refresh_token } = world.issueTokens(me, 'her phone')
  const tokens = { 'kv.token': token, 'kv.refresh': refresh_token ?? '' }
  const enter = async (entries: Stored) => {
    // A page of the same origin without the app, which would write at once.
    await page.goto(`${origin}/licences.json`)
    await page.evaluate((all) => {
      localStorage.clear()
      Object.assign(localStorage, all)
    }, entries)
    await page.goto(origin)
  }
  const session = { 'kv.session': JSON.stringify({ state: { userId: String(me.id), username: 'sara' }, version: 0 }) }
  await enter({ ...tokens, ...session, 'kv.quickstart': '{"state":{"dismissed":true},"version":0}' })
  await walk(page)
  const whole: Stored = { ...MORE, ...(await page.evaluate(() => ({ ...localStorage }))) }
  const kept = Object.keys(whole).filter((name) => !(name in tokens))

  const broken: string[] = []
  let now = ''
  page.on('pageerror', (error) => broken.push(`${now}: ${error}`))
  page.on('console', (message) => message.text().startsWith('[kv] part') && broken.push(`${now}: ${message.text().slice(0, 300)}`))
  for (const isOffline of [false, true]) {
    if (isOffline) await page.route('**/v1/**', (route) => route.abort())
    for (const [name, damage] of Object.entries(DAMAGES)) {
      now = `${name}, ${isOffline ? 'offline' : 'online'}`
      const damaged = Object.fromEntries(kept.map((entry) => [entry, damage(whole[entry]!)]))
      await enter({ ...whole, ...damaged, ...tokens })
      await walk(page)
    }
  }
  expect(broken).toEqual([])
})
