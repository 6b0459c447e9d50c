import { useEffect, useEffectEvent, useState } from 'react'
import { useLocation, useSearchParams } from 'react-router'
import { noticeHistory } from '#/core/access/accountNotices'
import { activeSanctions, useAccountStore } from '#/core/access/accountStore'
import { useServerNow } from '#/core/clock/useNow'
import { useT } from '#/core/i18n/hooks'
import { useOnline } from '#/core/net/connection/reachability'
import { useLoad } from '#/core/net/reading/useLoad'
import { refreshAccount } from '#/core/session/resync'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { SafeShield } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Screen } from '#/ui/kit/screens/Screen'
import { useReplace } from '#/ui/navigation/navigation'
import { AppealSheet, type AppealSubject } from './AppealSheet'
import { NoticeRow } from './NoticeRow'
import { canAppeal, canReplyToNotice } from './notices'
import { SanctionRow } from './SanctionRow'

/** The subject of the form that the address opens: `?appeal=` contains the id of a sanction, `?reply=` that of a notice. */
function findAppealSubject(query: URLSearchParams): AppealSubject | null {
  const { sanctions, notices } = useAccountStore.getState()
  const appealed = Number(query.get('appeal'))
  if (appealed) {
    const sanction = sanctions.find(({ id }) => id === appealed)
    return sanction && canAppeal(sanction) ? { sanction } : null
  }
  const notice = notices.find(({ id }) => String(id) === query.get('reply'))
  return notice && canReplyToNotice(notice) ? { notice } : null
}

/** The moderators' decisions and messages about this account. The user can respond to them here. */
export function AccountStatusScreen() {
  const t = useT()
  const online = useOnline()
  const { isLoading, failed, reload } = useLoad(refreshAccount, [])
  const { sanctions, notices, seen } = useAccountStore()
  const [subject, setSubject] = useState<AppealSubject | null>(null)
  const now = useServerNow(sanctions.length > 0)

  const [query] = useSearchParams()
  const { pathname } = useLocation()
  const replace = useReplace()
  const openLinkedAppeal = useEffectEvent(() => setSubject(findAppealSubject(query)))
  const hasAppeal = query.has('appeal') || query.has('reply')
  useEffect(() => {
    if (hasAppeal && replace(pathname)) openLinkedAppeal()
  }, [hasAppeal, pathname, replace])

  useEffect(() => {
    const unseen = notices.filter(({ seenAt }) => !seenAt).map(({ id }) => id)
    if (unseen.length) seen(unseen)
  }, [notices, seen])

  const active = activeSanctions(sanctions, now)
  const past = sanctions.filter((sanction) => !active.includes(sanction)).sort((a, b) => b.startsAt - a.startsAt)
  const history = noticeHistory(notices)
  const open = history.filter(({ clearedAt }) => !clearedAt)
  const cleared = history.filter(({ clearedAt }) => clearedAt)
  return (
    <Screen title={t('account.status')}>
      {!sanctions.length &&
        !history.length &&
        // Offline, there may be new decisions that haven't been loaded.
        (failed || !online ? (
          <OfflineState onRetry={reload} />
        ) : isLoading ? (
          <ListSkeleton />
        ) : (
          <EmptyState drawing={<SafeShield />} title={t('account.status.clean')} />
        ))}
      {active.length > 0 && (
        <ListGroup title={t('account.status.active')}>
          {active.map((sanction) => (
            <SanctionRow key={sanction.id} sanction={sanction} onAppeal={() => setSubject({ sanction })} />
          ))}
        </ListGroup>
      )}
      {open.length > 0 && (
        <ListGroup title={t('account.status.notices')}>
          {open.map((notice) => (
            <NoticeRow key={notice.id} notice={notice} onReply={() => setSubject({ notice })} />
          ))}
        </ListGroup>
      )}
      {past.length + cleared.length > 0 && (
        <ListGroup title={t('account.status.past')}>
          {past.map((sanction) => (
            <SanctionRow key={sanction.id} sanction={sanction} past />
          ))}
          {cleared.map((notice) => (
            <NoticeRow key={notice.id} notice={notice} />
          ))}
        </ListGroup>
      )}
      <AppealSheet subject={subject} onClose={() => setSubject(null)} />
    </Screen>
  )
}
