/*
 * Checks how ids are split, what the catalogue offers, and how the ends of rentals are compared,
 * counted in days and extended. The functions get the current time as an argument, so the fixed
 * `NOW` makes the results independent of the clock.
 */
import { expect, test } from 'vitest'
import { daysLeft, extend, isLive, kindOf, liveStyle, STYLE_ITEMS, slotOf, slotsIn, styleById, stylesIn } from './styleCatalogue'

const DAY = 86_400_000
const NOW = 1_700_000_000_000

test('an id contains its slot and its kind', () => {
  expect([slotOf('name.neon'), kindOf('name.neon')]).toEqual(['name', 'neon'])
  // `hat` is not among `STYLE_SLOTS`, so the slot is null, but `kindOf` doesn't check the slot.
  expect([slotOf('hat.red'), kindOf('hat.red')]).toEqual([null, 'red'])
  expect([slotOf('neon'), kindOf('neon'), kindOf(''), kindOf(undefined)]).toEqual([null, null, null, null])
})

test('an item for coins lasts a week, one for gems thirty days', () => {
  expect(STYLE_ITEMS).toHaveLength(26)
  expect(styleById('aura.glow')).toEqual({ id: 'aura.glow', slot: 'aura', currency: 'coin', price: 300, days: 7 })
  expect(STYLE_ITEMS.every(({ currency, days }) => days === (currency === 'coin' ? 7 : 30))).toBe(true)
  expect(stylesIn('face')).toEqual([])
  expect(stylesIn('bubble').map(({ id }) => id)).toEqual(['bubble.gilt', 'bubble.velvet', 'bubble.ink', 'bubble.aurora'])
  expect(slotsIn('moment')).toEqual(['entrance', 'victory', 'bubble'])
})

test('a rental is over at its end time, and a started day counts as a whole one', () => {
  expect(isLive({ 'aura.glow': NOW }, 'aura.glow', NOW - 1)).toBe(true)
  expect(isLive({ 'aura.glow': NOW }, 'aura.glow', NOW)).toBe(false)
  // An end nine days ago gives 0, not a negative number, and a single remaining millisecond gives
  // 1.
  expect([undefined, NOW - 9 * DAY, NOW + 1, NOW + 2 * DAY].map((end) => daysLeft(end, NOW))).toEqual([null, 0, 1, 2])
})

test('renting again adds to the remaining time', () => {
  expect(extend(NOW + 3 * DAY, 7, NOW)).toBe(NOW + 10 * DAY)
  // The three days since the end aren't subtracted, because `extend` counts from the later of the
  // old end and `NOW`.
  expect(extend(NOW - 3 * DAY, 7, NOW)).toBe(NOW + 7 * DAY)
  expect(extend(undefined, 7, NOW)).toBe(NOW + 7 * DAY)
})

test('the look contains the worn items with a valid rental, but never a face', () => {
  // `name.neon` ends exactly now and `bubble.ink` has no grant. `face.3` has a valid one, but its
  // slot is skipped.
  const grants = { 'aura.glow': NOW + 1, 'name.neon': NOW, 'face.3': NOW + 1 }
  expect(liveStyle(grants, { face: 'face.3', aura: 'aura.glow', name: 'name.neon', bubble: 'bubble.ink' }, NOW)).toEqual({
    aura: 'aura.glow',
  })
})
