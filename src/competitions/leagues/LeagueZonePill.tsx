import { ArrowDown, ArrowUp } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import type { LeagueZone } from '#/core/rules/leagues'
import { Badge } from '#/ui/kit/text/Badge'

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
