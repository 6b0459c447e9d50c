import { Crown } from 'lucide-react'
import { ToyArt } from './ToyArt'
import { TOY_ART } from './toys'

/** The crown that stands for gold membership. */
export const CrownArt = ({ size = 20 }: { size?: number }) => (
  <ToyArt src={TOY_ART.crown} size={size} fallback={<Crown size={size - 2} aria-hidden="true" className="shrink-0 text-gold" />} />
)
