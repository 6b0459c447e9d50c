import { GIFTS } from '../gifts/gifts'

/** The id of a random gift of a tier. All are equally likely. */
export function pickGiftOfTier(tier: number, roll = Math.random()): string | undefined {
  const gifts = GIFTS.filter((gift) => gift.tier === tier)
  return gifts[Math.min(gifts.length - 1, Math.floor(roll * gifts.length))]?.id
}
