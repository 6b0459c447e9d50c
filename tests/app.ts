import { createReadStream, existsSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join, normalize } from 'node:path'
import {
  type Browser,
  type BrowserContext,
  chromium,
  type ElementHandle,
  type Locator,
  type Page,
  type Request,
  type Route,
} from 'playwright'
import { afterAll, expect, onTestFinished } from 'vitest'
import { pause, SECOND } from '#/lib/time'
import { DOUBLE_TAP_MS } from '#/ui/kit/taps/secondTap'
import { FOREIGN_PAGE, type Host, hostOf, type Outage } from '../dev/hosts'
import { StandIn } from '../dev/server/standIn'
import { TIMEOUT_MS } from '../dev/timeoutMs'
import { findBareChromium } from '../scripts/chromium.mjs'
import { BUILT } from './build'

const TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
}

/**
 * Enlarges all text in a stylesheet, as the web view does for users who have set larger letters. `rem` stays as it is, but the page can read
 * the enlarged size of its root (`reportLetters`).
 */
const enlarge = (css: string, by: number): string =>
  `${css
    .replace(/(?<![-\w])font-size:([^;}!]+)/g, (all, size: string) =>
      /^(inherit|initial|unset|0|[\d.]+(em|%))$/.test(size.trim()) ? all : `font-size:calc(${by}*(${size}))`,
    )
    .replace(/(?<![-\w])(line-height|--tw-leading):([^;}!]+)/g, (all, name: string, size: string) =>
      /px|rem|--spacing/.test(size) ? `${name}:calc(${by}*(${size}))` : all,
    )}html{font-size:16px}`

/** Runs in the page: reports the size of its root as the web view does. */
function reportLetters(by: number): void {
  const { getComputedStyle } = window
  window.getComputedStyle = (element, part) => {
    const style = getComputedStyle(element, part)
    if (element !== document.documentElement) return style
    const fontSize = `${by * Number.parseFloat(style.fontSize)}px`
    return new Proxy(style, {
      get: (_, name) => {
        const value = name === 'fontSize' ? fontSize : Reflect.get(style, name)
        return typeof value === 'function' ? value.bind(style) : value
      },
    })
  }
}

/**
 * Serves the built app and its own stand-in server on one port, like the hosts that a phone connects to. `letters` is the size of text that
 * users have set, such as 1.3.
 */
