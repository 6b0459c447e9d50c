/*
 * Renders the missions page with a daily and a one-time tab, and handles the taps on its missions.
 * On each render, the stored state and the mission lists become cards, which go to tiles and rows
 * that share one set of actions. Those actions claim, play a video, open the sheet or lead to
 * another page, while the chest has its own request and prize. The daily and one-time cards are
 * sorted until the first touch and then keep their places. A mission named in the address is
 * remembered until its card exists, and then opened or highlighted.
 */
import { ChevronRight, WifiOff } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { getFlavor, routeAllowed } from '#/core/access/flavor'
import { useTickUntil } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { getPerfMode } from '#/core/device/perfMode'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { useOnline } from '#/core/net/connection/reachability'
import { useHasSession } from '#/core/session/tokens'
import { formatHourMinute } from '#/core/text/dates'
import { pause, SECOND } from '#/lib/time'
import { usePaintedValue } from '#/lib/usePaintedValue'
import { celebrate } from '#/ui/kit/animation/celebrate'
import { SlidingNumber } from '#/ui/kit/animation/SlidingNumber'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { CoinArt, DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Screen } from '#/ui/kit/screens/Screen'
import { Count } from '#/ui/kit/text/Count'
import { useReplace } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { AdSlot } from '../ads/AdSlot'
import { useAdsConfig } from '../ads/adsConfig'
import { toastNoAd, useOfferedAd } from '../ads/useRewardedAd'
import { levelOf, useProgressStore } from '../level/progressStore'
import type { Reward } from '../reward'
import { flyRewards } from '../walletFlight'
import { useBalances } from '../walletStore'
import { ChestPrize } from './ChestPrize'
import { DailyChestRow } from './DailyChestRow'
import { MissionArt } from './MissionArt'
import { MissionRow } from './MissionRow'
import { MissionSheet } from './MissionSheet'
import { type MissionActions, MissionTile } from './MissionTile'
import { cardOf, featuredOnce, inDailyOrder, inOnceOrder, isInReview, isOpen, type MissionCard, nextOf, rewardsLeft } from './missionCards'
import { goToMission } from './missionPlace'
import type { Mission } from './missions'
import { claimMission, openMissionChest, sendMissionEvent, usePendingClaims } from './missionsApi'
import { useMissionsStore } from './missionsStore'
import { OnceProgress } from './OnceProgress'
import { useTodaysMissions } from './todaysMissions'
import { useMissionSheet, useOwnMissions } from './useMissionSheet'
import { useMissionVisit } from './useMissionVisit'
import './missions.css'

/** Whether the phone's day ends at this time. Abroad, the server's day ends at an hour that nobody expects. */
const isMidnight = (time: number) => new Date(time).getHours() + new Date(time).getMinutes() === 0

/** How long a watched video waits for the server before it is celebrated anyway. */
const ANSWER_MS = 5 * SECOND

type Tab = 'daily' | 'once'

