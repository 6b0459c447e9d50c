import { useT } from '#/core/i18n/hooks'
import { SafeShield } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { useBlockedLoaded, useBlockedPeople } from './blockedPeople'

/** Shown in place of an empty list of blocked people. It is empty because there are none or because it couldn't be loaded. */
export function NobodyBlocked() {
  const t = useT()
  const { failed, load } = useBlockedPeople()
  const isKnown = useBlockedLoaded()
  if (!isKnown) return failed ? <OfflineState onRetry={() => load(true)} /> : <ListSkeleton rows={2} faces />
  return <EmptyState drawing={<SafeShield />} title={t('privacy.blocked.none')} text={t('privacy.blocked.none.sub')} />
}
