import { Crown, Medal } from 'lucide-react'
import type { LeagueTier } from '#/core/rules/leagues'
import { LEAGUE_ART } from '#/rewards/competitionArt'
import { ToyArt } from '#/rewards/ToyArt'
import { tierColor } from './leagueLook'
import './metals.css'

/** Below this size in px, the rendered shield is unrecognisable. */
const LEAGUE_ART_MIN = 40

/** The badge of a league tier: a shield, or a disc at small sizes. */
export function LeagueBadge({ tier, size = 34 }: { tier: LeagueTier; size?: number }) {
  const Icon = tier === 'legend' ? Crown : Medal
  const disc = (
    <span
      aria-hidden="true"
      className="inset-shadow-lit inline-grid shrink-0 place-items-center rounded-full text-black/70"
      style={{ width: size, height: size, background: tierColor(tier), color: tier === 'legend' ? 'white' : undefined }}
    >
      <Icon size={Math.round(size / 2)} />
    </span>
  )
  return size < LEAGUE_ART_MIN ? disc : <ToyArt src={LEAGUE_ART[tier]} size={size} fallback={disc} />
}