/** The daily and the one-time missions, with their rewards. */
export function MissionsScreen() {
  const t = useT()
  const num = useNum()
  const state = useMissionsStore()
  const level = useProgressStore(({ xp }) => levelOf(xp).level)
  const hasAccount = useHasSession()
  const online = useOnline()
  const [tab, setTab] = useState<Tab>('daily')
  // Null while no prize is shown. `openChest` fills it after a successful answer, and closing the
  // prize empties it again.
  const [prize, setPrize] = useState<readonly Reward[] | null>(null)
  const [opening, setOpening] = useState(false)
  // The scrolling element of the page. Both the touch listener and the jump to the top on a change
  // of tab go through it.
  const page = useRef<HTMLDivElement>(null)
  const sheet = useMissionSheet()
  const isClaimPending = usePendingClaims()
  const actions = useMissionActions(sheet.showMission)
  useMissionVisit()
  const locale = useLocale()
  // Missing without server data. The line about the end of the day is then left out, even if
  // something can be claimed.
  const endsAt = state.server?.resetsAt

  const { enabled, gold } = useAdsConfig()
  const day = useTodaysMissions()
  const localMissions = useOwnMissions()
  // The 0 covers an empty list, for which `Math.max()` would give -Infinity. With ready times of
  // 5000 and 9000, the clock is asked to tick until 9000, so that waiting cards get a fresh `now`.
  const now = useTickUntil(Math.max(0, ...Object.values(state.ready)), true)
  const cardsOf = (missions: readonly Mission[]) =>
    missions.map((mission) => cardOf(mission, state, { level, now, online, isClaimPending }))
  /** After the first touch, the order stays the same, so that nothing moves below the user's finger. */
  const [isTouched, setTouched] = useState(false)
  // Only the order is held. The cards themselves are rebuilt on each render, so a claim still
  // changes its tile in place.
  const today = useStableOrder(cardsOf(day.missions), inDailyOrder, isTouched)
  /** Whether there is a reward that ends with the day. */
  const isClaimable = day.chestWaits || today.some(({ claim }) => claim)
  // The local list stands in only while the server's is missing. An empty list from the server
  // stays empty and hides the one-time missions.
  const once = cardsOf(state.server?.once ?? localMissions.once)
  const onceOrdered = useStableOrder(once, inOnceOrder, isTouched)
  // Set by a link and not cleared afterwards, so the tile stays marked while the user switches
  // between the tabs.
  const [highlightedId, setHighlightedId] = useState<string | null>(null)
  // While no videos are offered, their mission shows only among today's, because the chest counts all of those.
  const cooldown = cardsOf(state.server?.cooldown ?? localMissions.cooldown).filter(
    ({ mission: { id } }) => !day.missions.some((mission) => mission.id === id) && (id !== 'ad.watch' || enabled['missions.ad.daily']),
  )
  // Counts everything that isn't done, including missions in review. The badge, the door and the
  // progress bar all build on this number: with 8 missions of which 3 are open, the bar shows 5 of
  // 8.
  const openOnce = once.filter(({ status }) => status !== 'done').length

  // Listens in the capture phase, so that the order is frozen before a button inside handles the
  // touch, and even if that button stops the event. The element is kept in a constant because the
  // ref may already be empty at cleanup.
  useEffect(() => {
    const { current: body } = page
    const markTouched = () => setTouched(true)
    body?.addEventListener('pointerdown', markTouched, { capture: true })
    return () => body?.removeEventListener('pointerdown', markTouched, { capture: true })
  }, [])

  // Changing the tab also releases the held order. The list may be sorted again here, because the
  // user sees it anew from the top.
  function openTab(next: Tab): void {
    setTab(next)
    setTouched(false)
    page.current?.scrollTo({ top: 0 })
  }
  // The one-time cards come first, so a mission that is in several lists is found there.
  // `includes` compares objects, which works because the list and this callback come from the same
  // render. Cards fetched anew would not match, and the tab would stay closed.
  useAskedMission([...once, ...today, ...cooldown], (card) => {
    const { mission, status } = card
    if (once.includes(card)) openTab('once')
    // Missions without anything to enter have no sheet. Their tile is highlighted instead and shows the progress.
    if (mission.verification === 'auto' || status === 'done' || isInReview(card)) setHighlightedId(mission.id)
    else sheet.showMission(mission)
  })
  const hasOpened = usePaintedValue(true, false)
  // Runs again when `hasOpened` changes, because the lower sections aren't rendered before that
  // and their rows couldn't be found. If the row is still missing, nothing scrolls.
  useEffect(() => {
    if (highlightedId && hasOpened)
      document.querySelector(`[data-kv-row="${CSS.escape(highlightedId)}"]`)?.scrollIntoView({ block: 'center' })
  }, [highlightedId, hasOpened])

  // While the request runs, `opening` makes the chest row busy. Only a successful answer shows a
  // prize. The reason `gone` has its own message, and any other reason is reported as unsure.
  async function openChest(): Promise<void> {
    setOpening(true)
    const outcome = await openMissionChest()
    setOpening(false)
    if (outcome.ok) setPrize(outcome.rewards)
    else showFailure(t(outcome.why === 'gone' ? 'missions.claim.gone' : 'missions.chest.unsure'))
  }

  // The line about the end of the day has two reasons to appear. If something can be claimed, it
  // shows at any hour. Otherwise it needs an unopened chest and an end other than midnight: 21:30
  // is named, 00:00 is not.
  return (
    <>
      <Screen
        ref={page}
        title={t('missions.title')}
        action={<Purse />}
        bar={
          <>
            <span aria-hidden="true" className="missions-sky" />
            <Segmented
              value={tab}
              onChange={openTab}
              label={t('missions.title')}
              options={[
                { value: 'daily', label: t('missions.tab.daily') },
                { value: 'once', label: t('missions.tab.once'), badge: openOnce > 0 ? num(openOnce) : undefined },
              ]}
            />
          </>
        }
      >
        <span aria-hidden="true" className="missions-sky is-below" />
        {!online && (
          <p className="small relative flex items-center gap-2 rounded-field bg-warning-soft px-4 py-3 text-warning">
            <WifiOff size={18} className="shrink-0" aria-hidden="true" />
            {t('missions.offline')}
          </p>
        )}
        {tab === 'daily' ? (
          <>
            <DailyChestRow
              gold={gold}
              done={day.done}
              total={day.missions.length}
              rewards={day.chest}
              opened={state.chestOpen}
              busy={opening || sheet.busy || !online}
              onOpen={openChest}
            />
            {today.length > 0 && (
              <section>
                <Heading title={t('missions.today.head')}>
                  {day.done < today.length && t('missions.today.left', { n: num(today.length - day.done) })}
                </Heading>
                {!hasAccount && <p className="small px-1 text-ink-muted">{t('missions.alone')}</p>}
                {endsAt && (isClaimable || (!state.chestOpen && !isMidnight(endsAt))) && (
                  <p className="small px-1 text-ink-muted">{t('missions.today.until', { time: formatHourMinute(endsAt, locale) })}</p>
                )}
                <Tiles cards={today} asked={highlightedId} actions={actions} />
              </section>
            )}
            {hasOpened && (
              <>
                {cooldown.length > 0 && (
                  <section>
                    <Heading title={t('missions.cooldown')}>{t('missions.group.count', { n: num(cooldown.length) })}</Heading>
                    <div className="flex flex-col gap-2.5">
                      {cooldown.map((card) => (
                        <MissionRow key={card.mission.id} card={card} {...actions} />
                      ))}
                    </div>
                  </section>
                )}
                {once.length > 0 && (
                  <OnceDoor cards={once} open={openOnce} steady={isTouched} actions={actions} onEnter={() => openTab('once')} />
                )}
              </>
            )}
          </>
        ) : (
          once.length > 0 && (
            <>
              <OnceProgress done={once.length - openOnce} total={once.length} left={rewardsLeft(once)} />
              <Tiles cards={onceOrdered} asked={highlightedId} rewards={2} actions={actions} />
            </>
          )
        )}
        <AdSlot slot="missions.footer" />
      </Screen>
      <MissionSheet
        {...sheet.props}
        offline={!online}
        code={sheet.props.mission ? state.sent[sheet.props.mission.id]?.code : undefined}
        mailed={sheet.props.mission ? state.mailed[sheet.props.mission.id] : undefined}
      />
      {prize && <ChestPrize tier={gold ? 'gold' : 'silver'} rewards={prize} onDone={() => setPrize(null)} />}
    </>
  )
}

