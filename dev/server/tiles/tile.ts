import { geoJSONToTile } from '@maplibre/geojson-vt'
import { fromGeojsonVt } from '@maplibre/vt-pbf'
import type { Feature, Position } from 'geojson'
import { allCities } from '#/core/text/cities'
import { cityCoords } from '#/core/text/cityCoords'
import { haversineKm, type LngLat, M_PER_DEG_LAT } from '#/lib/geo'
import { City, REACH, type Thing } from './city'
import type { Point, Shape } from './plane'
import { SEAS } from './seas'

export const MAX_ZOOM = 14
const STREETS_FROM = 12
const CITIES_FROM = 10
/** At low zoom levels, only roads between larger towns are drawn. */
const roadsAt = (z: number) => 12 * 2 ** z
/** Margin for glows and wide lines, in tile units. */
const BUFFER = 160
/** Number of recently used city plans in the cache. */
const KEPT = 12

interface Town {
  at: LngLat
  /** Rank by size, starting at 1. */
  seed: number
  size: number
  /** The road to the nearest larger town. */
  road: LngLat[]
}
type Box = [west: number, south: number, east: number, north: number]

let known: Town[] | undefined

/** All towns except suburbs of larger ones, and the roads between them. */
function towns(): Town[] {
  if (known) return known
  known = []
  for (const [seed, { id }] of allCities().entries()) {
    const at = cityCoords(id)!
    let nearest: Town | undefined
    let far = Number.POSITIVE_INFINITY
    for (const town of known) {
      // Degrees are precise enough to find the nearest town, and faster.
      const away = Math.hypot(town.at[0] - at[0], town.at[1] - at[1])
      if (away < far) [nearest, far] = [town, away]
    }
    const size = seed === 0 ? 2 : seed < 5 ? 1.2 : 1
    if (nearest && haversineKm(nearest.at, at) < ((nearest.size + size) * REACH) / 1000) continue
    known.push({ at, seed: seed + 1, size, road: nearest ? windingRoad(at, nearest.at, seed) : [] })
  }
  return known
}

function windingRoad(from: LngLat, to: LngLat, seed: number): LngLat[] {
  const [east, north] = [to[0] - from[0], to[1] - from[1]]
  const steps = Math.max(8, Math.ceil(Math.hypot(east, north) * 40))
  return Array.from({ length: steps + 1 }, (_, i) => {
    const part = i / steps
    const aside = 0.07 * Math.sin(part * Math.PI) * Math.sin(part * 9 + seed)
    return [from[0] + east * part - north * aside, from[1] + north * part + east * aside]
  })
}

const plans = new Map<number, City>()

function planOf({ seed, size }: Town): City {
  const plan = plans.get(seed) ?? new City(seed, size)
  // Moves the used plan to the end; the first one is evicted.
  plans.delete(seed)
  plans.set(seed, plan)
  if (plans.size > KEPT) plans.delete(plans.keys().next().value!)
  return plan
}

function boxOf(z: number, x: number, y: number): Box {
  const lng = (column: number) => (column / 2 ** z) * 360 - 180
  const lat = (row: number) => (Math.atan(Math.sinh(Math.PI * (1 - (2 * row) / 2 ** z))) * 180) / Math.PI
  const over = BUFFER / 4096
  return [lng(x - over), lat(y + 1 + over), lng(x + 1 + over), lat(y - over)]
}

const overlapsBox = ([west, south, east, north]: Box, points: readonly Point[]) => {
  const [lngs, lats] = [points.map(([lng]) => lng), points.map(([, lat]) => lat)]
  return Math.min(...lngs) < east && Math.max(...lngs) > west && Math.min(...lats) < north && Math.max(...lats) > south
}

interface Placed extends Omit<Thing, 'points'> {
  points: readonly Point[]
}

function thingsIn(box: Box, z: number): Placed[] {
  const found: Placed[] = []
  // The coastlines are too rough for higher zoom levels.
  if (z < CITIES_FROM)
    for (const points of SEAS) if (overlapsBox(box, points)) found.push({ layer: 'water', class: 'ocean', area: true, points })
  for (const town of towns()) {
    if (town.seed <= roadsAt(z) && overlapsBox(box, town.road))
      found.push({ layer: 'transportation', class: 'trunk', area: false, points: town.road })
    if (z < CITIES_FROM) continue
    const [lng, lat] = town.at
    const aside = M_PER_DEG_LAT * Math.cos((lat * Math.PI) / 180)
    const place = ([x, y]: Point): Point => [lng + x / aside, lat + y / M_PER_DEG_LAT]
    const reach = REACH * town.size * 1.3
    if (!overlapsBox(box, [place([-reach, -reach]), place([reach, reach])])) continue
    const plan = planOf(town)
    const touches = (shape: Shape) => overlapsBox(box, shape.map(place))
    const things = plan.wideFeatures()
    const near = z >= STREETS_FROM ? plan.streets(touches) : []
    const close = z >= MAX_ZOOM ? plan.houses(touches) : []
    for (const list of [things, near, close])
      for (const thing of list) {
        const points = thing.points.map(place)
        if (overlapsBox(box, points)) found.push({ ...thing, points })
      }
  }
  return found
}

const made = new Map<string, Uint8Array>()

/** One map tile, in the schema that the app's map style expects. */
export function tile(z: number, x: number, y: number): Uint8Array {
  const key = `${z}/${x}/${y}`
  const known = made.get(key) ?? drawTile(z, x, y)
  if (made.size > 500) made.clear()
  made.set(key, known)
  return known
}

function drawTile(z: number, x: number, y: number): Uint8Array {
  const layers: Record<string, Feature[]> = {}
  for (const { layer, class: kind, area, points } of thingsIn(boxOf(z, x, y), z)) {
    layers[layer] ??= []
    const line = points as unknown as Position[]
    layers[layer].push({
      type: 'Feature',
      id: layers[layer].length + 1,
      properties: { class: kind },
      geometry: area ? { type: 'Polygon', coordinates: [line] } : { type: 'LineString', coordinates: line },
    })
  }
  const cut = Object.entries(layers).flatMap(([name, features]) => {
    const options = { maxZoom: MAX_ZOOM, buffer: BUFFER, tolerance: 3, clip: true }
    const made = geoJSONToTile({ type: 'FeatureCollection', features }, z, x, y, options)
    // Clipping left nothing inside this tile.
    return made ? [[name, made] as const] : []
  })
  return fromGeojsonVt(Object.fromEntries(cut), { version: 2, extent: 4096 })
}
