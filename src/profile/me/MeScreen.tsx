import { Crown, Sparkles } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { useFlavor } from '#/core/access/flavor'
import { useNow } from '#/core/clock/useNow'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { refreshMe } from '#/core/session/resync'
import { HOUR } from '#/lib/time'
import { usePeopleListsStore } from '#/people/peopleListsStore'
import { type OpenedPeople, PeopleListsSheet } from '#/profile/people/PeopleListsSheet'
import { useViewsSheetStore } from '#/profile/people/viewsSheetStore'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { syncBadges } from '#/rewards/badges/badgeSync'
import { openInviteSheet } from '#/rewards/invites/inviteSheetStore'
import { syncMissions } from '#/rewards/missions/missionsApi'
import { useWalletStore } from '#/rewards/walletStore'
import { Rise } from '#/ui/kit/animation/Rise'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { PullRefresh } from '#/ui/kit/scrolling/PullRefresh'
import { useScrollProgress } from '#/ui/kit/scrolling/useScrollProgress'
import { useReplace } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useEndOnVisit } from '#/ui/navigation/visits'
import { BadgesGiftsCard } from './BadgesGiftsCard'
import { BirthdayCard } from './BirthdayCard'
import { CompletionCard } from './CompletionCard'
import { FriendBirthdays } from './FriendBirthdays'
import { GuestCard } from './GuestCard'
import { InviteFriendsCard } from './InviteFriendsCard'
import { MeHeader } from './MeHeader'
import { MeRow } from './MeRow'
import { MeStats } from './MeStats'
import { MissionsCard } from './MissionsCard'
import { MyPostsCard } from './MyPostsCard'
import { ProfileHeader } from './ProfileHeader'
import './me.css'

/** The tab with the user's own profile. */
export function MeScreen({ active }: { active: boolean }) {
  const t = useT()
  const navigate = useNavigate()
  const { around, social } = useFlavor()
  const gold = useWalletStore((wallet) => wallet.gold)
  const [list, setList] = useState<OpenedPeople | null>(null)
  // For cards that depend on the date.
  const now = useNow(active && HOUR / 2)
  const page = useRef<HTMLDivElement>(null)
  const [under, setUnder] = useState(false)
  useScrollProgress(page, 96, '--kv-me-p', setUnder)
  usePeopleListLink(active, list, setList)
  useInviteSheetLink()
  useLoad(active && (() => usePeopleListsStore.getState().loadAll()), [], { refreshes: true })
  // No event tells of progress on another phone.
  useLoad(active && syncMissions, [], { refreshes: true })
  useLoad(active && syncBadges, [], { refreshes: true })

  return (
    <div ref={page} className="relative mx-auto flex min-h-full max-w-[448px] flex-col px-4">
      <span aria-hidden="true" className="me-sky -inset-x-4" />
      <PullRefresh onRefresh={refreshMe} />
      <MeHeader under={under} />
      <ProfileHeader active={active} />
      <Rise className="relative flex flex-col gap-2.5">
        <GuestCard />
        <MeStats onOpen={setList} />
        {social && <MyPostsCard active={active} />}
        <BirthdayCard now={now} />
        <FriendBirthdays now={now} active={active} />
        <MissionsCard />
        {around && <CompletionCard />}
        {gold && (
          <MeRow
            lead={
              <IconTile tone="gold" className="size-11 rounded-2xl">
                <Crown size={22} />
              </IconTile>
            }
            title={t('me.gold.on')}
            hint={t(around ? 'me.gold.onSub' : 'me.gold.play.onSub')}
            value={t('me.manage')}
            onOpen={() => navigate('/settings/gold')}
          />
        )}
        <BadgesGiftsCard />
        <MeRow
          lead={
            <IconTile className="size-11 rounded-2xl">
              <Sparkles size={22} />
            </IconTile>
          }
          title={t('style.title')}
          hint={t('style.me.sub')}
          onOpen={() => navigate('/style')}
        />
        <InviteFriendsCard />
        <AdSlot slot="me.footer" />
      </Rise>
      <PeopleListsSheet kind={list} onKind={setList} onClose={() => setList(null)} />
    </div>
  )
}

/** Links and notifications open the invitation sheet with `?sheet=invite`. */
function useInviteSheetLink(): void {
  const { pathname, search } = useLocation()
  const replace = useReplace()
  const isRequested = pathname === '/me' && new URLSearchParams(search).get('sheet') === 'invite'
  useEffect(() => {
    if (isRequested && replace('/me')) openInviteSheet()
  }, [isRequested, replace])
}

const LINKED = ['views', 'likes', 'followers'] as const

/** Links and notifications open a list of people. While the one of views shows, new views aren't announced. */
function usePeopleListLink(active: boolean, list: OpenedPeople | null, open: (kind: OpenedPeople | null) => void): void {
  const { pathname, search } = useLocation()
  const replace = useReplace()
  const { around } = useFlavor()
  const { want, taken, setOpen } = useViewsSheetStore()
  const sheet = new URLSearchParams(search).get('sheet')
  const linked = pathname === '/me' && LINKED.find((kind) => kind === sheet)
  // Closes a list that was left open when the user returns anew, unless the address opens another one.
  useEndOnVisit(active, () => linked || open(null))
  useEffect(() => {
    if (!want && !linked) return
    if (linked && !replace('/me')) return
    taken()
    if (around || linked === 'followers') open(linked || 'views')
  }, [want, linked, around, taken, open, replace])
  useEffect(() => {
    setOpen(active && list === 'views')
    return () => setOpen(false)
  }, [active, list, setOpen])
}
