import { GIFTS } from '../gifts/gifts'

/** The id of one of a tier's gifts, which are all as likely. */
export function pickGiftOfTier(tier: number, roll = Math.random()): string | undefined {
  const gifts = GIFTS.filter((gift) => gift.tier === tier)
  return gifts[Math.min(gifts.length - 1, Math.floor(roll * gifts.length))]?.id
}
