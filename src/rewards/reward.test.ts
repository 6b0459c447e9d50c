import { expect, test } from 'vitest'
import { mergeRewards, type Reward, rewardWorth, sortRewards } from './reward'

const coin = (amount: number): Reward => ({ kind: 'coin', amount })
const gem = (amount: number): Reward => ({ kind: 'gem', amount })
const xp = (amount: number): Reward => ({ kind: 'xp', amount })
const promo = (ref: string): Reward => ({ kind: 'promo', ref })

test('rewards are sorted by kind, without experience', () => {
  expect(sortRewards([xp(50), promo('A'), coin(10), gem(2), coin(5)])).toEqual([coin(10), coin(5), gem(2), promo('A')])
})

test('merging lists keeps discount codes separate and doesn’t change the original lists', () => {
  const first = [coin(10), promo('A')]
  expect(mergeRewards(first, [coin(5), promo('B'), xp(20)])).toEqual([coin(15), promo('A'), promo('B'), xp(20)])
  expect(first[0]).toEqual(coin(10))
})

test('the worth of a list is the sum of its rewards', () => {
  expect(rewardWorth([coin(90), gem(2), { kind: 'box' }, { kind: 'boost', amount: 30 }, { kind: 'goldDays', amount: 1 }])).toBe(72)
})
