import { useT } from '#/ui/i18n/hooks'
import { NothingFound } from './drawings'
import { EmptyState } from './EmptyState'
import { OfflineState } from './OfflineState'
import { Screen } from './Screen'

interface GoneScreenProps {
  /** What isn't there any more. */
  title: string
  /** In place of leaving the screen. */
  onBack?: () => void
  /** Where one can go on, where that isn't back. */
  action?: { label: string; onPress: () => void }
  /** Nobody knows whether it is there: without a network, it may be. */
  onRetry?: () => unknown
}

/** In the place of what a notice, a link or a push has led to: it never leads back without a word. */
export function GoneScreen({ title, onBack, action, onRetry }: GoneScreenProps) {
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
