/*
 * Shows the art of a cup's game, else that of its kind, else a general trophy, with an icon of
 * half the size as the fallback.
 */
import { Trophy } from 'lucide-react'
import { CUP_GAME_ART, TROPHY_ART } from '#/rewards/competitionArt'
import { ToyArt } from '#/rewards/ToyArt'

interface CupArtProps {
  game: string
  kind: string
  /** Width and height in px. */
  size: number
  className?: string
}

export const CupArt = ({ game, kind, size, className }: CupArtProps) => (
  <ToyArt
    src={CUP_GAME_ART[game] ?? CUP_GAME_ART[kind] ?? TROPHY_ART}
    size={size}
    className={className}
    fallback={<Trophy aria-hidden="true" size={size / 2} className="shrink-0 text-gold" />}
  />
)
