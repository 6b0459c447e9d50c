/*
 * Checks the map geometry against known distances, repeated seeds and the edges of the map.
 */
import { expect, test } from 'vitest'
import { boundsAround, haversineKm, jitterInCell, type LngLat, tileKey, tileOf, tilesAround } from './geo'

const ISFAHAN: LngLat = [51.6672, 32.6448]

test('distances', () => {
  expect(haversineKm(ISFAHAN, ISFAHAN)).toBe(0)
  expect(haversineKm([0, 0], [1, 0])).toBeCloseTo(111.32, 2)
  // The longitudes differ by 359 degrees, yet the squared sine of half of that equals the one for
  // 1 degree.
  expect(haversineKm([179.5, 0], [-179.5, 0])).toBeCloseTo(111.32, 2)
  expect(haversineKm(ISFAHAN, [51.389, 35.6892])).toBeGreaterThan(335)
})

test('a pin always has the same place within its cell', () => {
  const pins = Array.from({ length: 50 }, (_, id) => jitterInCell(ISFAHAN, id + 1, 700))
  expect(jitterInCell(ISFAHAN, 7, 700)).toEqual(pins[6])
  expect(new Set(pins.map(String)).size).toBe(50)
  // 495 m is half the diagonal of a 700 m cell, and 0.84 the share of it that pins use. The 5 m
  // allow for a degree of latitude being slightly longer in `haversineKm` than in `M_PER_DEG_LAT`.
  expect(Math.max(...pins.map((pin) => haversineKm(ISFAHAN, pin) * 1000))).toBeLessThan(495 * 0.84 + 5)
})

test('bounds', () => {
  expect(boundsAround([])).toBeNull()
  expect(boundsAround([ISFAHAN])).toEqual([...ISFAHAN, ...ISFAHAN])
  const [west, south, east, north] = boundsAround([ISFAHAN, [51.7, 32.7]], 1000)!
  expect([haversineKm([51.7, 32.7], [51.7, north]), haversineKm([51.7, 32.67], [east, 32.67])]).toEqual([
    expect.closeTo(1, 1),
    expect.closeTo(1, 1),
  ])
  expect(west < ISFAHAN[0] && south < ISFAHAN[1]).toBe(true)
  expect(boundsAround([[0, 89]], 1000)?.[3]).toBe(85)
})

test('tiles continue around the world and end at the poles', () => {
  expect(tileKey(tileOf(ISFAHAN, 14))).toBe('14/10543/6618')
  expect(tilesAround(ISFAHAN, 0).map(tileKey)).toEqual(['0/0/0', '0/0/0', '0/0/0'])
  // Column -1 wraps to (-1 + 8) % 8 = 7, while row -1 is left out, so six tiles remain of nine.
  expect(tilesAround([-180, 85.05], 3).map(tileKey)).toEqual(['3/7/0', '3/7/1', '3/0/0', '3/0/1', '3/1/0', '3/1/1'])
  expect(tileOf([180, -90], 2)).toEqual({ z: 2, x: 3, y: 3 })
})
