import { Target } from 'lucide-react'
import { ProgressRing } from '#/account/setup/ProgressRing'
import { useNum, useT } from '#/core/i18n/hooks'
import { useHasSession } from '#/core/session/tokens'
import { useMissionsStore } from '#/rewards/missions/missionsStore'
import { useTodaysMissions } from '#/rewards/missions/todaysMissions'
import { RewardChips } from '#/rewards/RewardChips'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { MeRow } from './MeRow'

/** The progress of today's missions and their shared reward. Opens the missions. */
export function MissionsCard() {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const hasAccount = useHasSession()
  const { missions, done, chest } = useTodaysMissions()
  const left = missions.length - done
  /** Until the server has answered, the missions done on another phone are missing. */
  const isKnown = useMissionsStore(({ live }) => live) || !hasAccount
  return (
    <MeRow
      lead={
        <ProgressRing pct={missions.length ? (done / missions.length) * 100 : 0} tint="var(--kv-brand)">
          <Target size={22} aria-hidden="true" />
        </ProgressRing>
      }
      title={t('missions.title')}
      hint={isKnown && (left > 0 ? t('me.missions.left', { n: num(left) }) : t('me.missions.done'))}
      value={<RewardChips rewards={chest} max={2} size={18} />}
      onOpen={() => navigate('/missions')}
    />
  )
}
