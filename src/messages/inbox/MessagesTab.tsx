import { Archive, Moon, UserPlus } from 'lucide-react'
import { useDeferredValue, useEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { useShallow } from 'zustand/react/shallow'
import { flavorHome, useFlavor } from '#/core/access/flavor'
import { useNow } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { InviteToGameSheet } from '#/games/platform/rooms/InviteToGameSheet'
import { MINUTE } from '#/lib/time'
import { whenIdle } from '#/lib/whenIdle'
import type { ChatThread } from '#/messages/records'
import { newMatches, useSeenMatches } from '#/messages/store/list/newMatches'
import { refreshThreads, renewThreads } from '#/messages/store/list/sync'
import { useMessages } from '#/messages/store/messagesStore'
import { threadById } from '#/messages/store/threads'
import { offerNotifications } from '#/notifications/askPermission'
import { useFollowStore } from '#/people/followStore'
import { useFriendBirthdays } from '#/people/friendBirthdays'
import { useLikesStore } from '#/people/likesStore'
import type { Person } from '#/people/person'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { LongList } from '#/ui/kit/lists/LongList'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { NothingFound } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { PullRefresh } from '#/ui/kit/scrolling/PullRefresh'
import { useScrollProgress } from '#/ui/kit/scrolling/useScrollProgress'
import { useConfirm } from '#/ui/kit/sheets/useConfirm'
import { useBackClose } from '#/ui/navigation/backStack'
import { useOverlayActivity } from '#/ui/navigation/interruptions/whenFree'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useEndOnVisit } from '#/ui/navigation/visits'
import { FoldingSection } from './FoldingSection'
import { FreshStrip } from './FreshStrip'
import { type FoundThread, useFoundThreads } from './findThreads'
import { InboxHeader } from './InboxHeader'
import { InboxEmpty, InboxSkeleton } from './InboxStates'
import { InviteNudge } from './InviteNudge'
import { AskedRequests, RequestsCard, RequestsSheet } from './Requests'
import { SelectionBar } from './SelectionBar'
import { isWaiting, sortThreads } from './sortThreads'
import { ThreadRow } from './ThreadRow'
import { usePicking } from './usePicking'

/** How many conversations come before the ad. */
const BEFORE_AD = 4
const ROW_PX = 76
const ROWS = 'flex flex-col gap-1'

const { readMany, archiveMany, muteMany, clearMany } = useMessages.getState()
const loadThread = () => void import('#/messages/thread/ThreadRoute')

