import { ArrowDown, ArrowUp } from 'lucide-react'
import { useT } from '#/ui/i18n/hooks'
import { Badge } from '#/ui/kit/Badge'
import type { LeagueZone } from '#/ui/rules/leagues'

const LOOKS = {
  promote: { tone: 'success', Icon: ArrowUp },
  relegate: { tone: 'danger', Icon: ArrowDown },
  hold: { tone: 'neutral', Icon: null },
} as const

export function LeagueZonePill({ zone }: { zone: LeagueZone }) {
  const t = useT()
  const { tone, Icon } = LOOKS[zone]
  return (
    <Badge tone={tone} icon={Icon && <Icon size={13} strokeWidth={2.5} aria-hidden="true" />}>
      {t(`league.zone.${zone}`)}
    </Badge>
  )
}
