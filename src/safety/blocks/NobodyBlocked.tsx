import { useT } from '#/ui/i18n/hooks'
import { SafeShield } from '#/ui/kit/drawings'
import { EmptyState } from '#/ui/kit/EmptyState'
import { OfflineState } from '#/ui/kit/OfflineState'
import { useBlockedPeople } from './blockedPeople'

/** Stands where the blocked people would be listed: there are none, or nobody could say. */
export function NobodyBlocked() {
  const t = useT()
  const { at, failed, load } = useBlockedPeople()
  if (failed && at === null) return <OfflineState onRetry={() => load(true)} />
  return <EmptyState drawing={<SafeShield />} title={t('privacy.blocked.none')} text={t('privacy.blocked.none.sub')} />
}
