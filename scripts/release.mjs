// Tests the release with separate hosts. Builds it with the settings in the README, and serves it with only the headers that the README
// names. Two phones sign in, open the map, publish a photo and write to each other. Run by `.ci/run`.
import { execFileSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:https'
import { tmpdir } from 'node:os'
import { extname, join } from 'node:path'
import { chromium } from 'playwright'
import { runnerImport } from 'vite'
import { findChromium } from './chromium.mjs'

const TIMEOUT_MS = 240_000
const TYPES = { '.html': 'text/html', '.js': 'text/javascript', '.css': 'text/css', '.json': 'application/json', '.svg': 'image/svg+xml' }

const readme = readFileSync('README.md', 'utf8')
const settings = Object.fromEntries([...readme.matchAll(/^(VITE_\w+)=(\S+)$/gm)].map(([, name, value]) => [name, value]))
/** `[host, name, value]` of each header in the README. */
const headers = [...readme.matchAll(/^\| (.+) \| `(Access-Control-[\w-]+)` \| `(.+)` \|$/gm)].map(([, ...row]) => row)

const [, , ORIGIN] = headers.find(([, name]) => name === 'Access-Control-Allow-Origin')
const APP = new URL(ORIGIN).host
const FILES = 'files.example.com'
const { VITE_API_HOST: API, VITE_REALTIME_HOST: LIVE, VITE_ASSET_CDN: CDN } = settings
const TILES = new URL(settings.VITE_TILES_URL)

const folder = mkdtempSync(join(tmpdir(), 'kivora-release-'))
process.on('exit', () => rmSync(folder, { recursive: true, force: true }))

// Prepares the browser and a certificate first, so that a missing tool is found before the long build.
execFileSync(process.execPath, ['scripts/chromium.mjs'], { stdio: 'inherit' })
const [key, cert] = ['key.pem', 'cert.pem'].map((name) => join(folder, name))
const selfSigned = 'req -x509 -newkey rsa:2048 -nodes -days 1 -subj /CN=example.com'.split(' ')
execFileSync('openssl', [...selfSigned, '-keyout', key, '-out', cert], { stdio: 'ignore' })

console.log('building the release')
const env = { ...process.env, ...settings }
const vite = ['node_modules/vite/bin/vite.js', 'build', '--outDir', join(folder, 'dist'), '--logLevel', 'error']
execFileSync(process.execPath, vite, { env, stdio: 'inherit' })

const load = async (file) => (await runnerImport(file, { configFile: false, resolve: { tsconfigPaths: true } })).module
const { StandIn } = await load('./dev/server/standIn.ts')
const { chatBetween } = await load('./dev/server/routes/chats.ts')
const standIn = new StandIn()
const { world } = standIn

async function sendFile(response, path) {
  const body = await readFile(join(folder, path)).catch(() => null)
  response.writeHead(body ? 200 : 404, { 'Content-Type': TYPES[extname(path)] ?? 'application/octet-stream' }).end(body)
}

async function answer(request, response) {
  const { host } = request.headers
  const { pathname } = new URL(request.url, 'https://x')
  if (host === APP) return sendFile(response, join('dist', extname(pathname) ? pathname : 'index.html'))
  const set = response.setHeader.bind(response)
  for (const [sender, name, value] of headers) if (sender === 'all' || host === API) set(name, value)
  if (host === CDN) return sendFile(response, join('dist-cdn', pathname))
  // The stand-in allows everything, so its own headers don't count.
  response.setHeader = (name, value) => (name.startsWith('Access-Control-') ? response : set(name, value))
  if (pathname === TILES.pathname) request.url = '/v1/tiles.json'
  // Users' files have a host of their own.
  if (host === API) request.headers.host = FILES
  if (!(await standIn.handle(request, response))) response.writeHead(404).end()
}

const server = createServer({ key: readFileSync(key), cert: readFileSync(cert) }, answer)
server.on('upgrade', (request, socket, head) => {
  const isLive = request.headers.host === LIVE
  request.headers.host = FILES
  if (!isLive || !standIn.realtime.upgrade(request, socket, head)) socket.destroy()
})
await new Promise((resolve) => server.listen(0, '127.0.0.1', resolve))

const hosts = [APP, API, LIVE, CDN, TILES.host, FILES].map((host) => `MAP ${host} 127.0.0.1:${server.address().port}`)
const browser = await chromium.launch({
  executablePath: findChromium(),
  args: ['--disable-background-networking', '--ignore-certificate-errors', `--host-resolver-rules=${hosts}`],
})

/** Blocked requests and errors of the app, which also explain a step that fails. */
const faults = []
process.on('exit', () => {
  if (faults.length) process.exitCode = 1
  for (const fault of faults) console.error(fault)
})

/** The app ignores taps on what has only just moved, so this waits for a moment, as users do. */
async function tap(button) {
  await button.waitFor()
  await button.page().waitForTimeout(1000)
  await button.tap()
}

/** Signs a user in on a new phone. */
async function startPhone({ email }) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })
  context.setDefaultTimeout(TIMEOUT_MS)
  await context.addInitScript(() => {
    localStorage.setItem('kv.settings', '{"state":{"locale":"en"},"version":2}')
    localStorage.setItem('kv.quickstart', '{"state":{"dismissed":true},"version":0}')
    // Interruptions wait for a pause between touches.
    setInterval(() => dispatchEvent(new Event('touchcancel')), 20)
  })
  const page = await context.newPage()
  page.on('pageerror', (error) => faults.push(String(error)))
  page.on('console', (message) => {
    if (/CORS|Content Security Policy/.test(message.text())) faults.push(message.text())
  })
  await page.goto(ORIGIN)
  await page.getByRole('textbox', { name: 'Email' }).fill(email)
  await tap(page.getByRole('button', { name: 'Continue', exact: true }))
  await page.getByRole('textbox', { name: 'Verification code' }).fill('123456')
  await page.getByRole('dialog', { name: 'Sign in to Kivora' }).waitFor({ state: 'detached' })
  return page
}

