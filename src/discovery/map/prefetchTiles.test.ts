import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../../dev/localStorage'
import { startStandIn } from '../../../dev/server/standIn'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())
giveLocalStorage()

/** What the app still waits for: quiet moments, and answers. */
const awaited = new Set<unknown>()
async function during<T>(work: () => Promise<T>): Promise<T> {
  awaited.add(work)
  try {
    return await work()
  } finally {
    awaited.delete(work)
  }
}
vi.stubGlobal('requestIdleCallback', (run: () => unknown) => {
  awaited.add(run)
  setImmediate(() => awaited.has(run) && void during(async () => run()).then(() => awaited.delete(run)))
  return run
})
vi.stubGlobal('cancelIdleCallback', (run: unknown) => awaited.delete(run))
const send = fetch
vi.stubGlobal('fetch', (...call: Parameters<typeof fetch>) =>
  during(async () => {
    const reply = await send(...call)
    return new Response(await reply.arrayBuffer(), reply)
  }),
)
/** All that it wanted has been asked for, and answered. */
const quiet = () => vi.waitFor(() => expect(awaited.size).toBe(0))

let prefetch: typeof import('./prefetchTiles').prefetchTiles
beforeEach(async () => {
  vi.stubGlobal('navigator', { connection: { type: 'wifi' } })
  vi.resetModules()
  server.standIn.calm()
  await server.signIn()
  server.standIn.calls.length = 0
  prefetch = (await import('./prefetchTiles')).prefetchTiles
})

const tilesAsked = () => server.standIn.calls.flatMap(({ path }) => (path.startsWith('/tiles/') ? path.slice(7) : []))
async function settled(count: number): Promise<void> {
  await quiet()
  expect(tilesAsked()).toHaveLength(count)
}
// In the middle of a desert, where a tile is quickly made.
const AT = [54.5, 33.5] as const

test('a place brings its tile and the closer ones around it, each once', async () => {
  prefetch([AT])
  await settled(1 + 9)
  const zooms = tilesAsked().map((tile) => tile.slice(0, 2))
  expect(zooms.toSorted()).toEqual(['13', ...Array(9).fill('14')])
  prefetch([AT])
  await settled(10)
  expect(new Set(tilesAsked()).size).toBe(10)
})

test('a tile that failed may be asked for again', async () => {
  server.standIn.trouble({ on: 'GET /tiles/:z/:x/:y', status: 503 })
  prefetch([AT])
  await settled(10)
  prefetch([AT])
  await settled(11)
  expect(tilesAsked()[10]).toBe(tilesAsked()[0])
})

test('at most 48 at once, and the rest another time', async () => {
  const far = Array.from({ length: 6 }, (_, i) => [54 + i / 5, 33.5] as const)
  prefetch(far)
  await settled(48)
  prefetch(far)
  await settled(60)
})

test('where bytes cost, the next two places bring one tile each', async () => {
  vi.stubGlobal('navigator', { connection: { type: 'cellular' } })
  prefetch([54, 55, 56].map((lng) => [lng, 33.5] as const))
  await settled(2)
  expect(tilesAsked().map((tile) => tile.slice(0, 3))).toEqual(['13/', '13/'])
})

test('called off in time it asks for nothing, and without a description there never is anything to ask for', async () => {
  prefetch([AT])()
  await quiet()
  expect(server.standIn.calls).toEqual([])
  server.standIn.trouble({ on: 'GET /tiles.json', status: 500 })
  prefetch([AT])
  await quiet()
  prefetch([AT])
  await quiet()
  expect(server.standIn.calls.map(({ path }) => path)).toEqual(['/tiles.json'])
})
