/*
 * Draws the picture of a prize, centred in a square box. A key selects the image and its share of
 * the box, and a drawn icon of the same size serves as the fallback.
 */
import { Gift, TicketPercent } from 'lucide-react'
import { CoinArt, CoinsArt, DiamondArt, GemsArt } from '#/ui/kit/currency/CurrencyArt'
import { ChestSvg } from '../ChestSvg'
import { ToyArt } from '../ToyArt'
import { PRIZE_ART, type PrizeArtKey } from './prizeText'

interface PrizeArtProps {
  art: PrizeArtKey
  /** The size of the box, in px. The picture fills a part of it. */
  size: number
  eager?: boolean
}

/**
 * Chooses the fallback by key. The order matters: the large coins must be tested before the
 * general check for "coin", which would match them too. What remains are the boxes, and those
 * neither bronze nor silver get the legendary chest.
 */
function StandIn({ art, size }: PrizeArtProps) {
  if (art === 'coin.lg') return <CoinsArt size={size} />
  if (art.startsWith('coin')) return <CoinArt size={size} />
  if (art === 'gem.lg') return <GemsArt size={size} />
  if (art === 'gem.sm') return <DiamondArt size={size} />
  if (art === 'promo') return <TicketPercent size={size} aria-hidden="true" className="text-gold" />
  if (art === 'other') return <Gift size={size} aria-hidden="true" className="text-gold" />
  return <ChestSvg tier={art === 'box.bronze' ? 'wood' : art === 'box.silver' ? 'silver' : 'legendary'} size={size} />
}

/** The picture of a prize. */
export function WheelPrizeArt({ art, size, eager }: PrizeArtProps) {
  const { src, share } = PRIZE_ART[art]
  // The box always keeps the full size, so pictures with different shares still line up. At size
  // 38, a share of 0.8 would give 30.4, rounded to 30.
  const side = Math.round(size * share)
  return (
    <span className="grid shrink-0 place-items-center" style={{ width: size, height: size }}>
      <ToyArt src={src} size={side} eager={eager} fallback={<StandIn art={art} size={side} />} />
    </span>
  )
}
