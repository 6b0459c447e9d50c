/*
 * Runs `prefetchTiles` against a local server and checks which tile paths that server has
 * recorded. Idle callbacks and `fetch` are replaced by versions that enter their work in
 * `awaited`, so a test can wait until the set is empty before it counts. The module under test is
 * imported anew for each test, because it remembers requested tiles in module variables.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../../dev/localStorage'
import { startStandIn } from '../../../dev/server/standIn'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())
giveLocalStorage()

/** Pending work of the app: idle callbacks and requests. */
const awaited = new Set<unknown>()
async function trackWork<T>(work: () => Promise<T>): Promise<T> {
  awaited.add(work)
  try {
    return await work()
  } finally {
    awaited.delete(work)
  }
}
// The callback itself serves as the handle, so cancelling just removes it from the set, and the
// check in `setImmediate` then skips it. It stays in the set until its asynchronous work has
// ended.
vi.stubGlobal('requestIdleCallback', (run: () => unknown) => {
  awaited.add(run)
  setImmediate(() => awaited.has(run) && void trackWork(async () => run()).then(() => awaited.delete(run)))
  return run
})
vi.stubGlobal('cancelIdleCallback', (run: unknown) => awaited.delete(run))
/**
 * Kept before the stub replaces it, or the stub would call itself without end.
 */
const send = fetch
vi.stubGlobal('fetch', (...call: Parameters<typeof fetch>) =>
  trackWork(async () => {
    const response = await send(...call)
    // The body has been read by now and can't be read twice, so the caller gets a new response
    // with the same bytes, status and headers.
    return new Response(await response.arrayBuffer(), response)
  }),
)
/** Waits until all requests were made and answered. */
const waitForRequests = () => vi.waitFor(() => expect(awaited.size).toBe(0))

let prefetch: typeof import('./prefetchTiles').prefetchTiles
beforeEach(async () => {
  vi.stubGlobal('navigator', { connection: { type: 'wifi' } })
  vi.resetModules()
  server.standIn.endTroubles()
  await server.signIn()
  // Cleared after signing in, so that those requests don't count.
  server.standIn.calls.length = 0
  prefetch = (await import('./prefetchTiles')).prefetchTiles
})

/**
 * `/tiles/14/x/y` becomes `14/x/y`. The description at `/tiles.json` doesn't match and is left
 * out.
 */
const tilesAsked = () => server.standIn.calls.flatMap(({ path }) => (path.startsWith('/tiles/') ? path.slice(7) : []))
async function expectTileCount(count: number): Promise<void> {
  await waitForRequests()
  expect(tilesAsked()).toHaveLength(count)
}
// In a desert, where tiles are generated quickly.
const AT = [54.5, 33.5] as const

test('a place loads its tile and the closer ones around it, each once', async () => {
  prefetch([AT])
  // One tile at zoom 13, plus a block of three by three at zoom 14, where the wanted zoom 15 is
  // capped.
  await expectTileCount(1 + 9)
  const zooms = tilesAsked().map((tile) => tile.slice(0, 2))
  expect(zooms.toSorted()).toEqual(['13', ...Array(9).fill('14')])
  prefetch([AT])
  await expectTileCount(10)
  expect(new Set(tilesAsked()).size).toBe(10)
})

test('a tile that has failed can be requested again', async () => {
  server.standIn.trouble({ on: 'GET /tiles/:z/:x/:y', status: 503 })
  prefetch([AT])
  await expectTileCount(10)
  prefetch([AT])
  // Only the failed tile is free again, so the second call adds one request to the ten.
  await expectTileCount(11)
  expect(tilesAsked()[10]).toBe(tilesAsked()[0])
})

test('one call loads at most 48 tiles, and the next call the others', async () => {
  // Six places far enough apart to share no tile need 60 tiles: 48 now and 12 in the next call.
  const far = Array.from({ length: 6 }, (_, i) => [54 + i / 5, 33.5] as const)
  prefetch(far)
  await expectTileCount(48)
  prefetch(far)
  await expectTileCount(60)
})

test('on metered connections, only the next two places load one tile each', async () => {
  vi.stubGlobal('navigator', { connection: { type: 'cellular' } })
  prefetch([54, 55, 56].map((lng) => [lng, 33.5] as const))
  await expectTileCount(2)
  // Both preload zooms are capped to 13 here and merge into one, so no neighbours are loaded.
  expect(tilesAsked().map((tile) => tile.slice(0, 3))).toEqual(['13/', '13/'])
})

test('a cancelled call requests nothing, and the tile description is requested again after a failure', async () => {
  prefetch([AT])()
  await waitForRequests()
  expect(server.standIn.calls).toEqual([])
  server.standIn.trouble({ on: 'GET /tiles.json', status: 500 })
  prefetch([AT])
  await waitForRequests()
  // Without the description there is no tile address, so the call ends here. The failure isn't
  // remembered, as the next call shows.
  expect(server.standIn.calls.map(({ path }) => path)).toEqual(['/tiles.json'])
  prefetch([AT])
  await expectTileCount(10)
})
