// The built app with a town, in a browser as slow as a cheap phone and on a connection of any bandwidth.
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import { tmpdir } from 'node:os'
import { extname, join } from 'node:path'
import { chromium } from 'playwright'
import { build, runnerImport } from 'vite'
import { findChromium } from '../chromium.mjs'
import { doing } from './doing.mjs'

const TYPES = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.json': 'application/json',
  '.wasm': 'application/wasm',
}

const TICK_MS = 25

/** Simulates bandwidth shared by all transfers, and latency. */
class Line {
  #open = new Set()
  #timer
  carried = []

  constructor({ latency, bytesPerSecond }) {
    this.latency = latency
    this.share = (bytesPerSecond * TICK_MS) / 1000
  }

  async carry(path, body, write, end) {
    const entry = { path, size: body.length }
    this.carried.push(entry)
    await new Promise((resolve) => setTimeout(resolve, this.latency))
    this.#open.add({ body, sent: 0, write, end })
    this.#timer ??= setInterval(() => this.#tick(), TICK_MS)
  }

  #tick() {
    const part = Math.ceil(this.share / this.#open.size)
    for (const way of this.#open) {
      way.write(way.body.subarray(way.sent, way.sent + part))
      way.sent += part
      if (way.sent < way.body.length) continue
      this.#open.delete(way)
      way.end()
    }
    if (this.#open.size) return
    clearInterval(this.#timer)
    this.#timer = undefined
  }
}

/** Additions to the measured build: an empty screen, and a way to open any screen as a tap does. */
const ADDED = {
  '/app/routes.tsx': `screens.push(screen({ path: '/empty', preload: true, load: async () => () => null }))`,
  '/notifications/navigateTo.ts':
    'Object.defineProperty(window, "openScreen", { get: () => navigate && ((path) => navigateTo(path, true)) })',
}
const additions = {
  name: 'additions',
  enforce: 'pre',
  transform(code, id) {
    const file = Object.keys(ADDED).find((name) => id.endsWith(name))
    return file && `${code}\n${ADDED[file]}`
  },
}

let built
/** Builds the app once per run. `KIVORA_BUILT` can name a folder with an up-to-date build instead. */
async function builtApp() {
  if (process.env.KIVORA_BUILT) return process.env.KIVORA_BUILT
  const outDir = join(tmpdir(), 'kivora-bench')
  if (!built) doing('building the app')
  built ??= build({ mode: 'trial', logLevel: 'error', plugins: [additions], build: { outDir, emptyOutDir: true } })
  await built
  return outDir
}

/** @param line `{ latency, bytesPerSecond }` for everything that isn't in the phone's package: responses, pictures, map tiles. */
export async function openTown({ line: wire, years = 0, crowd = 0 } = {}) {
  const folder = await builtApp()
  const { module: worlds } = await runnerImport('./scripts/bench/worlds.ts', { configFile: false, resolve: { tsconfigPaths: true } })
  const town = worlds.openTown()
  town.storage['kv.ludo.match'] = worlds.ludoUnderWay()
  if (years) worlds.liveOn(town, years)
  worlds.fillTown(town, crowd)
  const { standIn } = town
  const line = wire && new Line(wire)
  const server = createServer(async (request, response) => {
    const path = new URL(request.url, 'http://x').pathname
    const isRemote = /^\/(v1|broadcasting|app\/a|people|scenes)\//.test(path)
    if (line && isRemote) {
      const [write, end] = [response.write.bind(response), response.end.bind(response)]
      response.end = (body) => {
        const bytes = body === undefined || typeof body === 'function' ? Buffer.alloc(0) : Buffer.from(body)
        void line.carry(path, bytes, write, end)
        return response
      }
    }
    if (await standIn.handle(request, response)) return
    const found = extname(path) !== ''
    try {
      const file = await readFile(join(folder, found ? path : 'index.html'))
      response.writeHead(200, {
        'Content-Type': TYPES[found ? extname(path) : '.html'] ?? 'application/octet-stream',
        // Cached like files with hashed names on a CDN.
        ...(isRemote && { 'Cache-Control': 'max-age=31536000, immutable' }),
      })
      response.end(file)
    } catch {
      response.writeHead(404)
      response.end()
    }
  })
  server.on('upgrade', (request, socket, head) => {
    if (!standIn.realtime.upgrade(request, socket, head)) socket.destroy()
  })
  await new Promise((resolve) => server.listen(0, '127.0.0.1', resolve))
  const close = () => {
    standIn.close()
    server.closeAllConnections()
    server.close()
  }
  return { ...town, line, origin: `http://localhost:${server.address().port}`, close }
}

let browser
export const closeBrowser = async () => (await browser)?.close()

/** A new phone. `slower`: its CPU's slowdown compared with this machine. `network`: the connection type that it reports. */
export async function openPhone(
  { origin, storage },
  { slower = 4, lang = 'en', size = { width: 390, height: 844 }, scale = 1, network = 'wifi' } = {},
) {
  browser ??= chromium.launch({ executablePath: findChromium(), args: ['--disable-background-networking'] })
  const context = await (await browser).newContext({
    viewport: size,
    deviceScaleFactor: scale,
    isMobile: true,
    hasTouch: true,
    serviceWorkers: 'block',
  })
  await context.addInitScript(
    ([entries, locale]) => {
      if (localStorage.getItem('kv.session')) return
      for (const [name, text] of Object.entries(entries)) localStorage.setItem(name, text)
      localStorage.setItem('kv.settings', JSON.stringify({ state: { locale, theme: 'dark' }, version: 2 }))
    },
    [storage, lang],
  )
  await context.addInitScript((type) => Object.defineProperty(navigator, 'connection', { value: { type } }), network)
  // A busy machine needs longer.
  context.setDefaultTimeout(120_000)
  const page = await context.newPage()
  const devtools = await context.newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slower })
  const open = (path = '/') => page.goto(origin + path, { waitUntil: 'commit' })
  /** Opens a screen as a tap in the app does. A link would ask first whether the user wants to play. */
  async function openByTap(path) {
    await open('/empty')
    await page.waitForFunction(() => window.openScreen)
    await page.evaluate((path) => window.openScreen(path), path)
  }
  return { context, page, devtools, open, openByTap }
}

/** Closes sheets that open by themselves and would cover the buttons. Call it before the page opens. */
export const closeSheets = (page) =>
  page.addInitScript(() =>
    setInterval(() => {
      if (document.querySelector('[role=dialog]')) document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
    }, 1000),
  )

export const kilobytes = (bytes) => `${Math.round(bytes / 1000)} kB`
