import { ProgressRing } from '#/account/setup/ProgressRing'
import { useProfileChecklist } from '#/account/setup/profileChecklist'
import { useNum, useT } from '#/core/i18n/hooks'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { MeRow } from './MeRow'
import { useIsAccountRead } from './useIsAccountRead'

/** How complete the profile is. Disappears once everything is done. */
export function CompletionCard() {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const items = useProfileChecklist()
  const isKnown = useIsAccountRead()
  const left = items.filter(({ done }) => !done).length
  if (!left || !isKnown) return null
  const isInReview = left === 1 && items.some(({ pending }) => pending)
  return (
    <MeRow
      lead={
        <ProgressRing pct={(1 - left / items.length) * 100} tint="var(--kv-love)">
          <VerifiedBadge size={22} label={t('around.photoVerified')} />
        </ProgressRing>
      }
      title={t('me.complete')}
      hint={isInReview ? t('complete.pending') : t('me.complete.left', { n: num(left) })}
      onOpen={() => navigate('/complete')}
    />
  )
}
