/*
 * Shows a placeholder card until the store reports the cups as lost, then an offline notice whose
 * retry button requests them again.
 */
import { useT } from '#/core/i18n/hooks'
import { Bone, Bones } from '#/ui/kit/screens/Bones'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { syncCups } from '../competitionApi'
import { useCompetitions } from '../competitionsStore'

/** Shown while the cups are loading, and after a failure. */
export function CupsUnavailable() {
  const t = useT()
  const isOffline = useCompetitions(({ cupsLost }) => cupsLost)
  if (isOffline) return <OfflineState onRetry={syncCups} />
  return (
    <Bones label={t('tour.cups')}>
      <Bone className="mt-5 h-80 rounded-card" />
    </Bones>
  )
}