/** The inbox. Friends who are waiting for a reply come first, and quiet conversations are folded away. */
export function MessagesTab({ active }: { active: boolean }) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const flavor = useFlavor()
  const newest = useMessages((state) => state.threads)
  const settled = useDeferredValue(newest)
  // While the inbox is behind another page or a match, new messages must not delay anything there.
  const threads = active ? newest : settled
  const state = useMessages((messages) => messages.inbox)
  const hasList = useMessages((messages) => messages.hasList)
  const now = useNow(active && MINUTE)

  /** Null while the search is closed. */
  const [query, setQuery] = useState<string | null>(null)
  const [requestsOpen, setRequestsOpen] = useState(false)
  const [playWith, setPlayWith] = useState<Person | null>(null)
  const [ask, question] = useConfirm()
  const page = useRef<HTMLDivElement>(null)
  useScrollProgress(page, 56, '--kv-msg-p')
  useFirstQuestions(active)
  // Preloads the conversation screen, so that even the first conversation opens at once.
  useEffect(() => (active ? whenIdle(loadThread) : undefined), [active])

  // biome-ignore lint/correctness/useExhaustiveDependencies: `now` changes every minute
  useEffect(() => {
    if (active) renewThreads()
  }, [active, now])

  const { ids: seen, opened } = useSeenMatches()
  // Only people with unread messages matter. Otherwise, each like in the deck would sort and render the inbox again.
  const senders = threads.flatMap((thread) => (isWaiting(thread) ? thread.person.id : []))
  const following = useFollowStore(useShallow((follows) => senders.filter((id) => follows.following.includes(id))))
  const liked = useLikesStore(useShallow((likes) => senders.filter((id) => likes.ids.includes(id))))
  const { main, quiet, fresh, archived, requests } = sortThreads(threads, now, opened, new Set([...following, ...liked]))
  // The channel takes no replies.
  const waiting = main.filter((thread) => isWaiting(thread) && !thread.official).length
  const isAllRead = !threads.some(({ unread, request, blocked }) => unread > 0 && !request && !blocked)
  const unseen = newMatches(fresh, seen).map(({ id }) => id)
  // New people are at the top when the user opens the inbox, and still there after a look at a conversation. A new person who arrives in
  // the meantime doesn't move any row.
  const [met, setMet] = useState(unseen)
  const isEmpty = !threads.length
  const [wasEmpty, setWasEmpty] = useState(isEmpty)
  // When the first conversations arrive after a start, there are no rows yet that could move.
  if (wasEmpty !== isEmpty) {
    setWasEmpty(isEmpty)
    setMet(unseen)
  }
  const isAway = !useLocation().pathname.startsWith('/messages')
  const topIds = new Set(isAway ? unseen : [...met, ...unseen])
  const newPeople = fresh.filter(({ id }) => topIds.has(id))
  const newIds = newPeople.map(({ id }) => id)
  if (!active && met.join() !== newIds.join()) setMet(newIds)
  const raised = met.length > 0
  const picks = usePicking(main)
  useOverlayActivity(picks.on ? 'hold' : null)
  useBackClose(picks.on, () => {
    haptic('select')
    picks.endPicking()
  })
  const closeSearch = () => setQuery(null)
  useBackClose(query !== null, closeSearch)
  useEndOnVisit(active, closeSearch)

  const found = useFoundThreads(threads, useDeferredValue(query ?? ''))

  const openThread = (id: number) => navigate(`/messages/${id}`)
  const openGameMenu = (id: number) => setPlayWith(threadById(id)?.person ?? null)
  const openFound = (id: number) => {
    const at = found?.threads.find(({ thread }) => thread.id === id)?.message?.id
    navigate(`/messages/${id}`, { state: { at } })
  }
  const renderFound = ({ thread, message }: FoundThread, before: FoundThread | undefined) => (
    <ThreadRow key={thread.id} thread={thread} found={message} now={now} onOpen={openFound} lined={before && !before.thread.unread} />
  )
  const renderRow = (thread: ChatThread, before: ChatThread | undefined) => (
    <ThreadRow key={thread.id} thread={thread} now={now} onOpen={openThread} lined={before && !before.unread} />
  )
  const renderQuietRow = (thread: ChatThread, before: ChatThread | undefined) => (
    <ThreadRow key={thread.id} thread={thread} now={now} onOpen={openThread} onPlay={openGameMenu} lined={before && !before.unread} />
  )
  const renderMainRow = (thread: ChatThread, before: ChatThread | undefined) => (
    <ThreadRow
      key={thread.id}
      thread={thread}
      now={now}
      onOpen={openThread}
      onPick={picks.toggle}
      picking={picks.on}
      picked={picks.ids.includes(thread.id)}
      lined={before && !before.unread && !picks.ids.includes(before.id)}
    />
  )

  async function deletePicked(): Promise<void> {
    const ids = picks.ids
    const text = t('msg.pick.deleteBody', { n: num(ids.length) })
    if (!(await ask({ title: t('msg.pick.delete'), text, confirm: t('msg.pick.delete'), danger: true }))) return
    haptic('warning')
    clearMany(ids)
    picks.endPicking()
  }

  const hasFresh = flavor.around && fresh.length > 0
  const people = [...newPeople, ...fresh.filter(({ id }) => !topIds.has(id))]
  const freshSection = hasFresh && (
    <FoldingSection
      icon={<UserPlus size={19} />}
      tone="love"
      title={t('msg.fresh.title')}
      hint={newPeople.length ? t('msg.fresh.hint', { n: num(newPeople.length) }) : num(fresh.length)}
      faces={people.slice(0, 3).map(({ person }) => person)}
      opens={raised || !main.length}
    >
      <FreshStrip threads={people} newCount={newPeople.length} active={active} onOpen={openThread} onPlay={openGameMenu} />
    </FoldingSection>
  )

  const renderBody = () => {
    if (found)
      return (
        <section aria-live="polite">
          <SectionHeader
            title={t('msg.search.results')}
            hint={found.threads.length ? t('msg.search.count', { n: num(found.threads.length) }) : undefined}
          />
          <LongList items={found.threads} rowHeight={ROW_PX} className={ROWS}>
            {renderFound}
          </LongList>
          {found.isDone && !found.threads.length && (
            <EmptyState drawing={<NothingFound />} title={t('msg.search.none')} text={t('msg.search.none.sub')} />
          )}
        </section>
      )
    if (!threads.length && state === 'loading') return <InboxSkeleton />
    if (!threads.length && state === 'failed') return <OfflineState className="flex-1 justify-center" onRetry={refreshThreads} />
    const hasRequests = flavor.chat === 'open' && requests.length > 0
    if (!main.length && !quiet.length && !archived.length && !hasFresh && !hasRequests)
      return <InboxEmpty onGo={() => navigate(flavorHome(flavor))} />

    return (
      <>
        {flavor.chat === 'open' && <RequestsCard threads={requests} onOpen={() => setRequestsOpen(true)} />}
        {raised && freshSection}
        {main.length > 0 && (
          <section aria-label={t('msg.all.title')}>
            <div className={ROWS}>
              {main.slice(0, BEFORE_AD).map((thread, k) => renderMainRow(thread, main[k - 1]))}
              {main.length >= BEFORE_AD && <AdSlot slot="messages.list.inline" />}
              <LongList items={main.slice(BEFORE_AD)} rowHeight={ROW_PX} className={ROWS}>
                {renderMainRow}
              </LongList>
            </div>
          </section>
        )}
        {quiet.length > 0 && (
          <FoldingSection
            icon={<Moon size={19} />}
            tone="info"
            title={t('msg.quiet.title')}
            hint={t('msg.quiet.sub', { n: num(quiet.length) })}
            opens={main.every(({ official, support }) => official || support)}
          >
            <LongList items={quiet} rowHeight={ROW_PX} className={ROWS}>
              {renderQuietRow}
            </LongList>
          </FoldingSection>
        )}
        {!raised && freshSection}
        {archived.length > 0 && (
          <FoldingSection icon={<Archive size={19} />} tone="neutral" title={t('chat.archived.title')} hint={num(archived.length)}>
            <LongList items={archived} rowHeight={ROW_PX} className={ROWS}>
              {renderRow}
            </LongList>
          </FoldingSection>
        )}
        {state === 'failed' && <OfflineState inline onRetry={refreshThreads} />}
        {!picks.on && <InviteNudge />}
      </>
    )
  }

  return (
    <div ref={page} className="mx-auto flex min-h-full max-w-[448px] flex-col px-4">
      <PullRefresh onRefresh={refreshThreads} enabled={!picks.on && !found} />
      {picks.on ? (
        <SelectionBar
          count={picks.ids.length}
          allPicked={main.length > 0 && picks.ids.length >= main.length}
          allArchived={picks.every(({ archived }) => archived)}
          allMuted={picks.every(({ muted }) => muted)}
          onCancel={picks.endPicking}
          onSelectAll={picks.all}
          onSelectNone={picks.none}
          onRead={() => picks.finish(readMany)}
          onArchive={(to) => picks.finish((ids) => archiveMany(ids, to))}
          onMute={(to) => picks.finish((ids) => muteMany(ids, to))}
          onDelete={deletePicked}
        />
      ) : (
        <InboxHeader
          waiting={main.length && (waiting || (isAllRead && hasList)) ? waiting : null}
          query={query}
          onQuery={setQuery}
          onSettings={() => navigate('/messages/settings')}
        />
      )}
      <div className="flex flex-1 flex-col gap-4 pt-2">{renderBody()}</div>
      {question}
      <AskedRequests onAsk={() => setRequestsOpen(true)} />
      {flavor.chat === 'open' && (
        <RequestsSheet
          open={requestsOpen}
          onClose={() => setRequestsOpen(false)}
          threads={requests}
          onOpenThread={(id) => {
            setRequestsOpen(false)
            openThread(id)
          }}
        />
      )}
      <InviteToGameSheet who={playWith} onClose={() => setPlayWith(null)} />
    </div>
  )
}

/**
 * Starts with the first visit to the inbox: the question about notifications, and friends' birthdays. The page itself is mounted earlier.
 */
function useFirstQuestions(active: boolean): void {
  const [seen, setSeen] = useState(active)
  if (active && !seen) setSeen(true)
  useLoad(seen && (() => useFriendBirthdays.getState().load()), [])
  useEffect(() => {
    if (seen) void offerNotifications('first-message')
  }, [seen])
}
