import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { useSignInPromptStore } from '#/account/signInPromptStore'
import { useActiveSanction } from '#/core/access/accountStore'
import { haptic } from '#/core/device/haptics'
import { LANDSCAPE, useMediaQuery, usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { getPerfProfile, usePerfMode } from '#/core/device/perfMode'
import { useDigits, useT } from '#/core/i18n/hooks'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { useLoad } from '#/core/net/useLoad'
import { useTokenStore } from '#/core/session/tokens'
import { prepareSound } from '#/core/sound/prepareSound'
import { useWhen } from '#/core/text/useWhen'
import { useNavigate } from '#/lib/useNavigate'
import { whenIdle } from '#/lib/whenIdle'
import { useLikesStore } from '#/people/likesStore'
import type { Person } from '#/people/person'
import { closePersonSheet, openPersonSheet } from '#/people/personSheetStore'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { useOfferedAd } from '#/rewards/ads/useRewardedAd'
import { getDeckLever } from '#/rewards/cardQuota'
import { useCardRefillAt } from '#/rewards/cardsLeft'
import { useWalletStore } from '#/rewards/walletStore'
import { pushAlert } from '#/ui/kit/alertStore'
import { EASE_KV } from '#/ui/kit/motion'
import { animate } from '#/ui/kit/moving/animate'
import { motion } from '#/ui/kit/moving/motion'
import { useMotionValue, useSpring, useTransform } from '#/ui/kit/moving/useMotionValue'
import { showAlertText } from '#/ui/kit/showAlertText'
import { StarButton } from '../boost/StarButton'
import { topCardOf } from './CardStack'
import { type Decision, throwCard } from './cardGesture'
import { DealingSkeleton } from './DealingSkeleton'
import { DeckBackdrop } from './DeckBackdrop'
import { DeckCards } from './DeckCards'
import { AboutMapButton, DeckHeader } from './DeckHeader'
import type { OpenSheets } from './DeckSheets'
import type { DeckCard } from './dealDeck'
import { effectiveFilters, isDefaultFilters } from './deckFiltersStore'
import { useScopeLabel } from './discoveryStore'
import { OutOfCardsPanel } from './OutOfCardsPanel'
import { PromoPanel } from './PromoPanel'
import { decidedIds, remainingCards } from './pile'
import { type Deck, useDeck } from './useDeck'
import { useRest } from './useRest'
import './deck.css'

const CLOSED: OpenSheets = { sheet: null, reported: null, gift: null }
const SWAP_FOG = 0.85
const LIFT = { spring: { stiffness: 220, damping: 30, mass: 0.7 }, px: 24, scale: 0.03 }
/** The header's lower edge, in px. */
const HEADER = 92
const SETTLES_MS = 340
const FOCUS_FROM = 140
/** Below this height in px, the offers start folded, because the cards need the space. */
const ROOMY = 740

/** The home tab: cards of people above a map of their city. When a card leaves, only `DeckCards` renders. */
export function AroundScreen({ active }: { active: boolean }) {
  const t = useT()
  const navigate = useNavigate()
  useClearGlass(active)
  const lite = usePerfMode() === 'lite'
  const still = usePrefersReducedMotion()
  const onItsSide = useMediaQuery(LANDSCAPE)
  const stack = useRef<HTMLDivElement>(null)
  const fog = useMotionValue(0)
  const pan = useMotionValue(0)
  const pull = useMotionValue(0)
  const shift = useMotionValue(0)

  const deck = useDeck({
    onSwap: (ms) => {
      if (getPerfProfile().swipeFog) animate(fog, SWAP_FOG, { duration: ms / 1000, ease: EASE_KV })
    },
    onRefused: sayRefused,
  })
  const { play, deal, scope, nearby, filters, gold } = deck
  const scopeLabel = useScopeLabel(scope)

  const [open, setOpen] = useState(CLOSED)
  const sessionId = useTokenStore((tokens) => tokens.sessionId)
  const [openFor, setOpenFor] = useState(sessionId)
  // The sheets may be about a sample person, whom the new account doesn't know.
  if (sessionId !== openFor) {
    setOpenFor(sessionId)
    setOpen(CLOSED)
  }
  const change = (now: Partial<OpenSheets>) => setOpen((before) => ({ ...before, ...now }))
  const DeckSheets = useSheets(open)
  const [gone, setGone] = useState<readonly DeckCard['kind'][]>([])
  const [wantsOffers, setOffers] = useState(true)
  const offers = wantsOffers && !onItsSide
  const give = (to: Person, chosen: string | null) => change({ gift: { to, pick: chosen, open: true } })

  /**
   * The current deal for callbacks that run later. It is a ref, so that the callbacks stay the same and the cards don't render again when
   * the deal grows.
   */
  const dealt = useRef(deal)
  useLayoutEffect(() => {
    dealt.current = deal
  }, [deal])

  /** Applies a decision from a person's sheet. If their card is on top, it flies away. Returns false if they have no card here. */
  function send(decision: Decision, { id }: Person): boolean {
    const lying = remainingCards(dealt.current, play.store.getState())
    const card = lying.find(({ person }) => person.id === id)
    const top = topCardOf(stack.current)
    if (!card || !play.decide(card, decision)) return false
    if (card === lying[0] && top?.dataset.kind === 'person') throwCard(top, decision)
    return true
  }
  function openPerson(person: Person): void {
    openPersonSheet(person, {
      distanceKm: dealt.current.find((card) => card.person.id === person.id)?.km ?? null,
      onLike: () => {
        closePersonSheet()
        return send('like', person)
      },
      onGift: (_, chosen) => {
        closePersonSheet()
        give(person, chosen)
      },
    })
  }

  const lift = useSpring(pull, LIFT.spring)
  const y = useTransform(() => (still ? 0 : lift.get() * LIFT.px) - shift.get())
  const place = useRef<HTMLDivElement>(null)
  const { inset, focusY, box } = useDeckInset(place, shift)
  const scale = useTransform(() => {
    // On a short screen the offers lift the cards, which shrink so that the header doesn't cover them.
    const under = onItsSide ? 0 : Math.max(0, HEADER - box.get().top + shift.get())
    return (1 - under / box.get().height) * (1 + (still ? 0 : lift.get() * LIFT.scale))
  })
  useEffect(() => whenIdle(prepareSound), [])

  return (
    <div className="around" data-offers={offers || undefined}>
      <DeckBackdrop deck={deck} active={active} inset={inset} lean={lift} fog={fog} pan={pan} focusY={focusY} />
      <div aria-hidden="true" className="around-dusk" />
      <DeckHeader
        scopeLabel={scopeLabel}
        filtered={!isDefaultFilters(effectiveFilters(filters, { gold, nearby }))}
        deck={deck}
        onScope={() => change({ sheet: 'scope' })}
        onFilter={() => change({ sheet: 'filters' })}
        onMissions={() => navigate('/missions')}
        onAvatarTap={openPerson}
      />
      <SanctionStrip />
      <motion.div ref={place} className="deck-place" data-lite={lite || undefined} style={{ y, scale }}>
        <div className="deck-rail">
          <StarButton />
          <AboutMapButton onClick={() => change({ sheet: 'map' })} />
        </div>
        {deck.instead === 'dealing' ? (
          <DealingSkeleton
            failed={deck.failed}
            onRetry={deck.retry}
            signedOut={deck.signedOut}
            onSignIn={() => useSignInPromptStore.getState().show('manual')}
          />
        ) : deck.instead === 'out' ? (
          <NoCards deck={deck} onWiden={() => change({ sheet: 'filters' })} onChangeCity={() => change({ sheet: 'scope' })} />
        ) : (
          <DeckCards
            deck={deck}
            stack={stack}
            pan={pan}
            gone={gone}
            onGone={(kind) => setGone((kinds) => [...kinds, kind])}
            onOpen={openPerson}
            onMore={(reported) => change({ reported })}
            onGive={give}
          />
        )}
      </motion.div>
      <PromoPanel
        open={offers}
        onClose={() => setOffers(false)}
        startsExpanded={innerHeight >= ROOMY}
        hint={deck.instead ? null : t('around.hint')}
        pull={pull}
        shift={shift}
      />
      {!wantsOffers && !onItsSide && <AdSlot slot="around.dock" className="deck-dock-ad" />}
      <Announcement deck={deck} />
      {DeckSheets && <DeckSheets {...open} deck={deck} onChange={change} onGiven={(to) => send('gift', to)} />}
    </div>
  )
}

/** A backdrop blur is recalculated in every frame in which a card moves, even that of the tab bar. So there is none on this tab. */
function useClearGlass(active: boolean): void {
  useLayoutEffect(() => {
    if (!active) return
    const { dataset } = document.documentElement
    dataset.clearGlass = ''
    return () => {
      delete dataset.clearGlass
    }
  }, [active])
}

type Sheets = typeof import('./DeckSheets').DeckSheets
const loadSheets = () => import('./DeckSheets')

/** Loads the sheets' code when idle, or when one is to open. */
function useSheets({ sheet, reported, gift }: OpenSheets): Sheets | null {
  const [begins, setBegins] = useState(false)
  const wanted = !!(sheet || reported || gift)
  if (wanted && !begins) setBegins(true)
  useEffect(() => whenIdle(() => setBegins(true)), [])
  const { data, failed, again } = useLoad(begins && loadSheets, [])
  // The next tap tries again, too.
  const retry = useEffectEvent(() => void (failed && again()))
  useEffect(() => {
    if (wanted) retry()
  }, [wanted])
  return data?.DeckSheets ?? null
}

function sayRefused(what: 'like' | 'undo', { name }: Person): void {
  const locale = getLocale()
  const who = { name }
  haptic('warning')
  pushAlert({
    // Replaces the notice that the like was refused, which doesn't know of the card.
    id: what === 'like' ? 'like-refused' : 'deck-refused',
    title: what === 'like' ? translate(locale, 'around.refused', who) : translate(locale, 'around.undo.refused', who),
    // Gold members don't spend cards.
    body: what === 'like' && !useWalletStore.getState().gold ? translate(locale, 'around.refused.body') : undefined,
    tone: 'warning',
    ms: 4000,
  })
}

function sayNoCards(): void {
  haptic('warning')
  showAlertText({
    id: 'deck-refused',
    title: 'around.out.refused',
    tone: 'warning',
    ms: 4000,
  })
}

interface NoCardsProps {
  deck: Deck
  onWiden: () => void
  onChangeCity: () => void
}

/** Shown when all cards are spent or seen, with ways to get more. */
function NoCards({ deck: { play, deal, scope, reason, empty, gold, mayCome, askRefill }, onWiden, onChangeCity }: NoCardsProps) {
  const last = useStore(play.store, ({ decided }) => decided.at(-1)?.card)
  const left = useStore(play.store, (pile) => remainingCards(deal, pile).length)
  const liked = useLikesStore(({ ids }) => ids)
  const canRestart = deal.some(({ person }) => !liked.includes(person.id))
  const diamonds = useWalletStore((wallet) => wallet.diamonds)
  const videos = useWalletStore((wallet) => wallet.videos)
  const refillAt = useCardRefillAt()
  const watch = useOfferedAd('deck_exhausted_rewarded')
  const mostVideos = getDeckLever('deck.videos_per_window')
  return (
    <OutOfCardsPanel
      reason={reason}
      behind={(last ?? deal.at(-1))?.person ?? null}
      wider={empty?.wider ?? 0}
      gold={gold}
      diamonds={diamonds}
      videosLeft={mostVideos ? Math.max(0, mostVideos - videos) : 1}
      refillAt={refillAt}
      peopleLeft={mayCome ? Number.POSITIVE_INFINITY : left}
      onWatchVideo={watch && (() => watch(() => useWalletStore.getState().watchVideo(sayNoCards)))}
      onBuyPack={() => useWalletStore.getState().buyPack() && haptic('reward')}
      onWiden={onWiden}
      onChangeCity={onChangeCity}
      canRestart={canRestart}
      hasElsewhere={scope.mode !== 'country'}
      onRestart={() => (canRestart ? play.replay() : askRefill())}
      onReset={askRefill}
    />
  )
}

/** The height that the cards cover from below, and the vertical middle of the space above them. */
function useDeckInset(place: { current: HTMLElement | null }, shift: ReturnType<typeof useMotionValue<number>>) {
  const covered = useMotionValue(0)
  /** The cards' position and height while nothing lifts them. */
  const box = useMotionValue({ top: HEADER, height: 1 })
  const inset = useTransform(() => covered.get() + shift.get())
  const [focusY, setFocusY] = useState(0.72)
  useLayoutEffect(() => {
    let timer: ReturnType<typeof setTimeout>
    function measure(): void {
      const { offsetTop, offsetHeight, offsetParent } = place.current!
      box.set({ top: offsetTop, height: offsetHeight || 1 })
      covered.set((offsetParent?.clientHeight ?? innerHeight) - offsetTop)
    }
    function settle(): void {
      clearTimeout(timer)
      timer = setTimeout(() => {
        const top = innerHeight - inset.get()
        setFocusY(Math.min(0.95, Math.max(0.5, 1 - (FOCUS_FROM + top) / 2 / innerHeight)))
      }, SETTLES_MS)
    }
    const sizes = new ResizeObserver(measure)
    sizes.observe(place.current!)
    sizes.observe(document.documentElement)
    const end = inset.on('change', settle)
    measure()
    settle()
    return () => {
      sizes.disconnect()
      clearTimeout(timer)
      end()
    }
  }, [place, covered, box, inset])
  return { inset, focusY, box }
}

function SanctionStrip() {
  const t = useT()
  const when = useWhen()
  const sanction = useActiveSanction('around')
  if (!sanction) return null
  const { endsAt } = sanction
  return (
    <p role="status" className="deck-sanction small">
      {endsAt === null ? t('sanction.around.strip.forever') : t('sanction.around.strip', { until: when(endsAt) })}
    </p>
  )
}

/** Announces the top card to screen readers. */
function Announcement({ deck: { play, deal, instead, reason } }: { deck: Deck }) {
  const t = useT()
  const digits = useDigits()
  const rest = useRest(play)
  const lying = remainingCards(deal, rest)
  const [top] = lying
  const count = decidedIds(rest).length
  const text = () => {
    if (instead === 'dealing') return t('around.dealing')
    if (instead === 'out' || !top)
      return t(reason === 'quota' ? 'around.out.title' : deal.length ? 'around.empty.title' : 'around.empty.nobody')
    return `${top.person.name} ${digits(count + 1)}/${digits(count + lying.length)}`
  }
  return (
    <p aria-live="polite" className="sr-only">
      {text()}
    </p>
  )
}
