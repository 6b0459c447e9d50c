import { Gem, Gift, type LucideIcon, Sparkles, Star } from 'lucide-react'
import type { GiftTierId } from '#/core/rules/giftTiers'

/** The background of a gift, by tier. */
export const GIFT_TIER_BG: Readonly<Record<GiftTierId, string>> = {
  1: 'var(--kv-surface-2)',
  2: 'var(--kv-surface-2)',
  3: 'var(--kv-brand-soft)',
  4: 'var(--kv-gold-soft)',
  5: 'var(--kv-gold-soft)',
}

/** Shown if the picture can't be loaded. */
export const GIFT_TIER_ICONS: Readonly<Record<GiftTierId, LucideIcon>> = { 1: Gift, 2: Gift, 3: Star, 4: Gem, 5: Sparkles }
