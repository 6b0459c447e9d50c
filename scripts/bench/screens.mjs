// Measures how long the most used screens take to open over the tabs on a cheap phone, for the first and the second time, also as a ratio
// to an empty screen in the same run. Run by `npm run bench`; names after the command select some of them.
import { closeBrowser, closeSheets, openPhone, openTown } from './benchApp.mjs'
import { doing } from './doing.mjs'

const SLOWER = 4
const RUNS = Number(process.env.RUNS ?? 5)
/** Everything that happens within this time after opening a screen is counted, in ms. */
const COUNTED_MS = 1500

const town = await openTown({ years: 1 })
const { world } = town.standIn
const dataOf = (name) => [...world.dataOf(name, () => new Map()).values()]
const friend = [...world.users.values()].find(({ name }) => name === 'Friend 1')
const chat = dataOf('chats').find(({ members, messages }) => messages.length > 100 && members.includes(friend.id))

/** By name: the tab from which the screen opens, its path, and an element that exists as soon as there is something to read. */
const SCREENS = {
  empty: ['/me', '/empty', '.stack-slot'],
  conversation: ['/messages', `/messages/${chat.id}`, '.msg'],
  profile: ['/', `/u/${friend.id}`, 'h1'],
  post: ['/explore', `/post/${dataOf('posts').at(-40).id}`, '.reels-page img'],
  notifications: ['/', '/notifications', '.swipe-row'],
  settings: ['/me', '/settings', 'h1'],
  wallet: ['/me', '/settings/wallet', 'h1'],
  missions: ['/me', '/missions', '.mission-tile'],
  ranking: ['/game', '/ranking', '.rank-step'],
  shop: ['/game', '/shop', '.stall-plate'],
  'ludo lobby': ['/game', '/ludo/lobby', '.lobby-seat'],
}

/** Runs in the page, which reports its own paint, because polling from outside would slow it down. */
function openAndWatch([path, content]) {
  const startedAt = performance.now()
  return new Promise((resolve) => {
    const observer = new MutationObserver(() => {
      const screen = [...document.querySelectorAll('#root > [data-page]')].at(-1)
      if (!screen?.querySelector(content)) return
      observer.disconnect()
      requestAnimationFrame(() => {
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () => resolve(performance.now() - startedAt)
        port2.postMessage(null)
      })
    })
    observer.observe(document.getElementById('root'), { childList: true, subtree: true })
    openScreen(path)
  })
}

const chosen = process.argv.slice(2)
const names = Object.keys(SCREENS).filter((name) => name === 'empty' || !chosen.length || chosen.includes(name))
const times = Object.fromEntries(names.map((name) => [name, { first: [], second: [], busy: [], layouts: [] }]))

for (let run = 0; run < RUNS; run++) {
  doing(`opening screens, round ${run + 1} of ${RUNS}`)
  const { context, page, devtools, open } = await openPhone(town, { slower: SLOWER })
  await closeSheets(page)
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
  const counters = async () =>
    Object.fromEntries((await devtools.send('Performance.getMetrics')).metrics.map(({ name, value }) => [name, value]))
  await open('/me')
  await page.waitForFunction(() => window.openScreen)
  // Waits until the rest of the app has loaded.
  await page.waitForTimeout(20_000)
  for (const name of names) {
    const [tab, path, content] = SCREENS[name]
    await page.locator(`nav a[href="${tab}"]`).dispatchEvent('click')
    await page.waitForTimeout(1500)
    for (const time of ['first', 'second']) {
      const before = await counters()
      times[name][time].push(await page.evaluate(openAndWatch, [path, content]))
      await page.waitForTimeout(COUNTED_MS)
      const after = await counters()
      if (time === 'second') {
        times[name].busy.push((after.TaskDuration - before.TaskDuration) * 1000)
        times[name].layouts.push(after.LayoutCount - before.LayoutCount)
      }
      await page.evaluate(() => history.back())
      await page.waitForTimeout(1000)
    }
  }
  await context.close()
}

const middle = (values) => values.toSorted((a, b) => a - b)[values.length >> 1]
const ratio = (name, time) => middle(times[name][time].map((ms, run) => ms / times.empty[time][run])).toFixed(1)
console.log(`from the tap to the painted screen, processor slowed ${SLOWER} times, middle of ${RUNS} rounds:`)
console.table(
  Object.fromEntries(
    names.map((name) => [
      name,
      {
        'first, ms': Math.round(middle(times[name].first)),
        'to empty': ratio(name, 'first'),
        'second, ms': Math.round(middle(times[name].second)),
        'to empty ': ratio(name, 'second'),
        'best, ms': Math.round(Math.min(...times[name].second)),
        'work, ms': Math.round(middle(times[name].busy)),
        layouts: middle(times[name].layouts),
      },
    ]),
  ),
)
await closeBrowser()
town.close()
