/*
 * Checks the real city list and the search in it, without any fakes. The list, its positions and
 * the search index are parsed once and then shared by the tests, so some cases compare object
 * identity.
 */
import { expect, test } from 'vitest'
import { allCities, cityById, PROVINCES, searchCities } from './cities'
import { cityCoords, DEFAULT_CENTER } from './cityCoords'

const ids = (query: string) => searchCities(query).map(({ id }) => id)
const inProvince = (name: string) =>
  allCities()
    .filter(({ province }) => province.en === name)
    .map(({ id }) => id)

test('each line of the city list is a city with its own id, a known province and a position in the country', () => {
  const cities = allCities()
  expect(cities).toHaveLength(1355)
  expect(new Set(cities.map(({ id }) => id)).size).toBe(1355)
  // Collects the faulty cities instead of counting them, so that a failure names them.
  const odd = cities.filter(({ id, name, province }) => {
    const [lng, lat] = cityCoords(id)!
    // A rough box around the country. It also catches swapped numbers: with Tehran's 35.6944 as
    // the longitude, the first condition fails.
    const inside = lng > 44 && lng < 63 && lat > 25 && lat < 40
    return (
      !inside ||
      !/^[a-z-]+$/.test(id) ||
      !/^[ء-ی\u200c ()]+$/.test(name.fa) ||
      !/^[A-Z][A-Za-z -]+$/.test(name.en) ||
      !PROVINCES.includes(province)
    )
  })
  expect(odd).toEqual([])
})

test('finds a city by its id', () => {
  expect(cityById('hamedan')).toEqual({
    id: 'hamedan',
    name: { fa: 'همدان', en: 'Hamadan' },
    province: { fa: 'همدان', en: 'Hamedan' },
  })
  expect(cityById('hamedan')).toBe(allCities()[13])
  expect(cityCoords('tehran')).toEqual([51.4215, 35.6944])
  expect([cityById('atlantis'), cityById(''), cityById(null), cityCoords('atlantis'), cityCoords(null)]).toEqual(Array(5).fill(undefined))
  expect(DEFAULT_CENTER).toEqual([53.688, 32.4279])
})

test('matches in city names come before those in province names, and equal matches keep their order', () => {
  // A blank query has no words, so the list itself is returned, not a copy.
  expect(searchCities('  ')).toBe(allCities())
  expect(ids('Shiraz')).toEqual(['shiraz'])
  // A match in an id or name weighs 0.9 or 1 and one in a province 0.6, so Farsan comes before the
  // cities of Fars.
  expect(ids('fars')).toEqual(['farsan', 'farsafaj', ...inProvince('Fars')])
  expect(ids('kerman')).toEqual([
    'kerman',
    'kermanshah',
    ...inProvince('Kerman').filter((id) => id !== 'kerman'),
    ...inProvince('Kermanshah').filter((id) => id !== 'kermanshah'),
  ])
  expect(ids('sardasht')).toEqual(['sardasht', 'sardasht-hormozgan', 'sardasht-chaharmahal-bakhtiari', 'sar-dasht'])
})

test('all words of a query must match', () => {
  // The words may match in different columns, such as one in the name and one in the province.
  expect(ids('shahr fars')).toHaveLength(11)
  expect(ids('shiraz tehran')).toEqual([])
})

// «Esfahan» and «شهر قدس» are listed in `SPELLINGS`, while «Urmia» is found by its id.
test.each([
  ['خرماباد', 'khorramabad'],
  ['خرم آباد', 'khorramabad'],
  ['كرج', 'karaj'],
  ['bandarabbas', 'bandarabbas'],
  ['#قم', 'qom'],
  ['Urmia', 'urmia'],
  ['azerbaijan', 'tabriz'],
  ['Esfahan', 'isfahan'],
  ['شهر قدس', 'qods'],
])('«%s» finds %s first', (query, id) => expect(ids(query)[0]).toBe(id))
