import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright'
import { build, createServer, type ViteDevServer } from 'vite'
import { afterAll, afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { MINUTE } from '#/lib/time'
import { TIMEOUT_MS } from '../dev/timeoutMs'
import { findChromium } from '../scripts/chromium.mjs'
import { assets } from './assets'

const BALLS = '/game/football/ball'
const REMOTE = [`${BALLS}/lava.webp`, `${BALLS}/moon.webp`, '/models/nsfw/model.json']

/** State of the simulated CDN, and the files requested from it. */
const cdn = { mood: 'well' as 'well' | 'down' | 'altering', asked: [] as string[] }

const folder = mkdtempSync(join(tmpdir(), 'assets-'))
let server: ViteDevServer
let browser: Browser
let context: BrowserContext
let page: Page
let origin: string

beforeAll(async () => {
  for (const path of REMOTE) {
    mkdirSync(dirname(join(folder, path)), { recursive: true })
    writeFileSync(join(folder, path), `the true ${path}`)
  }
  server = await createServer({
    configFile: false,
    cacheDir: join(folder, '.vite'),
    resolve: { tsconfigPaths: true },
    logLevel: 'error',
    appType: 'custom',
    optimizeDeps: { noDiscovery: true },
    server: { host: '127.0.0.1', port: 0 },
    plugins: [
      {
        name: 'cdn-and-app',
        configureServer({ middlewares }) {
          middlewares.use('/app/a/', (request, response, next) => {
            cdn.asked.push(request.url!)
            if (cdn.mood === 'well') return void setTimeout(next, 50)
            response.statusCode = cdn.mood === 'down' ? 503 : 200
            response.end('another file')
          })
          middlewares.use(`${BALLS}/classic.webp`, (_, response) => void response.end('the classic ball'))
          middlewares.use((request, response, next) => {
            if (request.url !== '/') return next()
            response.setHeader('Content-Type', 'text/html')
            response.end(`<script type="module">
              import * as client from '/src/updates/assetWorker.ts'
              Object.assign(window, client)
            </script>`)
          })
        },
      },
      assets(folder),
    ],
  })
  await server.listen()
  origin = server.resolvedUrls!.local[0]!.slice(0, -1)
  browser = await chromium.launch({ executablePath: findChromium() })
})
afterAll(async () => {
  await browser?.close()
  await server?.close()
  rmSync(folder, { recursive: true })
})

beforeEach(async () => {
  Object.assign(cdn, { mood: 'well', asked: [] })
  context = await browser.newContext({ permissions: ['notifications'] })
  context.setDefaultTimeout(TIMEOUT_MS)
  page = await context.newPage()
  await page.goto(origin)
})
afterEach(() => context.close())

declare const registerAssetWorker: () => Promise<boolean>
declare const ensureAssets: (paths: string[]) => Promise<boolean>
/** On a busy machine the worker may start only after the app stopped waiting for it, so the app asks again. */
const register = () => expect.poll(() => page.evaluate(() => registerAssetWorker())).toBe(true)
const ensure = (paths: string[]) => page.evaluate((wanted) => ensureAssets(wanted), paths)
const get = (...paths: string[]) => page.evaluate((all) => Promise.all(all.map(async (path) => (await fetch(path)).text())), paths)
const cachedFiles = () => page.evaluate(async () => (await (await caches.open('kv-assets-v1')).keys()).length)

test('two requests for the same file share one download, and later starts need none', async () => {
  await register()
  const [ball] = REMOTE
  expect(await get(ball!, `${ball}?again`)).toEqual([`the true ${ball}`, `the true ${ball}`])
  expect(cdn.asked).toHaveLength(1)

  cdn.mood = 'down'
  await page.reload()
  expect(await get(ball!)).toEqual([`the true ${ball}`])
  expect(cdn.asked).toHaveLength(1)
})

test.each(['altering', 'down'] as const)(
  'while the CDN is %s, the default file shows, nothing is cached, and the next attempt asks again',
  async (mood) => {
    await register()
    cdn.mood = mood
    const [ball, , model] = REMOTE
    expect(await get(ball!)).toEqual(['the classic ball'])
    expect(await page.evaluate(async (path) => (await fetch(path)).status, model!)).toBe(404)
    expect(await ensure(REMOTE)).toBe(false)
    expect(await cachedFiles()).toBe(0)

    cdn.mood = 'well'
    expect(await get(ball!)).toEqual([`the true ${ball}`])
    expect(await cachedFiles()).toBe(1)
  },
)

test('files are downloaded ahead of use, and files that this build no longer names are removed', async () => {
  await page.evaluate(async () => (await caches.open('kv-assets-v1')).put('/app/a/old.webp', new Response('old')))
  expect(await ensure(['', '/game/elsewhere.webp'])).toBe(true)
  expect(await cachedFiles()).toBe(1)
  expect(await ensure([...REMOTE, ''])).toBe(true)
  expect(await cachedFiles()).toBe(REMOTE.length)
})

declare const warmAssetCache: () => Promise<void>
test.each([
  ['wifi', REMOTE.length],
  ['cellular', 0],
])('half a minute after a start on %s, %i files were downloaded in the background', async (type, files) => {
  await page.clock.install()
  await page.clock.pauseAt(Date.now() + MINUTE)
  await page.evaluate((now) => {
    Object.defineProperty(navigator, 'connection', { value: { type: now } })
    return warmAssetCache()
  }, type)
  await page.clock.runFor(29_000)
  expect(cdn.asked).toEqual([])
  await page.clock.runFor(2000)
  await expect.poll(cachedFiles).toBe(files)
  // By the time this file is ready, background downloads would be ready too.
  expect(await ensure(REMOTE.slice(-1))).toBe(true)
  expect(await cachedFiles()).toBe(Math.max(files, 1))
})

/** Sends an event to the worker. Why not through the developer tools: they silently drop push messages for a worker that has just started. */
async function send(type: 'push' | 'notificationclick', init: object): Promise<void> {
  const worker = context.serviceWorkers()[0] ?? (await context.waitForEvent('serviceworker'))
  await worker.evaluate(
    async ([type, init]) => {
      const scope = self as unknown as { registration: ServiceWorkerRegistration } & Record<
        string,
        new (
          type: string,
          init: object,
        ) => Event
      >
      const [notification] = await scope.registration.getNotifications()
      dispatchEvent(new scope[type === 'push' ? 'PushEvent' : 'NotificationEvent']!(type, { notification, ...init }))
    },
    [type, init] as const,
  )
}

const notifications = () =>
  page.evaluate(async () => {
    const registration = await navigator.serviceWorker.ready
    return (await registration.getNotifications()).map(({ title, tag, data }) => ({ title, tag, data }))
  })

test('a push message shows a notification, and tapping it reaches the open window', async () => {
  await register()
  await send('push', { data: 'no json' })
  const sendAndList = async () => {
    await send('push', { data: JSON.stringify({ title: 'Sara', link: 'https://elsewhere.example/', actions: 'reply' }) })
    return notifications()
  }
  // Chromium loses some notifications on a busy machine. The next one replaces an earlier one, because it has the same tag.
  await expect.poll(sendAndList).toEqual([{ title: 'Sara', tag: 'kv', data: { link: '/', type: '', params: '', tag: '' } }])

  await page.evaluate(() => {
    navigator.serviceWorker.onmessage = ({ data }) => Object.assign(window, { heard: data })
  })
  await send('notificationclick', { action: 'reply' })
  await page.waitForFunction(() => 'heard' in window)
  expect(await page.evaluate(() => (window as unknown as { heard: unknown }).heard)).toEqual({
    kind: 'kv:notification-click',
    action: 'reply',
    link: '/',
    type: '',
    params: '',
    tag: '',
  })
  // A lost one may still have come after the tap.
  const tapAndList = async () => {
    const shown = await notifications()
    if (shown.length) await send('notificationclick', { action: 'reply' })
    return shown
  }
  await expect.poll(tapAndList).toEqual([])
})

test.each([
  ['with the app if they have no host of their own', '', 'dist'],
  ['beside the app, ready for upload, if they have one', 'assets.example.com', 'dist-cdn'],
])('the build stores the CDN’s files %s', async (_, host, place) => {
  vi.stubEnv('VITE_ASSET_CDN', host)
  onTestFinished(() => void vi.unstubAllEnvs())
  const built = join(folder, '.built')
  const input = join(folder, 'page.js')
  writeFileSync(input, '')
  await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    plugins: [assets(folder, async () => ({ '/made.bin': new Uint8Array(8) }))],
    build: { outDir: join(built, 'dist'), emptyOutDir: true, rolldownOptions: { input } },
  })
  expect(readdirSync(join(built, place, 'app/a'))).toContain('af5570f5a1810b7af78c.bin')
  expect(existsSync(join(built, 'dist/app'))).toBe(place === 'dist')
})
