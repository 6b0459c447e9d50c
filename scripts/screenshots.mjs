// Photographs our own games at play: `node scripts/screenshots.mjs` writes remote/game/screens. With names behind it, such as
// `quiz football`, it takes only those. How many there are of each stands in src/games/tab/page/screenshots.ts.
import { mkdirSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright-core'
import { createServer } from 'vite'
import { findChromium } from './chromium.mjs'
import { paint } from './pen.mjs'

const SIZE = { width: 360, height: 780 }
const SCALE = 1.5

/** Runs in the page: the app's own modules give a game that is well under way, with the person to throw. */
async function beginLudo() {
  const from = (name) => import(`/src/games/ludo/${name}.ts`)
  const [{ newLudoGame, ludoSeatToMove }, { rollLudo, moveLudoPawn }, { pickHousePawn }, { useLudoMatchStore }] = await Promise.all(
    ['ludoState', 'ludoRules', 'pickHousePawn', 'ludoMatchStore'].map(from),
  )
  let game = newLudoGame([3, 0, 1, 2], 1406)
  for (let turn = 0; turn < 190 || game.dice !== null || ludoSeatToMove(game) !== 3; turn++)
    game = game.dice === null ? rollLudo(game).state : moveLudoPawn(game, pickHousePawn(game)).state
  useLudoMatchStore.getState().suspend({ game, kills: [1, 0, 2, 1], at: Date.now() })
}

/** Runs in the page: somebody sits down across the pitch. */
async function findFootball() {
  const { apiRequest } = await import('/src/core/net/apiClient.ts')
  for (;;) {
    const { data } = await apiRequest('/games/football/queue', { method: 'POST', json: {} })
    if (data) return data.id
    await new Promise((resolve) => setTimeout(resolve, 1500))
  }
}

/** Runs in the page: the person has a name and a face, and no gift waits that would come up over a game. */
async function comeIn(name) {
  const { hasSession } = await import('/src/core/net/tokens.ts')
  const { apiRequest } = await import('/src/core/net/apiClient.ts')
  while (!hasSession()) await new Promise((resolve) => setTimeout(resolve, 200))
  const avatar = '/people/m24.webp'
  await apiRequest('/me/profile', { method: 'PATCH', json: { name, avatar, photos: [{ id: 1, url: avatar, is_avatar: true }] } })
  const { data } = await apiRequest('/me/inventory/unseen')
  await apiRequest('/me/inventory/seen', { method: 'POST', json: { ids: data.map(({ id }) => id) } })
}

/** Runs in the page. */
async function clearNotices() {
  const { clearAlert } = await import('/src/ui/kit/alertStore.ts')
  clearAlert()
}

const GAMES = {
  async monch(page, take) {
    await page.evaluate(beginLudo)
    await page.goto('/ludo')
    await page.locator('.ludo-pawn').first().waitFor()
    await page.waitForTimeout(3000)
    await take()
  },
  async quiz(page, take) {
    await page.goto('/game?quick=1')
    await page.locator('.quiz-ready.is-ready').dispatchEvent('click')
    await page.locator('.quiz-answer').first().waitFor()
    await page.waitForTimeout(3500)
    await take()
  },
  async football(page, take) {
    await page.goto(`/football?match=${await page.evaluate(findFootball)}`)
    await page.locator('canvas').first().waitFor()
    await page.waitForTimeout(9000)
    await take()
    await page.waitForTimeout(11_000)
    await take()
  },
}

const server = await createServer({ server: { port: 0 }, logLevel: 'error' })
await server.listen()
const browser = await chromium.launch({ executablePath: findChromium() })
const only = process.argv.slice(2)
for (const locale of ['fa', 'en']) {
  const folder = new URL(`../remote/game/screens/${locale}/`, import.meta.url)
  mkdirSync(folder, { recursive: true })
  for (const [game, play] of Object.entries(GAMES)) {
    if (only.length && !only.includes(game)) continue
    const look = { viewport: SIZE, deviceScaleFactor: SCALE, hasTouch: true, isMobile: true }
    const context = await browser.newContext({ ...look, baseURL: server.resolvedUrls.local[0] })
    const page = await context.newPage()
    await page.addInitScript((lang) => {
      if (localStorage.getItem('kv.session')) return
      localStorage.setItem('kv.settings', JSON.stringify({ state: { locale: lang, theme: 'dark' }, version: 2 }))
      localStorage.setItem('kv.session', '{"state":{"guestAt":1},"version":0}')
      localStorage.setItem('kv.quickstart', '{"state":{"dismissed":true},"version":0}')
    }, locale)
    page.setDefaultTimeout(120_000)
    await page.goto('/game')
    await page.evaluate(comeIn, locale === 'fa' ? 'نیما' : 'Nima')
    let taken = 0
    await play(page, async () => {
      await page.evaluate(clearNotices)
      await page.waitForTimeout(500)
      const png = (await page.screenshot()).toString('base64')
      const { webp } = await page.evaluate(paint, [`data:image/png;base64,${png}`, SIZE.width * SCALE, SIZE.height * SCALE, 0.8])
      writeFileSync(new URL(`${game}-${++taken}.webp`, folder), webp, 'base64')
    })
    await context.close()
  }
}
await browser.close()
await server.close()