export async function serveApp(town = false, letters = 1) {
  const standIn = new StandIn({ town })
  const server = createServer(async (request, response) => {
    if (await standIn.handle(request, response)) return
    const path = normalize(new URL(request.url ?? '/', 'http://localhost').pathname)
    const file = join(BUILT, path)
    const found = path !== '/' && existsSync(file) && extname(file) !== ''
    if (!found && extname(path)) response.writeHead(404).end()
    else {
      response.writeHead(200, { 'Content-Type': TYPES[found ? extname(file) : '.html'] ?? 'application/octet-stream' })
      if (letters !== 1 && extname(file) === '.css') response.end(enlarge(readFileSync(file, 'utf8'), letters))
      else createReadStream(found ? file : join(BUILT, 'index.html')).pipe(response)
    }
  })
  // Otherwise, idle connections would end by themselves after a switch of the VPN.
  server.keepAliveTimeout = 0
  server.on('upgrade', (request, socket, head) => {
    if (!standIn.realtime.upgrade(request, socket, head)) socket.destroy()
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const origin = `http://localhost:${(server.address() as AddressInfo).port}`
  const stop = async () => {
    standIn.close()
    server.closeAllConnections()
    await new Promise((resolve) => server.close(resolve))
  }
  return { standIn, origin, stop }
}

/** Failed tests store the state of their pages here: a screenshot, the HTML, and the requests without a response. */
const FAILED = join(BUILT, '../failed')
async function keepFailure(page: Page, name: string, notes: object): Promise<void> {
  const file = join(FAILED, name.replaceAll('/', ' '))
  await page.screenshot({ path: `${file}.png` })
  const held = await page.evaluate(() => ({ state: document.readyState, history: history.state, html: document.documentElement.outerHTML }))
  writeFileSync(`${file}.json`, JSON.stringify({ url: page.url(), ...notes, ...held }, null, 2))
}

let browser: Promise<Browser> | undefined
/** All tests of a file share one browser. */
function openBrowser(): Promise<Browser> {
  browser ??= chromium.launch({ executablePath: findBareChromium(), args: ['--disable-background-networking'] })
  return browser
}
afterAll(async () => (await browser)?.close())

let haveTapsSlowed = false
/**
 * Lets each tap wait for a moment after its target has appeared, as users do. If the previous tap was at the same position, the app would take
 * an earlier one for the second tap of a double tap, and ignore it.
 */
function slowDownTaps(page: Page): void {
  if (haveTapsSlowed) return
  haveTapsSlowed = true
  const locators: Locator = Object.getPrototypeOf(page.locator('html'))
  const { tap } = locators
  locators.tap = async function (this: Locator, options) {
    await tap.call(this, { ...options, trial: true })
    if (options?.trial) return
    await pause(DOUBLE_TAP_MS)
    await tap.call(this, options)
  }
}

/**
 * Simulates a finger that is never still. Sheets and notices that open by themselves wait for a pause, so none of them covers what the test
 * looks for.
 */
export const keepTouching = (context: BrowserContext) =>
  context.addInitScript(() => {
    const touch = () => dispatchEvent(new Event('touchcancel'))
    setInterval(touch, 20)
    // As soon as the app listens, because a sheet could open before the next interval.
    const listen = window.addEventListener
    window.addEventListener = (...added: Parameters<typeof listen>) => {
      listen.apply(window, added)
      if (added[0] === 'touchcancel') queueMicrotask(touch)
    }
  })

/** `openApp({ before: asGuest })`: a guest who is already signed in and has closed the first steps. */
export async function asGuest(page: Page): Promise<void> {
  await page.addInitScript(() => {
    // A reload keeps the session that the user has by then.
    if (localStorage.getItem('kv.session')) return
    localStorage.setItem('kv.session', '{"state":{"guestAt":1},"version":0}')
    localStorage.setItem('kv.quickstart', '{"state":{"dismissed":true},"version":0}')
  })
}

/** Waits until a closed sheet has taken its step back in the history. Otherwise, that step would close the next page. */
export const sheetsHaveGone = (page: Page) => expect.poll(() => page.evaluate(() => history.state?.kvOverlay === true)).toBe(false)

/**
 * Replaces the app's timeouts of exactly `expected` ms, or within a range, because a busy machine may need longer than a user would wait.
 */
export const waitsInstead = (page: Page, expected: number | readonly [from: number, to: number], instead = TIMEOUT_MS) =>
  page.addInitScript(
    ([[from, to], long]) => {
      const wait = window.setTimeout
      window.setTimeout = ((run: () => void, ms: number, ...rest: unknown[]) =>
        wait(run, ms >= from && ms <= to ? long : ms, ...rest)) as typeof setTimeout
    },
    [typeof expected === 'number' ? [expected, expected] : expected, instead] as const,
  )

/**
 * Android ends the app while the user is in another one, and then the user starts it again. What it has stored is still there. Its session
 * storage, `window.name`, history and memory are gone.
 */
export async function restartApp(page: Page): Promise<void> {
  await page.evaluate(async () => {
    Object.defineProperty(document, 'hidden', { value: true })
    document.dispatchEvent(new Event('visibilitychange'))
    // The app may finish its work. On a busy machine, the browser is idle later.
    for (let turns = 0; turns < 20; turns++) await new Promise((resolve) => requestIdleCallback(resolve, { timeout: 500 }))
    // Removes all listeners, because Android announces the end to none of them.
    document.open()
    sessionStorage.clear()
    window.name = ''
  })
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Page.resetNavigationHistory')
  await devtools.detach()
  await Promise.all([page.waitForEvent('load'), page.evaluate(() => location.replace('/'))])
}

/** One host alone fails. Returns a function that ends this. */
export async function failHost({ page, standIn }: { page: Page; standIn: StandIn }, host: Host, how: Outage = 'refuses') {
  if (host === 'socket') {
    // A socket can’t read a page either.
    Object.assign(standIn.realtime, how === 'hangs' ? { silent: true } : { down: true })
    if (how !== 'hangs') standIn.realtime.cut()
    return async () => void Object.assign(standIn.realtime, { silent: false, down: false })
  }
  const isMeant = (url: URL) => hostOf(url.href) === host
  const fail = async (route: Route) => {
    if (how === 'refuses') await route.abort('connectionrefused')
    if (how === 'page') await route.fulfill({ contentType: 'text/html', body: FOREIGN_PAGE })
  }
  await page.context().route(isMeant, fail)
  return () => page.context().unroute(isMeant, fail)
}

/**
 * The phone's clock is wrong by this time from now on, also after a restart. The server's stays right. To start the app with such a clock, call
 * this in `before`.
 */
export async function setClockAhead(page: Page, ms: number): Promise<void> {
  const set = (ahead: number) => {
    const { timeOrigin } = performance
    Date.now = () => Math.round(timeOrigin + performance.now()) + ahead
  }
  await page.addInitScript(set, ms)
  await page.evaluate(set, ms)
}

/** The user opens the page again and acts before it has loaded: no request gets through until `act` has ended. */
export async function beforeLoaded(page: Page, act: () => Promise<unknown>): Promise<void> {
  let load = () => {}
  const loading = new Promise<void>((resolve) => {
    load = resolve
  })
  const wait = (route: Route) => loading.then(() => route.fallback())
  await page.route('**/v1/**', wait)
  await page.reload()
  await act()
  load()
  await page.unroute('**/v1/**', wait)
}

async function middleOf(target: Locator): Promise<{ x: number; y: number }> {
  await target.scrollIntoViewIfNeeded()
  const { x, y, width, height } = (await target.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/** Presses as TalkBack, Voice Access and Switch Access do: like a mouse without pressure. */
export async function pressByTalkBack(target: Locator): Promise<void> {
  const devtools = await target.page().context().newCDPSession(target.page())
  const press = { ...(await middleOf(target)), button: 'left', clickCount: 1, force: 0 } as const
  for (const type of ['mousePressed', 'mouseReleased'] as const) await devtools.send('Input.dispatchMouseEvent', { type, ...press })
  await devtools.detach()
}

/**
 * The user is about to touch the target when `change` moves it, or covers it. The touch arrives at its former place, `ms` after that. It
 * carries its own time, so a busy machine makes no difference.
 */
export async function tapTooLate(target: Locator, ms: number, change: () => unknown): Promise<void> {
  const page = target.page()
  const at = await middleOf(target)
  const element = (await target.elementHandle()) as ElementHandle<Element>
  const watch = await page.evaluateHandle(
    ([moved, { x, y }]) => {
      const see = () => {
        const { left, top } = moved!.getBoundingClientRect()
        return [left, top, document.elementFromPoint(x, y)]
      }
      const before = see()
      const changed = new Promise<number>((resolve) => {
        const look = () => see().some((seen, k) => seen !== before[k]) && resolve(Date.now())
        new MutationObserver(look).observe(document, { subtree: true, childList: true, attributes: true })
        // An animation may move it, too.
        setInterval(look, 20)
      })
      return { changed }
    },
    [element, at] as const,
  )
  await change()
  const start = (await watch.evaluate(({ changed }) => changed)) + ms
  await pause(start - Date.now())
  const devtools = await page.context().newCDPSession(page)
  await Promise.all([
    devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [at], timestamp: start / SECOND }),
    devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: (start + 30) / SECOND }),
  ])
  await devtools.detach()
}

