/*
 * Defines the price steps for gifts and builds catalogue entries from them. Each gift copies price
 * and currency from its tier, so a price changes in one place. Its own name replaces the tier's
 * name.
 */
import type { Bilingual } from '#/core/i18n/locale'

export const GIFT_TIER_IDS = [1, 2, 3, 4, 5] as const
export type GiftTierId = (typeof GIFT_TIER_IDS)[number]

export interface GiftTier {
  price: number
  currency: 'coin' | 'gem'
  name: Bilingual
}

/**
 * Prices compare only within one currency: at 10 coins for a gem, tier 4 costs 900 coins, more
 * than tier 3.
 */
export const GIFT_TIERS: Readonly<Record<GiftTierId, GiftTier>> = {
  1: { price: 40, currency: 'coin', name: { fa: 'کوچیک', en: 'Little' } },
  2: { price: 150, currency: 'coin', name: { fa: 'قشنگ', en: 'Sweet' } },
  3: { price: 600, currency: 'coin', name: { fa: 'خاص', en: 'Special' } },
  4: { price: 90, currency: 'gem', name: { fa: 'لاکچری', en: 'Luxury' } },
  5: { price: 300, currency: 'gem', name: { fa: 'افسانه‌ای', en: 'Legendary' } },
}

export interface GiftDef extends GiftTier {
  id: string
  tier: GiftTierId
}

/** Creates the entries of the gift catalogue for one tier, in which all gifts have the same price. */
export const giftsOfTier = (tier: GiftTierId, gifts: readonly (readonly [id: string, fa: string, en: string])[]): GiftDef[] =>
  gifts.map(([id, fa, en]) => ({ ...GIFT_TIERS[tier], id, tier, name: { fa, en } }))
