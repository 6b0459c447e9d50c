// Time to the app's first painted screen on a slow phone, as a ratio to an empty page with the same React. The limits are 1.5 and 2.5. Run
// by `npm run bench`, which builds both pages and measures them in turns.
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import { tmpdir } from 'node:os'
import { extname, join } from 'node:path'
import { chromium } from 'playwright'
import { build } from 'vite'
import { doing } from './bench/doing.mjs'
import { findChromium } from './chromium.mjs'

const SLOWER = 4
const RUNS = Number(process.env.RUNS ?? 15)
const folder = join(tmpdir(), 'kivora-start')

const empty = 'virtual:empty.jsx'
doing('building the app')
await build({ mode: 'trial', logLevel: 'error', build: { outDir: join(folder, 'app'), emptyOutDir: true } })
// The yardstick: built without the project's configuration, so that it holds little more than
// React. EMPTY_PAGE asks for the fixed name main.js.
await build({
  configFile: false,
  logLevel: 'error',
  plugins: [
    {
      name: 'empty-page',
      // Claims only the made-up id, for which load supplies the source; null leaves React's own
      // modules to Vite.
      resolveId: (id) => (id === empty ? id : null),
      load: (id) =>
        id === empty
          ? `import { createElement } from 'react'; import { createRoot } from 'react-dom/client'
             createRoot(document.getElementById('root')).render(createElement('main', null, 'Kivora'))`
          : null,
    },
  ],
  build: { outDir: join(folder, 'empty'), emptyOutDir: true, rollupOptions: { input: empty, output: { entryFileNames: 'main.js' } } },
})

const types = { '.html': 'text/html', '.js': 'text/javascript', '.css': 'text/css', '.svg': 'image/svg+xml', '.json': 'application/json' }
/**
 * Needs its head tag, because the server puts the watcher there by replacing that tag. Without it,
 * no paint would be reported and the run would wait forever.
 */
const EMPTY_PAGE = '<!doctype html><head></head><div id="root"></div><script type="module" src="/empty/main.js"></script>'

/** Runs in the page, which reports its own paint, because polling from outside would slow it down. */
function watch(selector, session) {
  // Must be stored before the app's scripts read it, which holds because this script stands first
  // in the head.
  if (session) localStorage.setItem('kv.session', session)
  new MutationObserver((_, observer) => {
    if (!document.querySelector(selector)) return
    observer.disconnect()
    // The first callback runs before the frame with the element is painted, the second after it,
    // so the time includes that paint. It counts from the start of the navigation.
    requestAnimationFrame(() => requestAnimationFrame(() => navigator.sendBeacon('/painted', String(performance.now()))))
  }).observe(document, { childList: true, subtree: true })
}

/**
 * The server and firstScreen share these two: the page being measured, and the function that ends
 * the wait for its report. So only one page can be measured at a time.
 */
let shown
let painted
const server = createServer(async (request, response) => {
  // For /empty/main.js, site is 'empty' and rest holds 'main.js'. For / itself, the app's
  // index.html is read.
  const [, site, ...rest] = new URL(request.url, 'http://x').pathname.split('/')
  if (site === 'painted') {
    let time = ''
    for await (const part of request) time += part
    response.end()
    return painted(Number(time))
  }
  const inApp = site !== 'empty'
  const file = inApp ? join(folder, 'app', site || 'index.html', ...rest) : join(folder, 'empty', ...rest)
  try {
    const isPage = inApp ? !site : !rest[0]
    response.setHeader('Content-Type', isPage ? 'text/html' : (types[extname(file)] ?? 'application/octet-stream'))
    if (!isPage) return response.end(await readFile(file))
    const page = inApp ? await readFile(file, 'utf8') : EMPTY_PAGE
    // The function travels as its source text, so it can use only its parameters and what the
    // browser offers, nothing from this module.
    response.end(page.replace('<head>', `<head><script>(${watch})(...${JSON.stringify([shown.shows, shown.session])})</script>`))
  } catch {
    response.writeHead(404).end()
  }
})
await new Promise((resolve) => server.listen(0, resolve))
const origin = `http://localhost:${server.address().port}`

/**
 * The empty page must stay first, because the ratios divide by times[0].
 */
const pages = [
  { name: 'an empty page with React', path: '/empty/', shows: '#root > *' },
  { name: 'Kivora, entered before', path: '/', shows: '[aria-current]', session: '{"state":{"guestAt":1},"version":0}' },
  { name: 'Kivora, first start, with the sign-in sheet', path: '/', shows: '[role=dialog]' },
]

// Some browsers load their own pages with each new window.
const quiet = '--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup,WebUIOmniboxFullPopup'
const browser = await chromium.launch({ executablePath: findChromium(), args: [quiet] })
const devtools = await browser.newBrowserCDPSession()

/**
 * Without an attached debugger: with one, the browser parses React's code twice, which takes longer than the start itself and hides any
 * difference.
 */
async function firstScreen(page) {
  // A new context has no storage or cache from the page before, so a first start stays a first
  // start.
  const { browserContextId } = await devtools.send('Target.createBrowserContext')
  const { targetId } = await devtools.send('Target.createTarget', { url: 'about:blank', browserContextId })
  const { sessionId } = await devtools.send('Target.attachToTarget', { targetId, flatten: false })
  let id = 0
  // The target isn't attached flat, so a command travels as text inside a message, with an id of
  // its own. Awaiting it doesn't wait for the command's reply.
  const tell = (method, params) =>
    devtools.send('Target.sendMessageToTarget', { sessionId, message: JSON.stringify({ id: ++id, method, params }) })
  await tell('Emulation.setDeviceMetricsOverride', { width: 390, height: 844, deviceScaleFactor: 1, mobile: true })
  await tell('Emulation.setTouchEmulationEnabled', { enabled: true })
  await tell('Emulation.setCPUThrottlingRate', { rate: SLOWER })
  shown = page
  const time = new Promise((resolve) => {
    painted = resolve
  })
  await tell('Page.navigate', { url: origin + page.path })
  await time
  await devtools.send('Target.disposeBrowserContext', { browserContextId })
  return time
}

const rounds = []
for (let run = 0; run < RUNS; run++) {
  if (run % 5 === 0) doing(`first painted screen, round ${run + 1} of ${RUNS}`)
  const times = []
  // One after the other: pages measured at the same time would compete for the processor and
  // overwrite shown and painted.
  for (const page of pages) times.push(await firstScreen(page))
  rounds.push(times)
}
/**
 * Of 15 values, takes the eighth; of an even number, the upper of the two in the middle. A single
 * slow round hardly moves it.
 */
const middle = (values) => values.toSorted((a, b) => a - b)[values.length >> 1]
console.log(`first painted screen, processor slowed ${SLOWER} times, middle of ${RUNS} rounds:`)
for (const [k, { name }] of pages.entries()) {
  const time = middle(rounds.map((times) => times[k]))
  // Compares with the empty page of the same round, because other load slows both.
  const ratio = middle(rounds.map((times) => times[k] / times[0]))
  console.log(`  ${name.padEnd(46)}${time.toFixed(0).padStart(5)} ms${k ? `  ${ratio.toFixed(2)} times the empty page` : ''}`)
}
// An open browser or server would keep the process from ending.
await browser.close()
server.close()
