import { expect, test } from 'vitest'
import { type GameSet, separatePrice } from '../gameSets'
import { featuredPicks, type MarketItem, type MarketShelf, type MarketStall, stallOwnedCount } from './stall'

const item = (name: string, price: number, more: Partial<MarketItem> = {}): MarketItem => ({
  id: `${name}-${price}`,
  name,
  price,
  currency: 'coin',
  owned: false,
  equipped: false,
  ...more,
})
const shelf = (id: string, items: MarketItem[], wide = false): MarketShelf => ({ id, label: id, hint: '', items, wide })
const worn = { owned: true, equipped: true }

test.each<[string, MarketShelf[], string[]]>([
  [
    'the most expensive items of each shelf in turn, and gems count more than coins',
    [
      shelf('dice', [item('ivory', 0, worn), item('amber', 1400), item('ruby', 50, { currency: 'gem' })]),
      shelf('pawns', [item('king', 900)]),
      shelf('boards', [item('grove', 900), item('ivy', 1200)]),
    ],
    ['ruby', 'king', 'ivy', 'amber'],
  ],
  [
    'each name only once, and nothing from wide shelves',
    [shelf('a', [item('night', 9)]), shelf('b', [item('night', 8), item('day', 7)]), shelf('c', [item('sea', 99)], true)],
    ['night', 'day'],
  ],
  [
    'the worn items if the user owns everything',
    [shelf('a', [item('old', 5, { owned: true }), item('new', 0, worn)]), shelf('b', [item('red', 0, worn)])],
    ['new', 'red'],
  ],
  ['nothing if there is nothing left to buy and nothing worn', [shelf('a', [item('old', 5, { owned: true })])], []],
])('a stall shows %s', (_, shelves, names) => {
  expect(featuredPicks({ shelves }).map((pick) => pick.item.name)).toEqual(names)
})

test('the missing items of a set are valued in the set’s currency, even if they have different ones', () => {
  const lines = [item('ruby', 50, { currency: 'gem' }), item('ivory', 600)].map((missing) => ({
    stall: {} as MarketStall,
    shelf: '',
    item: missing,
  }))
  const set = (...owned: boolean[]) =>
    ({ sum: 70, price: 60, currency: 'gem', items: owned.map((isOwned) => ({ kind: '', ref: '', owned: isOwned })) }) as GameSet
  expect([set(false, false), set(true, false), set(false, true)].map((offered) => separatePrice(offered, lines))).toEqual([70, 20, 50])
})

test('owned items are counted across all shelves', () => {
  const shelves = [shelf('a', [item('new', 0, worn), item('old', 5)]), shelf('b', [item('sea', 99)], true)]
  expect(stallOwnedCount({ shelves })).toEqual({ owned: 1, all: 3 })
})
