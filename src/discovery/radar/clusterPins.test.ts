import { expect, test } from 'vitest'
import type { LngLat } from '#/lib/geo'
import { EMPTY_PERSON } from '#/people/person'
import { clusterPins, type RadarPin } from './clusterPins'

const ZOOM = 8
/** A pin at this distance in px to the right of and below the first one, which is in the middle of its cell. */
const pin = (id: number, right = 0, down = 0): RadarPin => {
  const degrees = 360 / (512 * 2 ** ZOOM)
  const at: LngLat = [(36.5 * 72 + right) * degrees, 72 * 0.5 * degrees - down * degrees]
  return { person: { ...EMPTY_PERSON, id }, at, pinAt: at, edge: 700, km: 1, fromAnchor: 1 }
}
const idsOf = (pins: RadarPin[], zoom = ZOOM, selected: number | null = null) =>
  clusterPins(pins, zoom, selected).map(({ people }) => people.map(({ id }) => id))

test.each([
  ['at a high zoom level, there are no groups', [pin(1), pin(2)], 12.5, null, []],
  ['markers in the same cell form a group', [pin(1), pin(2, 10)], 8, null, [[1, 2]]],
  ['markers that would overlap form a group', [pin(1), pin(2, 50, 20)], 8, null, [[1, 2]]],
  ['markers that fit next to each other stay separate', [pin(1), pin(2, 70, 20)], 8, null, [[1], [2]]],
  ['the largest group comes first and absorbs its neighbours', [pin(1), pin(2, 60), pin(3, 61), pin(4, 62)], 8, null, [[2, 3, 4, 1]]],
  ['the selected person is never grouped', [pin(1), pin(2), pin(3)], 8, 2, [[1, 3]]],
])('%s', (_, pins, zoom, selected, groups) => {
  expect(idsOf(pins, zoom, selected)).toEqual(groups)
})

test('a cluster is in the middle of its people', () => {
  const [one, other] = [pin(1), pin(2, 20)]
  const [cluster] = clusterPins([one, other], ZOOM, null)
  expect(cluster!.at[0]).toBeCloseTo((one.pinAt[0] + other.pinAt[0]) / 2)
})
