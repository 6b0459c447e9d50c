import { CurrencySum } from '#/ui/identity/CurrencySum'
import { GIFT_TIERS, type GiftTierId } from '#/ui/rules/giftTiers'

/** What any gift of a tier costs. */
export function GiftPriceChip({ tier }: { tier: GiftTierId }) {
  const { price, currency } = GIFT_TIERS[tier]
  return (
    <span className="tiny inline-flex items-center gap-1 text-ink-muted tabular-nums">
      <CurrencySum currency={currency} value={price} size={14} after />
    </span>
  )
}
