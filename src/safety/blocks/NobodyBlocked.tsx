import { useT } from '#/ui/i18n/hooks'
import { SafeShield } from '#/ui/kit/drawings'
import { EmptyState } from '#/ui/kit/EmptyState'
import { ListBones } from '#/ui/kit/ListBones'
import { OfflineState } from '#/ui/kit/OfflineState'
import { useBlockedPeople } from './blockedPeople'

/** Stands where the blocked people would be listed: there are none, or nobody could say. */
export function NobodyBlocked() {
  const t = useT()
  const { at, failed, load } = useBlockedPeople()
  if (at === null) return failed ? <OfflineState onRetry={() => load(true)} /> : <ListBones rows={2} faces />
  return <EmptyState drawing={<SafeShield />} title={t('privacy.blocked.none')} text={t('privacy.blocked.none.sub')} />
}
