// Measures smoothness on a cheap phone: frames that took longer than two, and what delayed them, while cards are swiped, Explore is
// scrolled, a quiz begins, a football match runs and dice are thrown. Run by `npm run bench`; names after the command select some.
import { closeBrowser, openPhone, openTown } from './benchApp.mjs'
import { doing } from './doing.mjs'

const SLOWER = 4
const LATE_MS = 34

const town = await openTown({ crowd: 500 })
town.me.me.gold_until = Date.now() + 24 * 60 * 60_000
town.standIn.life.start()
const { page, devtools, open } = await openPhone(town, { slower: SLOWER, size: { width: 360, height: 640 } })

/** Runs in the page: start times of all frames in a period. */
function watchFrames(ms) {
  performance.mark('frames')
  const from = performance.now()
  return new Promise((resolve) => {
    const frames = []
    requestAnimationFrame(function next(at) {
      frames.push(at - from)
      if (at - from < ms) requestAnimationFrame(next)
      else resolve(frames)
    })
  })
}

async function trace(act) {
  const events = []
  const collect = ({ value }) => events.push(...value)
  devtools.on('Tracing.dataCollected', collect)
  await devtools.send('Tracing.start', { categories: 'toplevel,gpu,devtools.timeline,v8,blink.user_timing', transferMode: 'ReportEvents' })
  const frames = await act()
  const complete = new Promise((resolve) => devtools.once('Tracing.tracingComplete', resolve))
  await devtools.send('Tracing.end')
  await complete
  devtools.off('Tracing.dataCollected', collect)
  return { events, frames }
}

const nameOf = ({ name, args }) => {
  if (/Sweep/.test(args?.src_func)) return 'Sweep'
  const { functionName, url = '' } = args?.data ?? {}
  return name === 'FunctionCall' && functionName ? `${functionName} (${url.split('/').at(-1)})` : name
}

/** Work of the main thread between two times in ms, the longest first. Waiting for the CPU doesn't count. */
function workIn(events, from, to) {
  const sums = new Map()
  for (const event of events) {
    const { ts, dur = 0, tdur = dur } = event
    const share = Math.max(0, Math.min(to, ts + dur) - Math.max(from, ts)) / (dur || 1)
    if (share) sums.set(nameOf(event), (sums.get(nameOf(event)) ?? 0) + (share * tdur) / 1000)
  }
  return sums
}

const sumOf = (work, names) => [...work].reduce((sum, [name, ms]) => (names.test(name) ? sum + ms : sum), 0)

async function measure(what, ms, act) {
  doing(`frames: ${what}`)
  const { events, frames } = await trace(async () => (await Promise.all([page.evaluate(watchFrames, ms), act?.()]))[0])
  const { ts, tid, pid } = events.find(({ name, cat }) => name === 'frames' && cat.includes('user_timing'))
  const main = events.filter((event) => event.tid === tid && event.pid === pid)
  const gaps = frames.slice(1).map((at, k) => ({ at: frames[k], took: at - frames[k] }))
  const late = gaps.filter(({ took }) => took > LATE_MS)
  const rows = late.map(({ at, took }) => {
    const work = workIn(main, ts + at * 1000, ts + (at + took) * 1000)
    // Without a GPU, the browser waits for canvas drawing and copies the result.
    const busy = sumOf(work, /^(RunTask|ThreadControllerImpl::RunTask|Sweep)$/) - sumOf(work, /^GLES2::ReadPixels$/)
    const memory = sumOf(work, /^(MinorGC|MajorGC|V8.GCIncrementalMarking|Sweep)$/)
    const by = busy < LATE_MS ? 'the machine' : busy - memory < LATE_MS ? 'the browser’s memory' : 'the app'
    const longest = [...work].filter(([name, spent]) => spent > 3 && !/RunTask|v8.callFunction/.test(name)).sort(([, a], [, b]) => b - a)
    const told = longest.slice(0, 4).map(([name, spent]) => `${name} ${spent.toFixed(0)}`)
    return { at: `${(at / 1000).toFixed(2)} s`, ms: Math.round(took), busy: Math.round(busy), by, with: told.join(', ') }
  })
  const own = rows.filter(({ by }) => by === 'the app')
  console.log(`${what}: ${gaps.length} frames in ${ms / 1000} s, ${late.length} late, ${own.length} of them by the app`)
  console.table(own.slice(0, 15))
}

/** Navigates like a tap, without reloading the app. */
const go = (path) =>
  page.evaluate((to) => {
    history.pushState({ idx: history.length, key: to, usr: null }, '', to)
    dispatchEvent(new PopStateEvent('popstate', { state: history.state }))
  }, path)

/** The browser itself moves the touch point, at the speed of a hand. */
const swipe = (by) =>
  devtools.send('Input.synthesizeScrollGesture', { x: 180, y: 320, speed: 2400, gestureSourceType: 'touch', preventFling: false, ...by })

/** Runs in the page, because taps from outside would slow it down. */
async function throwDice(times) {
  const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms))
  const key = () => document.querySelector('.ludo-key.is-mine')
  for (let k = 0; k < times; k++) {
    while (!key()) await pause(50)
    key().click()
    await pause(900)
  }
}

const scenes = {
  async cards() {
    await go('/')
    await page.locator('[data-depth="0"][data-kind]').waitFor()
    const from = town.standIn.calls.length
    await measure('a hundred fast swipes', 50_000, async () => {
      for (let k = 0; k < 100; k++) {
        await swipe({ xDistance: -300, yDistance: 0 })
        await page.waitForTimeout(200)
      }
    })
    const passes = town.standIn.calls.slice(from).filter(({ method, path }) => method === 'POST' && /pass/.test(path))
    console.log(`${passes.length} cards passed`)
  },
  async explore() {
    await go('/explore')
    await page.locator('.bento-tile').first().waitFor()
    await measure('explore with 500 posts', 30_000, async () => {
      for (let k = 0; k < 20; k++) await swipe({ yDistance: -1200 })
    })
    const posts = await page.locator('.bento-tile').count()
    console.log(`${posts} tiles at the end`)
  },
  async quiz() {
    await go('/game?quick=1')
    await page.locator('.quiz-ready.is-ready').dispatchEvent('click')
    await page.locator('.quiz-side').first().waitFor()
    await measure('the quiz’s first words', 3400)
  },
  async football() {
    await go('/football/lobby?again=1')
    await page.locator('.fm canvas').waitFor()
    await measure('a football match', 25_000)
  },
  async dice() {
    await go('/ludo')
    await page.locator('.ludo-key.is-mine').waitFor()
    await page.waitForTimeout(3000)
    await measure('thrown dice', 20_000, () => page.evaluate(throwDice, 20))
  },
}

await open()
// Waits until the rest of the app has loaded.
await page.waitForTimeout(20_000)
const chosen = process.argv.slice(2)
for (const [name, play] of Object.entries(scenes)) if (!chosen.length || chosen.includes(name)) await play()

await closeBrowser()
town.close()
