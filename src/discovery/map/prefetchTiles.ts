import { type LngLat, type Tile, tileKey, tilesAround } from '#/lib/geo'
import { whenIdle } from '#/lib/whenIdle'
import { tileSource } from './tileSource'

/** The map's first and its closer look: the tile of the place itself, then with its neighbours. */
const ZOOMS = [13, 15]
const MOST = 48
/** So many at a time: the map's own tiles come first, and no frame waits for all of them. */
const LANES = 3

export interface TileTemplate {
  /** An address with {z}, {x} and {y}. */
  template: string
  maxzoom: number
}

let described: Promise<TileTemplate | null> | undefined
/** Tiles that were asked for in this run. */
const asked = new Set<string>()

async function describe(): Promise<TileTemplate | null> {
  try {
    const reply = await fetch(tileSource())
    if (!reply.ok) return null
    const { tiles, maxzoom } = (await reply.json()) as { tiles?: unknown[]; maxzoom?: unknown }
    const template = tiles?.[0]
    return typeof template === 'string' && template ? { template, maxzoom: typeof maxzoom === 'number' ? maxzoom : 14 } : null
  } catch {
    return null
  }
}

/** Asked once a run: without an answer nothing is fetched ahead. */
export function loadTileTemplate(): Promise<TileTemplate | null> {
  described ??= describe()
  return described
}

/** The next tiles that nobody has asked for. They count as asked from now on. */
function take(points: readonly LngLat[], maxzoom: number): Tile[] {
  const taken: Tile[] = []
  const zooms = new Set(ZOOMS.map((zoom) => Math.min(zoom, maxzoom)))
  for (const [k, zoom] of [...zooms].entries())
    for (const point of points)
      for (const tile of tilesAround(point, zoom, k ? 1 : 0)) {
        if (taken.length === MOST) return taken
        if (asked.has(tileKey(tile))) continue
        asked.add(tileKey(tile))
        taken.push(tile)
      }
  return taken
}

async function warm(tile: Tile, template: string, signal: AbortSignal): Promise<void> {
  const { z, x, y } = tile
  const address = template.replace('{z}', String(z)).replace('{x}', String(x)).replace('{y}', String(y))
  try {
    const reply = await fetch(address, { priority: 'low', mode: 'cors', credentials: 'omit', signal })
    if (!reply.ok) throw new Error(String(reply.status))
    // Only a body that was read to its end stays in the cache.
    await reply.arrayBuffer()
  } catch {
    asked.delete(tileKey(tile))
  }
}

/** Fetches the map around these points when there is nothing better to do. Gives what calls it off. */
export function prefetchTiles(points: readonly LngLat[]): () => void {
  if (!points.length) return () => {}
  const call = new AbortController()
  const forget = whenIdle(async () => {
    const source = await loadTileTemplate()
    if (!source || call.signal.aborted) return
    const tiles = take(points, source.maxzoom).values()
    // Called off, the rest fails at once and may be asked for again.
    const lane = async () => {
      for (const tile of tiles) {
        // A request is quick, forty in a row are not.
        await new Promise<void>((next) => whenIdle(next))
        await warm(tile, source.template, call.signal)
      }
    }
    for (let n = 0; n < LANES; n++) void lane()
  })
  return () => {
    forget()
    call.abort()
  }
}
