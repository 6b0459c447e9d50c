import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { DAMAGES } from '../dev/damages'
import { KEPT_ENTRIES } from '../dev/persistedEntries'
import { giveGift } from '../dev/server/routes/gifts'
import { openApp } from './app'

type Stored = Record<string, string>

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
      history.pushState({ key: to }, '', to)
      dispatchEvent(new PopStateEvent('popstate'))
    }, path)
    await page.waitForTimeout(500)
  }
}

test('if stored data is damaged in any way, every tab still opens, with and without a network', { timeout: 400_000 }, async () => {
  const { page, origin, standIn } = await openApp({ town: true, interrupted: true })
  const { world } = standIn
  const me = world.addUser({ name: 'Sara', email: 'sara@example.com', me: { birth_date: '1999-04-07', gender: 'w' } })
  giveGift(standIn, world.addUser({ name: 'Reza' }), me, 'bear')
  const { token, refresh_token } = world.issueTokens(me, 'her phone')
  const tokens = { 'kv.token': token, 'kv.refresh': refresh_token ?? '' }
  const enter = async (entries: Stored) => {
    // A page of the same origin without the app, because the app would write to the storage at once.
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
  const left: Stored = await page.evaluate(() => ({ ...localStorage }))
  const whole: Stored = { ...KEPT_ENTRIES, ...left }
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
