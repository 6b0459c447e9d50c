import { isOnWifi } from '#/core/device/connection'
import { type LngLat, type Tile, tileKey, tilesAround } from '#/lib/geo'
import { fieldsOf, listOf, numberOf } from '#/lib/readFields'
import { whenIdle } from '#/lib/whenIdle'
import { backgroundZoom, tileSource } from './tileSource'

/** The map's first and its closer look: the tile of the place itself, then with its neighbours. */
const ZOOMS = [13, 15]
const MOST = 48
/** Off Wi-Fi only the next places, in the one tile that the map will want of each. */
const PLACES_THAT_COST = 2
/** So many at a time: the map's own tiles come first, and no frame waits for all of them. */
const LANES = 3

interface TileTemplate {
  /** An address with {z}, {x} and {y}. */
  template: string
  maxzoom: number
}

let described: Promise<TileTemplate | null> | undefined
/** Tiles that were asked for in this run. */
const asked = new Set<string>()
/** The addresses of those that have come, or are on their way. */
const ahead = new Set<string>()
export const isFetchedAhead = (address: string): boolean => ahead.has(address)

async function describe(): Promise<TileTemplate | null> {
  try {
    const reply = await fetch(tileSource())
    if (!reply.ok) return null
    const { tiles, maxzoom } = fieldsOf(await reply.json())
    const template = listOf<string>(tiles, 'string')?.[0]
    return template ? { template, maxzoom: numberOf(maxzoom) ?? 14 } : null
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
function take(places: readonly LngLat[], maxzoom: number): Tile[] {
  const taken: Tile[] = []
  const wifi = isOnWifi()
  const points = wifi ? places : places.slice(0, PLACES_THAT_COST)
  const zooms = new Set(ZOOMS.map((zoom) => Math.min(zoom, maxzoom, wifi ? zoom : backgroundZoom())))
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

async function warm(tile: Tile, template: string): Promise<void> {
  const { z, x, y } = tile
  const address = template.replace('{z}', String(z)).replace('{x}', String(x)).replace('{y}', String(y))
  ahead.add(address)
  try {
    const reply = await fetch(address, { priority: 'low', mode: 'cors', credentials: 'omit' })
    if (!reply.ok) throw new Error(String(reply.status))
    // Only a body that was read to its end stays in the cache.
    await reply.arrayBuffer()
  } catch {
    asked.delete(tileKey(tile))
    ahead.delete(address)
  }
}

/** Fetches the map around these points when there is nothing better to do. Gives what calls it off: a tile that is on its way still comes. */
export function prefetchTiles(points: readonly LngLat[]): () => void {
  if (!points.length) return () => {}
  const call = new AbortController()
  const forget = whenIdle(async () => {
    const source = await loadTileTemplate()
    if (!source || call.signal.aborted) return
    const tiles = take(points, source.maxzoom).values()
    const lane = async () => {
      for (const tile of tiles) {
        // A request is quick, forty in a row are not.
        await new Promise<void>((next) => whenIdle(next))
        if (call.signal.aborted) asked.delete(tileKey(tile))
        else await warm(tile, source.template)
      }
    }
    for (let n = 0; n < LANES; n++) void lane()
  })
  return () => {
    forget()
    call.abort()
  }
}