/** Sorts the cards. While `isHeld`, they keep their previous order, unless the missions have changed. */
function useStableOrder(cards: readonly MissionCard[], arrange: (cards: readonly MissionCard[]) => MissionCard[], isHeld: boolean) {
  // The sorted ids serve as a key for the set of missions, whatever order they arrive in: `b, a`
  // and `a, b` both give `a,b`. `map` has made a new array, so sorting it leaves `cards` alone.
  const missions = cards
    .map(({ mission }) => mission.id)
    .sort()
    .join()
  // The empty start value equals the key of an empty list, so a list without cards causes no extra
  // render.
  const [keptOrder, setKeptOrder] = useState({ missions: '', ids: [] as string[] })
  // Looks up the current card for each kept id. If `b, a` was kept and the cards now arrive as `a,
  // b`, the result is `b, a` with their latest status. If a mission was added or removed, the key
  // differs and the list is sorted once more, even while held.
  if (isHeld && keptOrder.missions === missions) return keptOrder.ids.flatMap((id) => cards.find(({ mission }) => mission.id === id) ?? [])
  const arranged = arrange(cards)
  const ids = arranged.map(({ mission }) => mission.id)
  // Sets state during the render, which makes React render again at once. The comparison is what
  // ends this: on the second pass, key and order match and nothing is set. Without it, the
  // component would render endlessly.
  if (keptOrder.missions !== missions || keptOrder.ids.join() !== ids.join()) setKeptOrder({ missions, ids })
  return arranged
}

