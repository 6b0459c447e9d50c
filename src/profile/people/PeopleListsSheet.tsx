import { Eye, Heart, type LucideIcon, Users } from 'lucide-react'
import { useState } from 'react'
import { useCounts } from '#/account/countsStore'
import { useFlavor } from '#/core/access/flavor'
import { useNow } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useCount, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { useHasSession } from '#/core/session/tokens'
import { MINUTE } from '#/lib/time'
import { useMessages } from '#/messages/store/messagesStore'
import { useIsBlocked } from '#/people/blocked'
import { useFollowStore } from '#/people/followStore'
import { useLikesStore } from '#/people/likesStore'
import { useSamplePeople } from '#/people/loadSamplePeople'
import { type PeopleListKind, usePeopleList, usePeopleListsStore } from '#/people/peopleListsStore'
import type { Person } from '#/people/person'
import { openPersonSheet, useIsPersonSheetHere } from '#/people/personSheetStore'
import { samplePeopleList } from '#/people/samplePeopleList'
import { CrownArt } from '#/rewards/CrownArt'
import { useWalletStore } from '#/rewards/walletStore'
import { Chip } from '#/ui/kit/buttons/Chip'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { InfiniteSentinel } from '#/ui/kit/lists/InfiniteSentinel'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { LongList } from '#/ui/kit/lists/LongList'
import { QuietCity } from '#/ui/kit/pictures/drawings'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import type { Tone } from '#/ui/kit/tones'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { type FollowFacet, FollowVenn } from './FollowVenn'
import { HiddenRow, PersonListRow } from './PersonListRow'

export type PeopleSheetKind = 'views' | 'likes' | 'friends'
/** `followers`: the part of the list of friends that a notification about several followers opens. */
export type OpenedPeople = PeopleSheetKind | 'followers'

const TABS: Record<PeopleSheetKind, { Icon: LucideIcon; tone: Tone }> = {
  views: { Icon: Eye, tone: 'info' },
  likes: { Icon: Heart, tone: 'love' },
  friends: { Icon: Users, tone: 'live' },
}
const KINDS = Object.keys(TABS) as PeopleSheetKind[]

/** Views and likes belong to the people features, which not every version of the app has. */
export const usePeopleSheetKinds = (): readonly PeopleSheetKind[] => (useFlavor().around ? KINDS : ['friends'])

/** Without gold, the lists of views and likes show only this many people, and not who they are. */
export const PEOPLE_PREVIEW_COUNT = 6

interface PeopleListsSheetProps {
  /** The sheet is open while this is set. */
  kind: OpenedPeople | null
  onKind: (kind: PeopleSheetKind) => void
  onClose: () => void
}

/** The people behind the user's counts. The sheet makes way for a person's sheet, and returns when that closes. */
export function PeopleListsSheet({ kind, onKind, onClose }: PeopleListsSheetProps) {
  const t = useT()
  const kinds = usePeopleSheetKinds()
  const counts = useCounts()
  const { viewsToday = 0 } = counts
  const [shown, setShown] = useState<PeopleSheetKind>('views')
  const [facet, setFacet] = useState<FollowFacet>('friends')
  /** Null until there are views: at the start, their count may still be loading. */
  const [today, setToday] = useState<boolean | null>(null)
  const [last, setLast] = useState(kind)
  if (kind !== last) {
    setLast(kind)
    if (kind) setShown(kind === 'followers' ? 'friends' : kind)
    if (kind === 'friends' || kind === 'followers') setFacet(kind)
    if (kind === 'views') setToday(null)
  }
  // After midnight, the views that a notification told of aren't today's any more.
  if (today === null && counts.views) setToday(viewsToday > 0)
  const list: PeopleListKind = shown === 'friends' ? facet : shown === 'likes' ? 'likes' : today === false ? 'views' : 'views_today'

  return (
    <Sheet open={kind !== null} aside={useIsPersonSheetHere()} onClose={onClose} size={1} tone="grouped" title={t(`people.${shown}.title`)}>
      <div className="flex flex-col gap-4">
        {kinds.length > 1 && (
          <div role="tablist" className="flex">
            {kinds.map((tab) => (
              <PeopleTab
                key={tab}
                kind={tab}
                on={tab === shown}
                count={tab === 'views' ? viewsToday : counts[tab]}
                onPick={() => onKind(tab)}
              />
            ))}
          </div>
        )}
        {shown === 'views' && <ViewScope today={today !== false} onToday={setToday} />}
        {shown === 'friends' && <FollowVenn counts={counts} facet={facet} onFacet={setFacet} />}
        <People key={list} list={list} isOpen={kind !== null} />
      </div>
    </Sheet>
  )
}

interface PeopleTabProps {
  kind: PeopleSheetKind
  on: boolean
  count: number
  onPick: () => void
}

function PeopleTab({ kind, on, count, onPick }: PeopleTabProps) {
  const t = useT()
  const short = useCount()
  const { Icon, tone } = TABS[kind]
  return (
    <PlainButton
      role="tab"
      aria-selected={on}
      className={cn(
        'grid flex-1 justify-items-center rounded-card py-2 transition duration-200 ease-kv',
        on ? 'bg-surface shadow-elev-1' : 'opacity-70',
      )}
      onClick={() => {
        if (on) return
        haptic('select')
        onPick()
      }}
    >
      <IconTile tone={tone} className="size-9 rounded-full">
        <Icon size={18} />
      </IconTile>
      <b className="h2 tabular-nums">{short(count)}</b>
      <span className="tiny text-ink-muted">{t(`me.stat.${kind}`)}</span>
    </PlainButton>
  )
}

