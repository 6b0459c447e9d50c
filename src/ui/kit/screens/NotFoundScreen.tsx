import { useT } from '#/core/i18n/hooks'
import { NothingFound } from '../pictures/drawings'
import { EmptyState } from './EmptyState'
import { OfflineState } from './OfflineState'
import { Screen } from './Screen'

interface GoneScreenProps {
  /** Says what no longer exists. */
  title: string
  /** Replaces the default action of the back button. */
  onBack?: () => void
  /** A button that leads somewhere else than back. */
  action?: { label: string; onPress: () => void }
  /** Set if the content may still exist but couldn't be loaded. */
  onRetry?: () => unknown
}

/** Shown if a notification or link leads to content that no longer exists. Never navigate back silently instead. */
export function NotFoundScreen({ title, onBack, action, onRetry }: GoneScreenProps) {
  const t = useT()
  const back = onBack && { label: t('common.back'), onPress: onBack }
  return (
    <Screen onBack={onBack}>
      {onRetry ? (
        <OfflineState onRetry={onRetry} className="my-auto" />
      ) : (
        <EmptyState drawing={<NothingFound />} title={title} action={action ?? back} />
      )}
    </Screen>
  )
}
