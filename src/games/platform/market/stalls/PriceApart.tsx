import { useNum, useT } from '#/ui/i18n/hooks'

/** Crossed out beside the price of a set: what its things cost one by one. */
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
