import { Coins, Gem, Gift } from 'lucide-react'
import { useImageError } from '../pictures/useImageError'
import { WALLET_ART, type WalletArtName } from './walletArt'

/** Shown if a picture can't be loaded. */
const ICONS = { coin: Coins, coins: Coins, diamond: Gem, gems: Gem, gift: Gift }

function Art({ name, size = 28 }: { name: WalletArtName; size?: number }) {
  const [isMissing, miss] = useImageError(WALLET_ART[name])
  const box = { width: size, height: size, className: 'pointer-events-none shrink-0 object-contain', 'aria-hidden': true }
  const Icon = ICONS[name]
  if (isMissing) return <Icon {...box} />
  return <img {...box} src={WALLET_ART[name]} alt="" draggable={false} onError={miss} />
}

interface CurrencyArtProps {
  size?: number
}
export const CoinArt = (props: CurrencyArtProps) => <Art name="coin" {...props} />
/** A pile of coins. */
export const CoinsArt = (props: CurrencyArtProps) => <Art name="coins" {...props} />
/** One gem. */
export const DiamondArt = (props: CurrencyArtProps) => <Art name="diamond" {...props} />
/** A pile of gems. */
export const GemsArt = (props: CurrencyArtProps) => <Art name="gems" {...props} />
export const GiftBoxArt = (props: CurrencyArtProps) => <Art name="gift" {...props} />
