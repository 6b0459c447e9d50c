import { expect, test } from 'vitest'
import { sampleNumber } from '#/core/net/request/sampleIds'
import { styleById } from '#/core/rules/styleCatalogue'
import { cityCoords } from '#/core/text/cityCoords'
import { haversineKm } from '#/lib/geo'
import { demoPeopleFor, samplePeople } from './samplePeople'

test('sample people are located in their city, and the styles they wear exist', () => {
  expect(
    samplePeople()
      .filter(({ at }) => !at)
      .map(({ id }) => sampleNumber(id)),
  ).toEqual([3, 8])
  for (const { at, cityId, style } of samplePeople()) {
    if (at) expect(haversineKm(at, cityCoords(cityId)!), cityId).toBeLessThan(15)
    for (const item of Object.values(style ?? {})) expect(styleById(item), item).toBeDefined()
  }
})

test.each([
  [0, 1, 3, [2, 3, 4]],
  [1, 6, 3, [7, 8, 9]],
  [2, 12, 99, [11, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10]],
])('seed %i without person %i always returns the same people', (seed, skip, n, ids) => {
  expect(demoPeopleFor(seed, skip, n).map(({ id }) => sampleNumber(id))).toEqual(ids)
})

test('the samples speak the language of the app, and stay the same objects', () => {
  expect(samplePeople()[0]!.name).toBe('نیلوفر')
  expect(samplePeople('en')[0]!.name).toBe('Niloufar')
  expect(samplePeople('en')).toBe(samplePeople('en'))
})
