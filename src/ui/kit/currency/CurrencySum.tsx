import type { ComponentProps } from 'react'
import { CurrencyAmount } from './CurrencyAmount'
import { CoinArt, DiamondArt } from './CurrencyArt'

interface CurrencySumProps extends ComponentProps<typeof CurrencyAmount> {
  /** Of the picture, in px. */
  size?: number
  /** The picture comes after the number. */
  after?: boolean
}

/** A number and the picture of its currency, without a wrapper, so that the surrounding row lays them out. */
export function CurrencySum({ size = 16, after = false, ...amount }: CurrencySumProps) {
  const Art = amount.currency === 'gem' ? DiamondArt : CoinArt
  return (
    <>
      {!after && <Art size={size} />}
      <CurrencyAmount {...amount} />
      {after && <Art size={size} />}
    </>
  )
}
