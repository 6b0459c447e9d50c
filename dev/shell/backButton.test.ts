import react from '@vitejs/plugin-react'
import { type Browser, chromium, type Page } from 'playwright'
import { build, type Rollup } from 'vite'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { findChromium } from '../../scripts/chromium.mjs'
import { mulberry32 } from '../../src/lib/mulberry32.ts'
import { TIMEOUT_MS } from '../timeoutMs.ts'
import { installShell } from './installShell.ts'
import { phonePlugins } from './plugins.ts'

declare const run: (script: string) => Promise<void>
declare const timesDrawn: () => number

let browser: Browser
let page: Page
let app: string

beforeAll(async () => {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    resolve: { tsconfigPaths: true },
    plugins: [react({ compiler: true })],
    build: { write: false, minify: false, rollupOptions: { input: 'dev/shell/back/main.tsx' } },
  })
  app = (built as Rollup.RollupOutput).output[0].code
  browser = await chromium.launch({ executablePath: findChromium() })
})

afterAll(() => browser?.close())

/** Opens a path as the first page of a new session. */
async function openSession(path: string, seen = path): Promise<void> {
  await page?.context().close()
  const context = await browser.newContext()
  context.setDefaultTimeout(TIMEOUT_MS)
  await context.route('https://kivora.test/**', (route) =>
    route.request().url().endsWith('/main.js')
      ? route.fulfill({ contentType: 'text/javascript', body: app })
      : route.fulfill({ contentType: 'text/html', body: '<!doctype html><script type="module" src="/main.js"></script>' }),
  )
  await context.addInitScript(installShell, phonePlugins())
  page = await context.newPage()
  await page.goto(`https://kivora.test${path}`)
  await see(seen)
}

async function see(text: string): Promise<void> {
  const shown = () => page.evaluate(() => document.querySelector('p')?.textContent)
  await expect.poll(shown, { interval: 3 }).toBe(text)
}

/** A sheet becomes visible a moment before its history entry exists. */
const isInStep = () => page.evaluate(() => document.querySelector('p')?.textContent?.includes(' ') === (history.state?.kvOverlay === true))
async function reload(): Promise<void> {
  await expect.poll(isInStep, { interval: 3 }).toBe(true)
  await page.reload()
}
const act = (script: string) => (script === 'reload' ? reload() : page.evaluate((words) => run(words), script))
const exits = () => page.evaluate(() => window.kvShell.calls.filter(({ method }) => method === 'exitApp').length)

beforeEach(() => openSession('/home'))

/** Each case: commands that run at once, and the expected result. */
const cases: Record<string, [script: string, seen: string][]> = {
  'a sheet closes before its screen': [
    ['push /a', '/a'],
    ['open x', '/a x'],
    ['press', '/a'],
    ['press', '/home'],
  ],
  'the sheet opened last closes first': [
    ['open x', '/home x'],
    ['open y', '/home x y'],
    ['press', '/home x'],
    ['press', '/home'],
  ],
  'a sheet that goes back inside itself stays open': [
    ['open steps', '/home steps2'],
    ['press', '/home steps'],
    ['press', '/home'],
  ],
  'a sheet that can’t close now keeps its screen, however often one presses': [
    ['push /a', '/a'],
    ['open busy', '/a busy'],
    ['press; press', '/a busy'],
    ['press', '/a busy'],
    ['close busy', '/a'],
    ['press', '/home'],
  ],
  'a sheet that takes its time to go leaves nothing behind': [
    ['push /a', '/a'],
    ['open slow', '/a slow'],
    ['press', '/a'],
    ['press', '/home'],
  ],
  'a sheet closed by its own button leaves nothing behind': [
    ['push /a', '/a'],
    ['open x', '/a x'],
    ['close x', '/a'],
    ['press', '/home'],
  ],
  'one sheet takes the place of another': [
    ['push /a', '/a'],
    ['open x', '/a x'],
    ['close x; open y', '/a y'],
    ['press', '/a'],
    ['press', '/home'],
  ],
  'a sheet leads to another screen': [
    ['push /a', '/a'],
    ['open x', '/a x'],
    ['close x; push /b', '/b'],
    ['press', '/a'],
    ['press', '/home'],
  ],
  'a screen opens while the guard of a closed sheet is on its way out': [
    ['push /a', '/a'],
    ['open x', '/a x'],
    ['meanwhile push /b; close x', '/b'],
    ['press', '/a'],
    ['open x', '/a x'],
    ['meanwhile replace /b; close x', '/b'],
    ['open x', '/b x'],
    ['meanwhile open y; close x', '/b y'],
    ['press', '/b'],
    ['press', '/home'],
  ],
  'the screen is replaced under an open sheet': [
    ['push /a', '/a'],
    ['open x', '/a x'],
    ['replace /b', '/b'],
    ['open y', '/b y'],
    ['press', '/b'],
    ['press', '/home'],
  ],
  'the page is loaded again under an open sheet': [
    ['push /a', '/a'],
    ['open x', '/a x'],
    ['reload', '/a'],
    ['press', '/home'],
  ],
  'the page is loaded again above a screen that was left through a sheet': [
    ['push /a', '/a'],
    ['open x', '/a x'],
    ['push /b', '/b'],
    ['reload', '/b'],
    ['press', '/a'],
    ['press', '/home'],
  ],
  'quick presses count one by one': [
    ['push /a', '/a'],
    ['push /b', '/b'],
    ['open x', '/b x'],
    ['press; press', '/a'],
    ['push /b', '/b'],
    ['open x', '/b x'],
    ['press; press; press', '/home'],
  ],
  'the browser’s own button does the same': [
    ['push /a', '/a'],
    ['open x', '/a x'],
    ['open y', '/a x y'],
    ['browser', '/a x'],
    ['push /b', '/b'],
    ['browser', '/a'],
    ['browser', '/home'],
  ],
  'leaving takes one step back, past what is open': [
    ['push /a', '/a'],
    ['push /b', '/b'],
    ['open x', '/b x'],
    ['close x; leave /c', '/a'],
    ['open x', '/a x'],
    ['press; leave /c; leave /c', '/home'],
    ['leave /c', '/c'],
  ],
  'a sheet of the whole app outlives its screen and still closes first': [
    ['push /a', '/a'],
    ['push /b', '/b'],
    ['global on', '/b global'],
    ['leave /c', '/a global'],
    ['press', '/a'],
    ['press', '/home'],
  ],
}