interface AppOptions {
  lang?: 'fa' | 'en'
  theme?: 'light' | 'dark'
  size?: { width: number; height: number }
  /** The size of text that the user has set on the phone. */
  letters?: number
  path?: string
  /** The stand-in server already has residents. */
  town?: boolean
  /** Allows the service worker, and with it the remote assets. */
  remote?: boolean
  /** Sheets and notices may open by themselves, at any moment. */
  interrupted?: boolean
  /** The app on another phone, whose server this one shares. */
  beside?: Pick<Awaited<ReturnType<typeof serveApp>>, 'standIn' | 'origin'>
  /** Prepares the page before the app starts, such as its storage, a native shell or a slower processor. */
  before?: (page: Page, context: BrowserContext) => Promise<unknown>
}

/** Opens the app as a new user sees it, in a browser context of its own. It closes with the test. */
export async function openApp({
  lang = 'en',
  theme = 'light',
  size = { width: 390, height: 844 },
  letters,
  path = '/',
  town,
  remote,
  interrupted,
  beside,
  before,
}: AppOptions = {}) {
  const { standIn, origin, stop } = beside ? { ...beside, stop: async () => {} } : await serveApp(town, letters)
  const serviceWorkers = remote ? 'allow' : 'block'
  const context = await (await openBrowser()).newContext({ viewport: size, hasTouch: true, isMobile: true, serviceWorkers })
  context.setDefaultTimeout(TIMEOUT_MS)
  if (!interrupted) await keepTouching(context)
  if (letters) await context.addInitScript(reportLetters, letters)
  const page = await context.newPage()
  slowDownTaps(page)
  const errors: string[] = []
  const waitsFor = new Set<string>()
  page.on('request', (request) => waitsFor.add(request.url()))
  const ended = (request: Request) => waitsFor.delete(request.url())
  page.on('requestfinished', ended)
  page.on('requestfailed', ended)
  page.on('pageerror', (error) => errors.push(String(error)))
  page.on('console', (message) => message.text().includes('Content Security Policy') && errors.push(message.text()))
  await page.addInitScript(
    ([locale, look]) => {
      if (!localStorage.getItem('kv.settings'))
        localStorage.setItem('kv.settings', JSON.stringify({ state: { locale, theme: look }, version: 2 }))
    },
    [lang, theme],
  )
  if (process.env.KIVORA_OLDEST) await (await import('./oldestView')).likeOldest(page)
  onTestFinished(async ({ task }) => {
    const name = beside ? `${task.name}, beside it` : task.name
    const keepAll = () =>
      context.pages().map((opened, k) => keepFailure(opened, k ? `${name}, page ${k + 1}` : name, { errors, waitsFor: [...waitsFor] }))
    if (task.result?.state === 'fail') await Promise.race([Promise.allSettled(keepAll()), pause(10 * SECOND)])
    // Chromium can take minutes to close a page that is just restarting.
    await Promise.all(context.pages().map((opened) => opened.goto('about:blank').catch(() => {})))
    await context.close()
    await stop()
    expect(standIn.world.invalidRequests).toEqual([])
  })
  await before?.(page, context)
  await page.goto(origin + path)
  return { page, context, standIn, origin, errors }
}
