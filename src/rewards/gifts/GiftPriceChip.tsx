/*
 * Shows what a gift of the given tier costs, with amount and currency read from the shared tier
 * table, not from a gift.
 */
import { GIFT_TIERS, type GiftTierId } from '#/core/rules/giftTiers'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'

/** The price of all gifts of a tier. */
export function GiftPriceChip({ tier }: { tier: GiftTierId }) {
  const { price, currency } = GIFT_TIERS[tier]
  return (
    <span className="tiny inline-flex items-center gap-1 text-ink-muted tabular-nums">
      <CurrencySum currency={currency} value={price} size={14} after />
    </span>
  )
}
