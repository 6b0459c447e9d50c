import { expect, test } from 'vitest'
import { giftsOfTier } from '#/core/rules/giftTiers'
import { sampleGiftShelf } from './sampleGiftShelf'

const gifts = ([1, 3, 5] as const).flatMap((tier) =>
  giftsOfTier(
    tier,
    ['a', 'b', 'c', 'd'].map((id) => [`${id}${tier}`, id, id] as const),
  ),
)

test('a shelf has no gifts or two to five, the most valuable first, and is always the same', () => {
  expect(sampleGiftShelf(0, gifts)).toEqual([])
  for (let person = 1; person < 200; person++) {
    const shelf = sampleGiftShelf(person, gifts)
    expect(sampleGiftShelf(person, gifts)).toEqual(shelf)
    expect(new Set(shelf.map(({ gift }) => gift.id)).size).toBe(shelf.length)
    expect(shelf.length).toBeLessThanOrEqual(5)
    const tiers = shelf.map(({ gift }) => gift.tier)
    expect(tiers).toEqual([...tiers].sort((a, b) => b - a))
    for (const { gift, n } of shelf) expect(n).toBeLessThanOrEqual(gift.tier === 5 ? 2 : 6)
  }
})
