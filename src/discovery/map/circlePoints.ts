import type { LngLat } from '#/lib/geo'

const M_PER_DEGREE = 111_320

/** The points of a closed circle on the ground, starting in the east. */
export function circlePoints([lng, lat]: LngLat, radiusM: number, steps: number): [number, number][] {
  const up = radiusM / M_PER_DEGREE
  const aside = up / Math.cos((lat * Math.PI) / 180)
  return Array.from({ length: steps + 1 }, (_, i) => {
    const angle = ((i % steps) / steps) * 2 * Math.PI
    return [lng + Math.cos(angle) * aside, lat + Math.sin(angle) * up]
  })
}
