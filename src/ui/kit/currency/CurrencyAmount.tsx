import { useNum, useT } from '#/core/i18n/hooks'

interface CurrencyAmountProps {
  currency: 'coin' | 'gem'
  value: number
  /** Shows a plus sign, for a gain. */
  plus?: boolean
}

/** A number next to a picture of its currency. Screen readers also hear the currency's name. */
export function CurrencyAmount({ currency, value, plus = false }: CurrencyAmountProps) {
  const t = useT()
  const n = useNum()(value)
  return (
    <span className="relative">
      <span aria-hidden="true" dir={plus ? 'ltr' : undefined}>
        {plus && '+'}
        {n}
      </span>
      <span className="sr-only">{t(`reward.unit.${currency}`, { n })}</span>
    </span>
  )
}
