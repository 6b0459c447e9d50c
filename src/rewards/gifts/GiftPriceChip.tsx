import { useNum } from '#/ui/i18n/hooks'
import { CoinArt, DiamondArt } from '#/ui/identity/CurrencyArt'
import { GIFT_TIERS, type GiftTierId } from '#/ui/rules/giftTiers'

/** What any gift of a tier costs. */
export function GiftPriceChip({ tier }: { tier: GiftTierId }) {
  const num = useNum()
  const { price, currency } = GIFT_TIERS[tier]
  const Art = currency === 'coin' ? CoinArt : DiamondArt
  return (
    <span className="tiny inline-flex items-center gap-1 text-ink-muted tabular-nums">
      {num(price)}
      <Art size={14} />
    </span>
  )
}