async function until(holds) {
  for (const end = Date.now() + TIMEOUT_MS; !(await holds()); await new Promise((resolve) => setTimeout(resolve, 200)))
    if (Date.now() > end) throw new Error(`not in time: ${holds}`)
}

const me = { birth_date: '1999-04-07', gender: 'w' }
const sara = world.addUser({ name: 'Sara', email: 'sara@example.com', me })
const reza = world.addUser({ name: 'Reza', email: 'reza@example.com', me })
const chat = chatBetween(world, sara, reza)

const STEPS = {
  'sign in': async (phones) => {
    for (const user of [sara, reza]) phones.push(await startPhone(user))
  },
  'open the map': async ([page]) => {
    const tile = page.waitForResponse((reply) => reply.url().startsWith(`${TILES.origin}/v1/tiles/`) && reply.ok())
    await page.goto(ORIGIN)
    await tile
  },
  'publish a photo': async ([page]) => {
    await page.goto(`${ORIGIN}/post/new`)
    await page.locator('input[type=file]').setInputFiles('public/scenes/umbrella.webp')
    const publish = page.getByRole('button', { name: 'Publish', exact: true, disabled: false })
    const again = page.getByRole('button', { name: 'Try again', exact: true })
    await until(async () => {
      // Without a graphics processor, the check of the photo may take longer than the app waits for it.
      if (await again.isVisible()) await again.tap({ timeout: 2000 }).catch(() => {})
      return publish.isVisible()
    })
    await tap(publish)
    const posts = world.dataOf('posts', () => new Map())
    await until(() => posts.size > 0)
    const [{ checks }] = posts.values()
    if (JSON.parse(checks[0]).level !== 'clean') throw new Error(`the photo wasn’t checked: ${checks}`)
    const picture = page.locator(`img[src^="https://${FILES}/"]`).first()
    await until(() => picture.evaluate((image) => image.naturalWidth > 0))
  },
  'report a crash in the background': async ([page]) => {
    const reports = () => standIn.calls.filter(({ path }) => path === '/crash').length
    standIn.trouble({ on: 'POST /crash', status: 503 })
    await page.evaluate(() => dispatchEvent(new ErrorEvent('error', { error: new Error('broken') })))
    await until(() => reports() === 1)
    await page.evaluate(() => void Object.defineProperty(document, 'hidden', { value: true }))
    // The app sends nothing while it waits for the first response.
    await until(async () => {
      await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
      return reports() > 1
    })
  },
  'write to each other': async (phones) => {
    for (const page of phones) await page.goto(`${ORIGIN}/messages/${chat.id}`)
    for (const [from, to] of [phones, phones.toReversed()]) {
      const text = `Hello from ${phones.indexOf(from)}`
      await from.getByRole('textbox', { name: 'Message…' }).fill(text)
      await tap(from.getByRole('button', { name: 'Send', exact: true }))
      await to.getByText(text).last().waitFor()
    }
  },
}

const phones = []
for (const [name, run] of Object.entries(STEPS)) {
  await run(phones)
  console.log(`✓ ${name}`)
}
await browser.close()
standIn.close()
server.closeAllConnections()
server.close()
