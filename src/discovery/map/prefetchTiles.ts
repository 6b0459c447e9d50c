import { isOnWifi } from '#/core/device/connection'
import { type LngLat, type Tile, tileKey, tilesAround } from '#/lib/geo'
import { loadOnce } from '#/lib/loadOnce'
import { fieldsOf, listOf, numberOf } from '#/lib/readFields'
import { whenIdle } from '#/lib/whenIdle'
import { backgroundZoom, tileSource } from './tileSource'

/** Zoom levels to preload: the place's own tile at the first, and its neighbours too at the second. */
const ZOOMS = [13, 15]
const MAX_TILES = 48
/** Without Wi-Fi, only this many places are preloaded, with one tile each. */
const PLACES_THAT_COST = 2
/** Number of parallel requests. A few only, so that the map's own tiles come first and no frame is delayed. */
const LANES = 3

interface TileTemplate {
  /** A URL with {z}, {x} and {y}. */
  template: string
  maxzoom: number
}

/** Tiles that were requested in this run. */
const requestedTiles = new Set<string>()
/** Addresses of tiles that are loaded or loading. */
const ahead = new Set<string>()
export const isPrefetched = (address: string): boolean => ahead.has(address)

const describe = loadOnce(async (): Promise<TileTemplate | false> => {
  const response = await fetch(tileSource())
  if (!response.ok) return false
  const { tiles, maxzoom } = fieldsOf(await response.json())
  const template = listOf<string>(tiles, 'string')?.[0]
  return template ? { template, maxzoom: numberOf(maxzoom) ?? 14 } : false
})

/** Null if it can't be loaded. Nothing is preloaded then. */
export const loadTileTemplate = async (): Promise<TileTemplate | null> => (await describe().catch(() => false as const)) || null

/** Returns the next tiles that were not requested yet, and marks them as requested. */
function takeNewTiles(places: readonly LngLat[], maxzoom: number): Tile[] {
  const taken: Tile[] = []
  const wifi = isOnWifi()
  const points = wifi ? places : places.slice(0, PLACES_THAT_COST)
  const zooms = new Set(ZOOMS.map((zoom) => Math.min(zoom, maxzoom, wifi ? zoom : backgroundZoom())))
  for (const [k, zoom] of [...zooms].entries())
    for (const point of points)
      for (const tile of tilesAround(point, zoom, k ? 1 : 0)) {
        if (taken.length === MAX_TILES) return taken
        if (requestedTiles.has(tileKey(tile))) continue
        requestedTiles.add(tileKey(tile))
        taken.push(tile)
      }
  return taken
}

async function prefetchTile(tile: Tile, template: string): Promise<void> {
  const { z, x, y } = tile
  const address = template.replace('{z}', String(z)).replace('{x}', String(x)).replace('{y}', String(y))
  ahead.add(address)
  try {
    const response = await fetch(address, { priority: 'low', mode: 'cors', credentials: 'omit' })
    if (!response.ok) throw new Error(String(response.status))
    // The browser only caches a response whose body was read completely.
    await response.arrayBuffer()
  } catch {
    requestedTiles.delete(tileKey(tile))
    ahead.delete(address)
  }
}

/**
 * Preloads the map tiles around these points while the page is idle. Returns a function that cancels this, except for tiles that are
 * already loading.
 */
export function prefetchTiles(points: readonly LngLat[]): () => void {
  if (!points.length) return () => {}
  const call = new AbortController()
  const forget = whenIdle(async () => {
    const source = await loadTileTemplate()
    if (!source || call.signal.aborted) return
    const tiles = takeNewTiles(points, source.maxzoom).values()
    const loadInTurn = async () => {
      for (const tile of tiles) {
        // One request is quick, but forty in a row would delay frames.
        await new Promise<void>((next) => whenIdle(next))
        if (call.signal.aborted) requestedTiles.delete(tileKey(tile))
        else await prefetchTile(tile, source.template)
      }
    }
    // The next call may need the remaining tiles at once.
    call.signal.addEventListener('abort', () => {
      for (const tile of tiles) requestedTiles.delete(tileKey(tile))
    })
    for (let n = 0; n < LANES; n++) void loadInTurn()
  })
  return () => {
    forget()
    call.abort()
  }
}
