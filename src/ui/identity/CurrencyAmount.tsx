import { useNum, useT } from '#/ui/i18n/hooks'

interface CurrencyAmountProps {
  currency: 'coin' | 'gem'
  value: number
  /** It is a gain. */
  plus?: boolean
}

/** A bare number for where a picture shows its currency. Screen readers hear the currency's name. */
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
