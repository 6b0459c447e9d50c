import { ShieldAlert, ShieldCheck } from 'lucide-react'
import type { Sanction } from '#/core/access/accountStore'
import { usePick, useT } from '#/core/i18n/hooks'
import { useWhen } from '#/core/text/useWhen'
import { canAppeal } from './notices'
import { RecordRow, RowButton } from './RecordRow'
import { sanctionReasonKey, sanctionScopeKey } from './sanctionTexts'

interface SanctionRowProps {
  sanction: Sanction
  past?: boolean
  onAppeal?: () => void
}

export function SanctionRow({ sanction, past = false, onAppeal }: SanctionRowProps) {
  const t = useT()
  const pick = usePick()
  const when = useWhen()
  const { scope, reason, reasonText, endsAt, revokedAt, appeal } = sanction

  function stateText(): string {
    if (revokedAt) return t('account.status.lifted')
    if (past) return t('account.status.ended')
    return endsAt === null ? t('account.status.forever') : t('account.status.until', { until: when(endsAt) })
  }

  return (
    <RecordRow
      icon={past ? <ShieldCheck size={19} /> : <ShieldAlert size={19} />}
      tone={past ? 'neutral' : 'warning'}
      title={t(sanctionScopeKey(scope))}
      line={`${t(sanctionReasonKey(reason))} · ${stateText()}`}
      text={reasonText && pick(reasonText)}
    >
      {appeal && <p className="small text-ink-muted">{t(`sanction.appeal.${appeal.status}`)}</p>}
      {onAppeal && canAppeal(sanction) && <RowButton onClick={onAppeal}>{t('sanction.appeal')}</RowButton>}
    </RecordRow>
  )
}