test.each(Object.entries(cases))('%s', async (_name, steps) => {
  for (const [script, seen] of steps) {
    await act(script)
    await see(seen)
  }
  expect(await exits()).toBe(0)
})

test('opening a sheet renders only the sheet', async () => {
  await act('push /a')
  await see('/a')
  const before = await page.evaluate(() => timesDrawn())
  await act('open x')
  await see('/a x')
  await act('press')
  await see('/a')
  await act('wait 50')
  expect(await page.evaluate(() => timesDrawn())).toBe(before)
})

test('pressing back on the first screen closes the app', async () => {
  await act('open x')
  await see('/home x')
  await act('press; press')
  await expect.poll(exits).toBe(1)
})

test('a screen that was opened first returns to its parent, and then the app closes', async () => {
  await openSession('/child')
  await act('press')
  await see('/parent')
  await act('push /child')
  await see('/child')
  await act('press')
  await see('/parent')
  expect(await exits()).toBe(0)
  await act('press')
  await expect.poll(exits).toBe(1)
})

test('pressing back before the first screen is ready applies to that screen', async () => {
  await openSession('/child#hasty', '/parent')
  expect(await exits()).toBe(0)
})

/** Reloads the page, and opens a sheet in the old page before the new one replaces it. */
async function reloadMeanwhileOpen(): Promise<void> {
  let goOn = () => {}
  const isOpen = new Promise<void>((resolve) => {
    goOn = resolve
  })
  await page.exposeFunction('goOn', () => goOn())
  await page.route('https://kivora.test/**', async (route) => {
    await isOpen
    await route.fallback()
  })
  await page.evaluate(() => addEventListener('beforeunload', () => setTimeout(() => run('open x; wait 20; goOn'))))
  await page.reload()
}

test.each(['/home', '/a'])('a sheet that opens while %s is reloading doesn’t close the app', async (path) => {
  if (path !== '/home') await act(`push ${path}`)
  await see(path)
  await reloadMeanwhileOpen()
  await see(path)
  // The history entry of the former sheet is removed.
  await expect.poll(() => page.evaluate(() => history.state?.kvOverlay === true)).toBe(false)
  await act('open y')
  await see(`${path} y`)
  await act('press')
  await see(path)
  if (path !== '/home') await act('press')
  await see('/home')
  await act('press')
  await expect.poll(exits).toBe(1)
})

test('back works with more screens than a browser’s history holds', async () => {
  for (let screen = 1; screen <= 60; screen++) await act(`push /${screen}`)
  await see('/60')
  await act('open x')
  await see('/60 x')
  for (let presses = 0; presses < 60; presses++) await act('press; wait 5')
  await expect.poll(exits).toBeGreaterThan(0)
})

test.each([1, 2])('after a random sequence, every press still goes back one step (%i)', async (seed) => {
  const random = mulberry32(seed * 7919)
  const randomBelow = (count: number) => Math.floor(random() * count)
  const screens = [{ path: '/home', open: [] as string[] }]
  const top = () => screens.at(-1)!
  const describeScreen = () => [top().path, ...top().open].join(' ')
  let names = 0

  function pressBack(): string {
    if (top().open.pop() === undefined) {
      screens.pop()
      // Leaving a screen closes its sheets.
      top().open = []
    }
    return 'press'
  }
  function navigate(): string {
    const path = `/${++names}`
    const verb = randomBelow(2) ? 'push' : 'replace'
    if (verb === 'replace') screens.pop()
    screens.push({ path, open: [] })
    return `${verb} ${path}`
  }
  function openOrClose(): string {
    const [closed] = randomBelow(2) ? top().open.splice(randomBelow(top().open.length), 1) : []
    if (closed) return `close ${closed}`
    top().open.push(`${++names}`)
    return `open ${names}`
  }
  /** Several commands, either immediately after one another or a few ms apart. */
  const several = (acts: string[]) => acts.join(randomBelow(2) ? '; ' : `; wait ${randomBelow(8)}; `)

  for (let turn = 0; turn < 120; turn++) {
    const sheets = Array.from({ length: randomBelow(3) }, openOrClose)
    await act(several([...sheets, ...Array.from({ length: randomBelow(3) }, navigate), 'wait 0']))
    await see(describeScreen())
    const steps = screens.length - 1 + top().open.length
    await act(several(['wait 0', ...Array.from({ length: Math.min(randomBelow(4), steps) }, pressBack)]))
    await see(describeScreen())
    if (randomBelow(10) === 0) {
      top().open = []
      await act('reload')
      await see(describeScreen())
    }
  }
  while (screens.length + top().open.length > 1) {
    await act(pressBack())
    await see(describeScreen())
  }
  expect(await exits()).toBe(0)
})