const showFailure = (title: string) => pushAlert({ id: 'mission-failed', title, tone: 'warning' })

/** The actions of a tap on a mission. */
function useMissionActions(show: (mission: Mission) => void): MissionActions {
  const t = useT()
  const navigate = useNavigate()
  const playVideo = useOfferedAd('missions_ad_daily')
  // Takes the element from which the reward starts, which may be null after a lookup. In the lite
  // mode, `flyRewards` is told so by its last argument.
  const flyReward = (from: Element | null, { reward }: Mission) => flyRewards(from, reward, getPerfMode() === 'lite')

  // Plays the video and asks the server inside the callback, so the answer decides what
  // `playVideo` gets back. Without an offered video, only a toast appears.
  async function watchVideo(mission: Mission): Promise<void> {
    if (!playVideo) return toastNoAd(t)
    const paid = await playVideo(async () => {
      // Without a quick answer, the video counts as soon as the server hears of it.
      const finished = await Promise.race([sendMissionEvent('ad.watch'), pause(ANSWER_MS).then(() => [mission.id])])
      if (!finished) showFailure(t('missions.claim.failed'))
      return finished?.includes(mission.id) ?? null
    })
    // The tile is looked up only now, because it may have been replaced while the video was
    // playing.
    if (paid) flyReward(document.querySelector(`[data-kv-row="${CSS.escape(mission.id)}"]`), mission)
  }

  return {
    onStart: (mission) => {
      const { id } = mission
      // If the radar isn't available, the mission leads to the people nearby, which doesn't report the visit.
      if (id === 'radar.open' && !routeAllowed('/radar', getFlavor())) void sendMissionEvent(id)
      goToMission(mission, navigate)
    },
    onAct: (mission) => {
      if (mission.id === 'ad.watch') void watchVideo(mission)
      else show(mission)
    },
    // Each outcome other than `paid` becomes part of a translation key, so a new outcome of
    // `claimMission` also needs a text under `missions.claim`.
    onClaim: async (mission, from) => {
      const outcome = await claimMission(mission.id)
      if (outcome !== 'paid') return showFailure(t(`missions.claim.${outcome}`))
      // The tile may have left the page during the request. The claim is paid all the same, but
      // there is no place left from which to celebrate.
      if (!from.isConnected) return
      haptic('success')
      celebrate('stars', { at: from })
      flyReward(from, mission)
    },
  }
}

/** Opens the mission named in a link: `?open=invite.3`, or `store.review` for the store from which the build comes. */
function useAskedMission(cards: readonly MissionCard[], show: (card: MissionCard) => void): void {
  const { pathname, search } = useLocation()
  const replace = useReplace()
  const requestedId = new URLSearchParams(search).get('open')
  /** Remembers the mission, because the list may still be loading right after a start. */
  const [wanted, setWanted] = useState<string | null>(null)
  // Takes the request out of the address, so that going back or reloading doesn't open the mission
  // again. It is remembered only if `replace` reports success. The following render has no `open`
  // parameter, and the null check keeps it from overwriting `wanted`.
  useEffect(() => {
    if (requestedId !== null && replace(pathname)) setWanted(requestedId)
  }, [requestedId, pathname, replace])

  const reviews = wanted === 'store.review' ? cards.filter(({ mission }) => mission.id.endsWith('.review')) : []
  // An exact id wins. For `store.review`, the first open review follows, and then the first review
  // of any status, so that the link still leads somewhere when all are done.
  const found = cards.find(({ mission }) => mission.id === wanted) ?? reviews.find(isOpen) ?? reviews[0]
  // As an effect event, it reads the latest cards and callback without making the effect depend on
  // them. Clearing `wanted` first lets `isThere` fall back to false, so that a later link can
  // trigger the effect again.
  const openAskedMission = useEffectEvent(() => {
    setWanted(null)
    if (found) show(found)
  })
  // A boolean, because the card is a new object on each render. With the card itself as the
  // dependency, the effect could run for the same mission repeatedly.
  const isThere = found !== undefined
  useEffect(() => {
    if (isThere) openAskedMission()
  }, [isThere])
}