function ViewScope({ today, onToday }: { today: boolean; onToday: (today: boolean) => void }) {
  const t = useT()
  const count = useCount()
  const { views, viewsToday = 0 } = useCounts()
  return (
    <div className="flex justify-center gap-2">
      <Chip active={today} onClick={() => onToday(true)}>
        {t('viewers.scope.today')} {count(viewsToday)}
      </Chip>
      <Chip active={!today} onClick={() => onToday(false)}>
        {t('viewers.scope.all')} {count(views)}
      </Chip>
    </div>
  )
}

const TEXTS = {
  views_today: 'people.viewsToday',
  views: 'people.views',
  likes: 'people.likes',
  friends: 'people.friends',
  followers: 'people.followers',
  following: 'people.following',
} as const

/** Explains that gold shows who the hidden people are. */
function HiddenWhy({ someShown }: { someShown: boolean }) {
  const t = useT()
  const navigate = useNavigate()
  return (
    <Card className="mb-3 bg-gold-soft inset-ring inset-ring-gold-metal/40">
      <ListRow
        lead={<CrownArt size={40} />}
        title={t(someShown ? 'people.hidden.others' : 'people.hidden')}
        hint={t('people.hidden.sub')}
        wrap
        onClick={() => navigate('/settings/gold')}
      />
    </Card>
  )
}

/** The loaded people of a list; without an account, sample people. */
function usePeopleOf(list: PeopleListKind): readonly Person[] {
  const live = useHasSession()
  const { people } = usePeopleList(list)
  const samples = useSamplePeople()
  const { following, followers } = useFollowStore()
  const counts = useCounts()
  const now = useNow(!live && MINUTE)
  const count = list === 'views_today' ? (counts.viewsToday ?? 0) : counts[list]
  const isBlocked = useIsBlocked()
  return live ? people : samplePeopleList(list, samples, { following, followers, count, now }).filter(({ id }) => !isBlocked(id))
}

/** People whom the user has liked or has a conversation with. The conversations include matches made on another phone. */
function useMetPeople(): ReadonlySet<number> {
  const liked = useLikesStore(({ ids }) => ids)
  const threads = useMessages((messages) => messages.threads)
  return new Set([...liked, ...threads.map(({ person }) => person.id)])
}

function People({ list, isOpen }: { list: PeopleListKind; isOpen: boolean }) {
  const t = useT()
  const short = useCount()
  const counts = useCounts()
  const gold = useWalletStore((wallet) => wallet.gold)
  const { faces = [], cursor, loading, failed, at } = usePeopleList(list)
  const seen = usePeopleOf(list)
  // Without gold, the server sends only faces.
  const isFaceless = gold && !seen.length && faces.length > 0
  // A guest may get their account while the sheet is open.
  const live = useHasSession()
  const { isLoading } = useLoad(isOpen && (() => usePeopleListsStore.getState().load(list, isFaceless)), [list, gold, live])

  const met = useMetPeople()
  const isOpenToAll = gold || list === 'friends' || list === 'followers' || list === 'following'
  /** Without gold, only people whom the user likes too, because they already know each other. */
  const shown = isOpenToAll ? seen : list === 'likes' ? seen.filter(({ id }) => met.has(id)) : []
  const secret = seen.filter((person) => !shown.includes(person))
  const count = list === 'views_today' ? (counts.viewsToday ?? 0) : counts[list]
  const hidden = isOpenToAll
    ? []
    : (seen.length ? secret.map(({ photos, fallback, visit }) => ({ src: photos[0] ?? null, avatar: fallback, ...visit })) : faces)
        .slice(0, PEOPLE_PREVIEW_COUNT)
        // biome-ignore lint/suspicious/noArrayIndexKey: hidden people have no ids
        .map((face, k) => <HiddenRow key={k} face={face} place={k} />)
  const text = TEXTS[list]

  const isThere = shown.length + hidden.length > 0
  if (!isThere && live && !failed && (at === null || isLoading || (loading && !at))) return <ListSkeleton rows={4} />
  if (!isThere && failed) return <OfflineState onRetry={() => usePeopleListsStore.getState().load(list, true)} />
  if (!isThere) {
    const hint = (list === 'likes' || list === 'friends') && t(`people.${list}.empty.sub`)
    return <EmptyState small drawing={<QuietCity />} title={t(`${text}.empty`)} text={hint} className="pt-8" />
  }
  return (
    <section>
      <p className="small mb-2 px-1 text-ink-muted">{t(`${text}.lead`, { n: short(count) })}</p>
      {shown.length > 0 && (
        <Card className="mb-3 divide-y divide-line overflow-hidden">
          <LongList items={shown} rowHeight={62} className="divide-y divide-line">
            {(person) => <PersonListRow key={person.id} person={person} onOpen={() => openPersonSheet(person)} />}
          </LongList>
        </Card>
      )}
      {hidden.length > 0 && (
        <>
          <HiddenWhy someShown={shown.length > 0} />
          <Card className="divide-y divide-line overflow-hidden">{hidden}</Card>
        </>
      )}
      {(isOpenToAll || (shown.length > 0 && hidden.length < PEOPLE_PREVIEW_COUNT)) && cursor && (
        <InfiniteSentinel loading={loading} onMore={() => usePeopleListsStore.getState().more(list)} />
      )}
    </section>
  )
}
