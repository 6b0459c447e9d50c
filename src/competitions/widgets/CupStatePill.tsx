/*
 * Shows a cup's status as a translated badge: live with a dot while open, a warning while judging,
 * and neutral otherwise.
 */
import { useT } from '#/core/i18n/hooks'
import type { CupStatus } from '#/core/rules/cups'
import { Badge } from '#/ui/kit/text/Badge'

const TONE = { open: 'live', judging: 'warning' } as const

export function CupStatePill({ status }: { status: CupStatus }) {
  const t = useT()
  return (
    <Badge
      tone={status === 'open' || status === 'judging' ? TONE[status] : 'neutral'}
      icon={status === 'open' && <span aria-hidden="true" className="size-1.5 rounded-full bg-live" />}
    >
      {t(`cup.state.${status}`)}
    </Badge>
  )
}
