import { Sparkles, Star, TicketPercent } from 'lucide-react'
import { CrownArt } from './CrownArt'
import type { RewardKind } from './reward'

const ICONS = {
  boost: { Icon: Star, ink: 'text-gold' },
  promo: { Icon: TicketPercent, ink: 'text-love' },
  xp: { Icon: Sparkles, ink: 'text-ink-muted' },
}

/** The icon of a reward without a picture. Coins, gems and chests have none. */
export function RewardKindIcon({ kind, size = 22 }: { kind: RewardKind; size?: number }) {
  if (kind === 'goldDays') return <CrownArt size={size} />
  if (kind !== 'boost' && kind !== 'promo' && kind !== 'xp') return null
  const { Icon, ink } = ICONS[kind]
  return <Icon size={size} aria-hidden="true" className={`shrink-0 ${ink}`} />
}
