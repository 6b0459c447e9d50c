import { expect, test } from 'vitest'
import { DEMO_ORIGIN } from '#/account/distanceOrigin'
import { tilesAround } from '#/lib/geo'
import { samplePeople } from '#/people/samplePeople'
import { MAX_ZOOM, tile } from './tile'

/** Layer names are plain text inside a tile. */
const layersOf = (bytes: Uint8Array) => {
  const text = Buffer.from(bytes).toString('latin1')
  return ['building', 'landuse', 'transportation', 'water'].filter((name) => text.includes(name))
}

test('there is a city at every sample user’s location', () => {
  for (const { at } of samplePeople())
    if (at)
      expect(tilesAround(at, MAX_ZOOM, 0).flatMap(({ z, x, y }) => layersOf(tile(z, x, y)))).toEqual(
        expect.arrayContaining(['building', 'transportation']),
      )
})

test('every tile around a city can be drawn, from the whole world to single streets', () => {
  for (const zoom of [0, 4, 7, 9, 10, 11, 12, 13, 14])
    for (const { z, x, y } of tilesAround(DEMO_ORIGIN, zoom)) expect(tile(z, x, y)).toBeInstanceOf(Uint8Array)
})
