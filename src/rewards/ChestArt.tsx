/*
 * Shows the picture for a chest's tier and state, with the drawn chest in the same state as its
 * fallback.
 */
import { ChestSvg } from './ChestSvg'
import { ToyArt } from './ToyArt'
import { CHEST_ART, type ChestTier } from './toys'

interface ChestArtProps {
  tier: ChestTier
  open?: boolean
  size?: number
}

export const ChestArt = ({ tier, open = false, size = 56 }: ChestArtProps) => (
  <ToyArt src={CHEST_ART[tier][open ? 'open' : 'closed']} size={size} fallback={<ChestSvg tier={tier} open={open} size={size} />} />
)