/** The balances, to which rewards fly. */
function Purse() {
  const t = useT()
  const balances = useBalances()
  return (
    <div className="glass small me-1 flex min-h-10 items-center rounded-full px-1 font-bold">
      <span data-kv-wallet="gem" className="inline-flex items-center gap-1.5 px-2">
        <span className="sr-only">{t('wallet.gem')}</span>
        <DiamondArt size={18} />
        <SlidingNumber value={balances.gem} />
      </span>
      <span className="h-4 w-px bg-line-strong" />
      <span data-kv-wallet="coin" className="inline-flex items-center gap-1.5 px-2">
        <span className="sr-only">{t('wallet.coin')}</span>
        <CoinArt size={18} />
        <SlidingNumber value={balances.coin} />
      </span>
    </div>
  )
}

/**
 * The children may be `false`, as when all of today's missions are done. The right side is then
 * simply empty.
 */
const Heading = ({ title, children }: { title: string; children?: React.ReactNode }) => (
  <header className="relative flex items-baseline justify-between gap-3 px-1 pb-2">
    <h2 className="h2">{title}</h2>
    <span className="small text-ink-muted tabular-nums">{children}</span>
  </header>
)

interface TilesProps {
  cards: readonly MissionCard[]
  /** The id of a mission opened by a link. */
  asked: string | null
  /**
   * Handed to each tile unchanged. The one-time tab passes 2, and today's tiles leave it out.
   */
  rewards?: number
  actions: MissionActions
}

function Tiles({ cards, asked, rewards, actions }: TilesProps) {
  // One card at most is marked as next. The mission from a link takes precedence if it is in this
  // list, and otherwise `nextOf` chooses. The cards are compared by identity below, so `next` must
  // come from the same array.
  const next = cards.find(({ mission }) => mission.id === asked) ?? nextOf(cards)
  return (
    <div className="mt-2 grid grid-cols-2 gap-x-2.5 gap-y-5">
      {cards.map((card) => (
        <MissionTile key={card.mission.id} card={card} next={card === next} rewards={rewards} {...actions} />
      ))}
    </div>
  )
}

interface OnceDoorProps {
  cards: readonly MissionCard[]
  /**
   * The number of missions that aren't done yet, not a flag.
   */
  open: number
  /** Keeps showing the same mission. */
  steady: boolean
  actions: MissionActions
  onEnter: () => void
}

/** Opens the one-time missions, and shows the best of them. */
function OnceDoor({ cards, open, steady, actions, onEnter }: OnceDoorProps) {
  const t = useT()
  // Keeps an order of its own, separate from that of the one-time tab, since the two sort
  // differently. Only the first card is shown, but its row receives the whole list as `twins`.
  const featured = useStableOrder(cards, featuredOnce, steady)
  return (
    <section className="flex flex-col gap-2.5">
      <PlainButton className="mission-row flex w-full items-center gap-3 text-start" feel="select" onClick={onEnter}>
        <MissionArt id="invite.3" icon="Gift" iconSize={22} size={52} />
        <span className="min-w-0 flex-1">
          <span className="h3 flex items-center gap-2">
            {t('missions.once.door')}
            <Count value={open} />
          </span>
          <span className="small block text-ink-muted">{t('missions.once.blurb')}</span>
        </span>
        <ChevronRight size={20} className="mirror shrink-0 text-ink-faint" aria-hidden="true" />
      </PlainButton>
      {featured[0] && <MissionRow card={featured[0]} twins={featured} {...actions} />}
    </section>
  )
}
