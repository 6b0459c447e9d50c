// The first two minutes on a cheap phone with a slow connection: waiting times and transferred bytes. Run by `npm run bench`.
import { closeBrowser, closeSheets, kilobytes, openPhone, openTown } from './benchApp.mjs'
import { doing } from './doing.mjs'

/**
 * The latency is in milliseconds. The heading printed before the first table spells out both
 * numbers, so it has to change together with them.
 */
const LINE = { latency: 400, bytesPerSecond: 60_000 }
const SLOWER = 4

const town = await openTown({ line: LINE, years: 1 })
town.standIn.life.start()
const { page, open } = await openPhone(town, { slower: SLOWER, network: 'cellular' })
await closeSheets(page)
/**
 * This list grows while the phone loads, and `measure` finds its own share by position, so nothing
 * may clear or reorder it during the run.
 */
const { carried } = town.line

const rows = []
/**
 * Counts what `carried` gains while `act` runs: with 12 entries before and 20 after, the row gets
 * the last 8. What loads between two calls, such as after going back, is in no row but still
 * counts in the totals by kind and path.
 */
async function measure(name, act) {
  doing(`on a thin line: ${name}`)
  const [startedAt, first] = [performance.now(), carried.length]
  await act()
  const ms = performance.now() - startedAt
  const own = carried.slice(first)
  rows.push({ name, seconds: (ms / 1000).toFixed(1), calls: own.length, bytes: kilobytes(own.reduce((sum, { size }) => sum + size, 0)) })
}

const card = '[data-depth="0"][data-kind]'
const rest = (ms) => page.waitForTimeout(ms)
await measure('first card', async () => {
  await open()
  await page.waitForSelector(card)
})
await measure('… and its picture', () =>
  page.waitForFunction((top) => [...document.querySelectorAll(`${top} img[src*="/people/"]`)].some((photo) => photo.naturalWidth), card),
)
await measure('lying still for 20 s', () => rest(20_000))
await measure('ten cards, one every 2 s', async () => {
  for (let k = 0; k < 10; k++) {
    await page.locator('[data-does="pass"]').dispatchEvent('click')
    await rest(2000)
  }
})
const tab = (name) => page.getByRole('navigation').getByRole('link', { name }).dispatchEvent('click')
await measure('the inbox', async () => {
  await tab('Chats')
  await page.getByRole('button', { name: 'Friend 1', exact: true }).waitFor()
})
await measure('a conversation', async () => {
  await page.getByRole('button', { name: 'Friend 1', exact: true }).dispatchEvent('click')
  // The last message that `liveOn` writes to the first friend when `times` is 1. With 2, the count
  // would be 400 and this text would not appear.
  await page.getByText('Message 200 of 200').first().waitFor()
})
await measure('lying still in it for 20 s', () => rest(20_000))
const nav = page.getByRole('navigation').getByRole('link', { name: 'Explore' })
// Goes back until the links of the tabs can be seen, at most three times, because `tab` dispatches
// its click without checking that.
for (let k = 0; k < 3 && !(await nav.isVisible()); k++) {
  await page.goBack()
  await rest(1500)
}
await measure('explore, with its first picture', async () => {
  await tab('Explore')
  await page.waitForFunction(() => [...document.querySelectorAll('.bento-tile img')].some((image) => image.naturalWidth > 100))
})
await measure('a clip that plays', async () => {
  await page.getByRole('button', { name: 'Videos' }).first().dispatchEvent('click')
  await page.locator('.bento-tile').first().dispatchEvent('click')
  await page.waitForFunction(() => [...document.querySelectorAll('video')].some(({ currentTime }) => currentTime > 0))
})
await page.goBack()
await rest(1500)
await measure('the games', async () => {
  await tab('Play')
  // No element is awaited here, so the time is at least 5 s and only the calls and bytes tell
  // something.
  await rest(5000)
})

console.log(`60 kB/s, 400 ms there and back, processor slowed ${SLOWER} times:`)
console.table(rows)
const kinds = { tiles: /tiles/, pictures: /people|scenes|\/app\/a\/|files/, replies: /^\/v1/ }
const byKind = {}
for (const { path, size } of carried) {
  // The first pattern that fits wins, so the order of `kinds` matters: `/v1/files/7` counts as a
  // picture, not as a reply.
  const kind = Object.keys(kinds).find((name) => kinds[name].test(path)) ?? 'other'
  byKind[kind] ??= { calls: 0, size: 0 }
  byKind[kind].calls++
  byKind[kind].size += size
}
console.table(Object.fromEntries(Object.entries(byKind).map(([kind, { calls, size }]) => [kind, { calls, bytes: kilobytes(size) }])))
const byPath = new Map()
for (const { path, size } of carried) {
  // Joins paths that differ only in numbers: `/v1/posts/12/likes` becomes `/v1/posts/:n/likes`.
  // The lookahead leaves the next slash, so `/3/4` turns into `/:n/:n`.
  const place = path.replace(/\/\d+(?=\/|$)/g, '/:n')
  const { calls, sum } = byPath.get(place) ?? { calls: 0, sum: 0 }
  byPath.set(place, { calls: calls + 1, sum: sum + size })
}
const heaviest = [...byPath].sort(([, one], [, other]) => other.sum - one.sum).slice(0, 12)
console.table(heaviest.map(([path, { calls, sum }]) => ({ path: path.slice(0, 60), calls, bytes: kilobytes(sum) })))
town.close()
await closeBrowser()
