import { allCities } from './cities'
import positions from './gazetteer/positions.txt?raw'

/** Longitude and latitude, in the order that maps expect. */
export type LngLat = readonly [number, number]

/** The centre of the country. */
export const DEFAULT_CENTER: LngLat = [53.688, 32.4279]

let lines: string[] | undefined

export function cityCoords(id: string | null | undefined): LngLat | undefined {
  const at = allCities().findIndex((city) => city.id === id)
  if (at < 0) return undefined
  lines ??= positions.split('\n')
  const [lng, lat] = lines[at]!.split(',').map(Number)
  return [lng!, lat!]
}
