/*
 * Shows one of three things below an item: that it is in use, that it is owned, or its price.
 */
import { useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import type { MarketItem } from './stall'

/** The price of an item, or that the user already owns it. */
export function PriceTag({ item: { price, currency, owned, equipped } }: { item: MarketItem }) {
  const t = useT()
  // Being in use comes first, since such an item is usually owned too. Either one hides the price.
  if (equipped || owned)
    return (
      <span className={cn('tiny', equipped ? 'font-bold text-brand' : 'text-ink-muted')}>
        {t(equipped ? 'market.equipped' : 'market.have')}
      </span>
    )
  return (
    <span className="tiny inline-flex items-center gap-1 font-bold text-ink-muted tabular-nums">
      <CurrencySum currency={currency} value={price} size={13} />
    </span>
  )
}
