// Compares accounts of some weeks, one year and many years: no figure may grow, except for what is really shown. Run by `npm run bench`.
import { closeBrowser, closeSheets, kilobytes, openPhone, openTown } from './benchApp.mjs'
import { doing } from './doing.mjs'

const AGES = [1, 10, 100]
const SLOWER = 4
const MINUTE = 60_000

/** Lists that are scrolled to the end, page by page. */
const LISTS = {
  inbox: '/messages',
  notifications: '/notifications',
  'own posts': '/me/posts',
  gifts: '/me/gifts',
}
const PAGES = 8

/**
 * Maps a row name to its values by age, such as `{ memory: { '× 1': …, '× 10': … } }`, so
 * `console.table` shows the ages side by side.
 */
const table = {}
for (const years of AGES) {
  const at = (what) => doing(`an account × ${years}: ${what}`)
  at('the phone fills')
  // The line is needed even without delay, because it records the replies in `carried`. At 1e9
  // bytes per second a tick of 25 ms shares out 25 MB, so bandwidth hardly affects the times.
  const town = await openTown({ line: { latency: 0, bytesPerSecond: 1e9 }, years })
  const { context, page, open } = await openPhone(town, { slower: SLOWER })
  await closeSheets(page)
  // This is the array that the line keeps pushing to, so its length grows while the page loads.
  const { carried } = town.line
  const row = (name, value) => {
    table[name] ??= {}
    table[name][`× ${years}`] = value
  }
  // Runs again at every navigation, so each opened page has its own observer and starts from 0.
  // Browsers report only tasks of 50 ms or more as `longtask`, so "0 ms" means that none took that
  // long.
  await page.addInitScript(() => {
    window.busy = 0
    new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) window.busy = Math.max(window.busy, duration)
    }).observe({ type: 'longtask' })
  })
  /** The longest task that blocked the page meanwhile. */
  async function longest(act) {
    await page.evaluate(() => {
      window.busy = 0
    })
    await act()
    // Leaves time for work that `act` sets off later, and for the observer to receive its entries.
    await page.waitForTimeout(600)
    return `${Math.round(await page.evaluate(() => window.busy))} ms`
  }

  // The first starts fill the phone's storage, and load the many friends in pages. Only later starts are measured.
  do {
    // Starts the app again until no value in the stored `unread` is truthy. The entry `kv.follow`
    // must exist by then, or reading its `state` throws.
    await open()
    await page.waitForSelector('[data-depth="0"][data-kind]')
    // Waits until 5 seconds pass without a new reply. Starting at -1 ensures at least one wait.
    for (let before = -1; before < carried.length; ) {
      before = carried.length
      await page.waitForTimeout(5000)
    }
  } while (await page.evaluate(() => Object.values(JSON.parse(localStorage.getItem('kv.follow')).state.unread).some(Boolean)))
  at('the first minute')
  const first = carried.length
  const startedAt = performance.now()
  await page.reload({ waitUntil: 'commit' })
  await page.waitForSelector('[data-depth="0"][data-kind]')
  row('first card', `${Math.round(performance.now() - startedAt)} ms`)
  // The time to the first card counts towards the minute.
  await page.waitForTimeout(MINUTE - (performance.now() - startedAt))
  const own = carried.slice(first).filter(({ path }) => path.startsWith('/v1/') && !path.includes('tiles'))
  row('first minute, calls', own.length)
  row('first minute, replies', kilobytes(own.reduce((sum, { size }) => sum + size, 0)))

  for (const [name, path] of Object.entries(LISTS)) {
    at(name)
    await open(path)
    await page.waitForTimeout(4000)
    const down = () =>
      page.evaluate(() => {
        const tall = [...document.querySelectorAll('*')].filter(
          (element) => element.scrollHeight > element.clientHeight + 40 && /auto|scroll/.test(getComputedStyle(element).overflowY),
        )
        // Skips hidden elements, so only lists on visible screens load more.
        for (const element of tall) if (element.checkVisibility({ visibilityProperty: true })) element.scrollTop = element.scrollHeight
      })
    let time = ''
    for (let k = 1; k <= PAGES; k++) {
      time = await longest(down)
      if (k === 1) row(`${name}, next page`, time)
    }
    // `time` now holds the last scroll, the eighth.
    row(`${name}, ${PAGES} pages later`, time)
  }

  await open('/messages')
  await page.waitForTimeout(4000)
  const search = page.getByRole('button', { name: /search/i }).first()
  // Dispatched directly, the click works even if something covers the button.
  await search.dispatchEvent('click')
  const field = page
    .getByRole('searchbox')
    .or(page.getByPlaceholder(/search/i))
    .first()
  row('a letter in the search', await longest(() => field.fill('m')))
  row('the next one', await longest(() => field.fill('me')))

  await page.requestGC?.()
  // `entries` counts UTF-16 units, not bytes.
  const { heap, entries, databases } = await page.evaluate(async () => ({
    heap: performance.memory.usedJSHeapSize,
    entries: Object.entries(localStorage).reduce((sum, [name, text]) => sum + name.length + text.length, 0),
    databases: (await navigator.storage.estimate()).usage,
  }))
  row('memory', kilobytes(heap))
  row('stored entries', kilobytes(entries))
  row('stored in all', kilobytes(databases))
  await context.close()
  town.close()
}
console.log(`accounts of different age, processor slowed ${SLOWER} times:`)
console.table(table)
await closeBrowser()
