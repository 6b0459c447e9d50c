import { Target } from 'lucide-react'
import { useNavigate } from 'react-router'
import { ProgressRing } from '#/account/setup/ProgressRing'
import { useT } from '#/ui/i18n/hooks'
import { MeRow } from './MeRow'

/** The way to the day's missions. */
export function MissionsCard() {
  const t = useT()
  const navigate = useNavigate()
  return (
    <MeRow
      lead={
        <ProgressRing pct={0} tint="var(--kv-brand)">
          <Target size={22} aria-hidden="true" />
        </ProgressRing>
      }
      title={t('missions.title')}
      onOpen={() => navigate('/missions')}
    />
  )
}
