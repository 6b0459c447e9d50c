import { useNum, useT } from '#/core/i18n/hooks'

/** The price of a set's items if bought one by one. Shown crossed out next to the price of the set. */
export function PriceApart({ price }: { price: number }) {
  const t = useT()
  const num = useNum()
  return (
    <span className="small relative font-normal">
      <s aria-hidden="true">{num(price)}</s>
      <span className="sr-only">{t('market.set.apart', { n: num(price) })}</span>
    </span>
  )
}
