/*
 * Draws the diamond for `gem` and the coin otherwise, at size 16 by default.
 */
import type { Currency } from '#/rewards/wallet/storeSheet'
import { CoinArt, DiamondArt } from '#/ui/kit/currency/CurrencyArt'

export const CurrencyIcon = ({ c, size = 16 }: { c: Currency; size?: number }) =>
  c === 'gem' ? <DiamondArt size={size} /> : <CoinArt size={size} />
