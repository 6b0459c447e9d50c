import { clamp } from '#/lib/clamp'
import { mulberry32 } from './mulberry32'

/** Longitude and latitude in degrees, in the order that maps take. */
export type LngLat = readonly [lng: number, lat: number]

const EARTH_RADIUS_M = 6_378_137
export const M_PER_DEG_LAT = 110_574

/** People's positions are known only to a cell of this size. */
export const CELL_SIZE_M = 700

const radians = (degrees: number) => (degrees * Math.PI) / 180
/** Degrees of longitude get shorter towards the poles, where they must not become 0. */
export const longitudeScale = (lat: number) => Math.max(Math.cos(radians(lat)), 0.01)

/** A point within the cell around `point`, always the same for a seed. Prevents the pins of one cell from covering each other. */
export function jitterInCell([lng, lat]: LngLat, seed: number, size: number): [number, number] {
  const next = mulberry32((seed * 2_654_435_761) >>> 0)
  const span = (Math.max(1, size) / M_PER_DEG_LAT) * 0.84
  return [lng + (next() - 0.5) * (span / longitudeScale(lat)), lat + (next() - 0.5) * span]
}

/** The distance from the centre of a cell to its corner, in metres. */
export const halfDiagonal = (size: number): number => Math.round((size / 2) * Math.SQRT2)
export const CELL_REACH_M = halfDiagonal(CELL_SIZE_M)

/** West, south, east and north of all points, with a margin in metres. */
export function boundsAround(points: readonly LngLat[], margin = 0): [number, number, number, number] | null {
  if (!points.length) return null
  let [west, south, east, north] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY, Number.NEGATIVE_INFINITY]
  for (const [lng, lat] of points) {
    west = Math.min(west, lng)
    east = Math.max(east, lng)
    south = Math.min(south, lat)
    north = Math.max(north, lat)
  }
  const up = Math.max(0, margin) / M_PER_DEG_LAT
  const aside = up / longitudeScale((south + north) / 2)
  // Web maps end before the poles.
  return [west - aside, Math.max(-85, south - up), east + aside, Math.min(85, north + up)]
}

/** The distance as the crow flies. */
export function haversineKm([lngA, latA]: LngLat, [lngB, latB]: LngLat): number {
  const north = Math.sin(radians(latB - latA) / 2)
  const east = Math.sin(radians(lngB - lngA) / 2)
  const chord = north ** 2 + Math.cos(radians(latA)) * Math.cos(radians(latB)) * east ** 2
  return (2 * EARTH_RADIUS_M * Math.asin(Math.sqrt(Math.min(1, chord)))) / 1000
}

/** A square of the web map at one zoom level. */
export interface Tile {
  z: number
  x: number
  y: number
}

export function tileOf([lng, lat]: LngLat, z: number): Tile {
  const across = 2 ** z
  const mercator = Math.asinh(Math.tan(radians(lat))) / Math.PI
  const toTileIndex = (part: number) => clamp(Math.floor(part * across), 0, across - 1)
  return { z, x: toTileIndex((lng + 180) / 360), y: toTileIndex((1 - mercator) / 2) }
}

/** The tiles around the one that contains a point. The map continues in the east and west, and ends in the north and south. */
export function tilesAround(point: LngLat, zoom: number, reach = 1): Tile[] {
  const { z, x, y } = tileOf(point, zoom)
  const across = 2 ** z
  const tiles: Tile[] = []
  for (let column = x - reach; column <= x + reach; column++)
    for (let row = Math.max(0, y - reach); row <= Math.min(across - 1, y + reach); row++)
      tiles.push({ z, x: (column + across * reach) % across, y: row })
  return tiles
}

export const tileKey = ({ z, x, y }: Tile): string => `${z}/${x}/${y}`
