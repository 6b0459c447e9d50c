import { animate, motion, useMotionValue, useSpring, useTransform } from 'motion/react'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { useLeverFlag } from '#/account/bootstrapStore'
import type { Person } from '#/account/person'
import { useSignInPromptStore } from '#/account/signInPromptStore'
import { haptic } from '#/core/device/haptics'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { getPerfProfile, usePerfMode } from '#/core/device/perfMode'
import { useActiveSanction } from '#/core/net/accountStore'
import { dayKey } from '#/lib/dayKey'
import { queueProfileView } from '#/posts/viewBeacons'
import { closePersonSheet, openPersonSheet } from '#/profile/people/personSheetStore'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { useAdSlot } from '#/rewards/ads/creatives'
import { useRewardedAd } from '#/rewards/ads/useRewardedAd'
import { getDeckLever } from '#/rewards/cardQuota'
import { useCardRefillAt } from '#/rewards/cardsLeft'
import { GiftSheet } from '#/rewards/gifts/GiftSheet'
import { useWalletStore } from '#/rewards/walletStore'
import { blockUser } from '#/safety/blocks/blockUser'
import { ReportSheet } from '#/safety/reports/ReportSheet'
import { useDigits, useLocale, usePick, useT } from '#/ui/i18n/hooks'
import { getLocale } from '#/ui/i18n/locale'
import { pick as pickText, translate } from '#/ui/i18n/translate'
import { pushAlert } from '#/ui/kit/alertStore'
import { EASE_KV } from '#/ui/kit/motion'
import { formatWhen } from '#/ui/text/dates'
import { useBoostMinutesLeft } from '../boost/countdown'
import { StarButton } from '../boost/StarButton'
import { MapInfoSheet } from '../map/MapInfoSheet'
import { useMirrorStore } from '../mirrorStore'
import { CardStack, topCardOf } from './CardStack'
import { type Decision, throwCard } from './cardGesture'
import { DealingSkeleton } from './DealingSkeleton'
import { DeckActionBar } from './DeckActionBar'
import { DeckBackdrop, restingFog } from './DeckBackdrop'
import { AboutMapButton, DeckHeader } from './DeckHeader'
import { AD_CARD_AT, adCard, type DeckCard, MIRROR_CARD, MIRROR_CARD_AT, type PersonCard } from './dealDeck'
import { effectiveFilters, isDefaultFilters, useDeckFiltersStore } from './deckFiltersStore'
import { NEXT_MS } from './deckPlay'
import { useScopeLabel } from './discoveryStore'
import { FiltersSheet } from './FiltersSheet'
import { MirrorActionBar } from './MirrorCardFace'
import { OutOfCardsPanel } from './OutOfCardsPanel'
import { PromoPanel } from './PromoPanel'
import { ScopeSheet } from './ScopeSheet'
import { useDeck } from './useDeck'
import './deck.css'

const SWAP_FOG = 0.85
/** How much of what is still clear a whole stroke covers, and how long that stroke is, in px. */
const DRAG_FOG = { share: 0.55, px: 180 }
const LIFT = { spring: { stiffness: 220, damping: 30, mass: 0.7 }, px: 24, scale: 0.03 }
const SETTLES_MS = 340
const FOCUS_FROM = 140
/** Below this height the offers begin folded: the cards need the room. */
const ROOMY = 740

type SheetName = 'filters' | 'scope' | 'map'

/** The home tab: people on cards, over the city in which they are. */
export function AroundScreen() {
  const t = useT()
  const pick = usePick()
  const navigate = useNavigate()
  const lite = usePerfMode() === 'lite'
  const still = usePrefersReducedMotion()
  const { deckDepth } = getPerfProfile()
  const stack = useRef<HTMLDivElement>(null)
  const fog = useMotionValue(0)
  const pull = useMotionValue(0)
  const shift = useMotionValue(0)

  const deck = useDeck({
    onSwap: (ms) => {
      if (getPerfProfile().swipeFog) animate(fog, SWAP_FOG, { duration: ms / 1000, ease: EASE_KV })
    },
    onRefused: sayRefused,
  })
  const { play, deal, cursor, top, live, scope, nearby, filters, gold } = deck
  const diamonds = useWalletStore((wallet) => wallet.diamonds)
  const videos = useWalletStore((wallet) => wallet.videos)
  const refillAt = useCardRefillAt()
  const freeUndo = useLeverFlag('deck.undo_free', false)
  const watch = useRewardedAd('deck_exhausted_rewarded')
  const scopeLabel = useScopeLabel(scope)

  const [sheet, setSheet] = useState<SheetName | null>(null)
  const [reported, setReported] = useState<Person | null>(null)
  const [gift, setGift] = useState<{ to: Person; pick: string | null; open: boolean } | null>(null)
  const [offers, setOffers] = useState(true)
  const close = () => setSheet(null)
  const give = (to: Person, chosen: string | null = null) => setGift({ to, pick: chosen, open: true })

  const special = useSpecialCard({ live, cursor, hasPeople: !!top })
  const cards = [special.card, ...deal.slice(cursor, cursor + deckDepth)].filter((card) => card !== null).slice(0, deckDepth)
  const first = cards[0] ?? null

  const seen = live && !deck.instead && first?.kind === 'person' ? first.person.id : null
  useEffect(() => {
    if (seen !== null) queueProfileView(seen)
  }, [seen])
  usePhotosAhead(deal, cursor + deckDepth)

  function decide(decision: Decision, card: DeckCard): boolean {
    if (card.kind !== 'person') return special.dismiss(decision)
    if (play.isBusy()) return false
    if (decision !== 'gift') return play.decide(card.person, decision)
    haptic('select')
    give(card.person)
    return true
  }
  /** The same as a stroke, from a button or a sheet: the card leaves by itself. */
  function send(decision: Decision, card: DeckCard | null): void {
    if (card && decide(decision, card) && decision !== 'gift') throwTop(decision)
  }
  function throwTop(decision: Decision): void {
    const card = topCardOf(stack.current)
    if (card) throwCard(card, decision)
  }
  const isOnTop = ({ id }: Person) => first?.kind === 'person' && first.person.id === id

  function open(person: Person): void {
    openPersonSheet(person, {
      distanceKm: deal.find((card) => card.person.id === person.id)?.km ?? null,
      onLike: () => {
        closePersonSheet()
        if (isOnTop(person)) send('like', first)
      },
      onGift: (_, chosen) => {
        closePersonSheet()
        give(person, chosen)
      },
    })
  }

  const mostVideos = getDeckLever('deck.videos_per_window')
  const body = () => {
    if (deck.instead === 'dealing')
      return (
        <DealingSkeleton
          failed={deck.failed}
          onRetry={deck.retry}
          signedOut={deck.signedOut}
          onSignIn={() => useSignInPromptStore.getState().show('manual')}
        />
      )
    if (deck.instead === 'out')
      return (
        <OutOfCardsPanel
          reason={deck.reason}
          behind={(deal[cursor - 1] ?? deal.at(-1))?.person ?? null}
          wider={deck.empty?.wider ?? 0}
          gold={gold}
          diamonds={diamonds}
          videosLeft={mostVideos ? Math.max(0, mostVideos - videos) : 1}
          refillAt={refillAt}
          onWatchVideo={() => watch(useWalletStore.getState().watchVideo)}
          onBuyPack={() => useWalletStore.getState().buyPack() && haptic('reward')}
          onWiden={() => setSheet('filters')}
          onChangeCity={() => setSheet('scope')}
          onRestart={deal.length ? play.restart : deck.askRefill}
          onReset={deck.askRefill}
        />
      )
    return (
      <>
        <div className="deck-cards">
          <CardStack
            ref={stack}
            cards={cards}
            back={deck.back}
            onDecide={decide}
            onOpen={open}
            onMore={setReported}
            onPan={(x) => {
              const rest = restingFog(top)
              const clear = top?.person.at && deal[cursor + 1]?.person.at
              if (getPerfProfile().swipeFog && !clear && !play.isBusy())
                fog.set(rest + (1 - rest) * DRAG_FOG.share * Math.min(1, Math.abs(x) / DRAG_FOG.px))
            }}
          />
        </div>
        {first?.kind === 'mirror' ? (
          <MirrorActionBar onStar={() => send('like', first)} onLater={() => send('pass', first)} />
        ) : (
          <DeckActionBar
            onUndo={play.undo}
            onLock={() => haptic('warning')}
            onDecide={(decision) => send(decision, first)}
            canUndo={cursor > 0}
            locked={!gold && !freeUndo}
            giftFor={first?.kind === 'person' ? first.person : null}
            onGift={(chosen) => first?.kind === 'person' && give(first.person, chosen)}
          />
        )}
      </>
    )
  }

  const lift = useSpring(pull, LIFT.spring)
  const y = useTransform(() => (still ? 0 : lift.get() * LIFT.px) - shift.get())
  const scale = useTransform(() => 1 + (still ? 0 : lift.get() * LIFT.scale))
  const place = useRef<HTMLDivElement>(null)
  const { inset, focusY } = useDeckInset(place, shift)

  return (
    <div className="around" data-offers={offers || undefined}>
      <DeckBackdrop top={top} next={deal.slice(cursor)} scope={scope} inset={inset} lean={lift} fog={fog} focusY={focusY} />
      <div aria-hidden="true" className="around-dusk" />
      <DeckHeader
        scopeLabel={scopeLabel}
        filtered={!isDefaultFilters(effectiveFilters(filters, { gold, nearby }))}
        people={deal.map(({ person }) => person)}
        onScope={() => setSheet('scope')}
        onFilter={() => setSheet('filters')}
        onMissions={() => navigate('/missions')}
        onAvatarTap={open}
      />
      <SanctionStrip />
      <motion.div ref={place} className="deck-place" data-lite={lite || undefined} style={{ y, scale }}>
        <div className="deck-rail">
          <StarButton />
          <AboutMapButton onClick={() => setSheet('map')} />
        </div>
        {body()}
      </motion.div>
      <PromoPanel
        open={offers}
        onClose={() => setOffers(false)}
        startsExpanded={innerHeight >= ROOMY}
        hint={t('around.hint')}
        pull={pull}
        shift={shift}
      />
      {!offers && <AdSlot slot="around.dock" className="deck-dock-ad" />}
      <Announcement instead={deck.instead} reason={deck.reason} cursor={cursor} count={deal.length} />

      <FiltersSheet
        open={sheet === 'filters'}
        onClose={close}
        value={filters}
        count={deal.length}
        countIsAll={!live}
        gold={gold}
        showDistance={nearby}
        onChange={useDeckFiltersStore.getState().set}
      />
      <ScopeSheet open={sheet === 'scope'} onClose={close} />
      <MapInfoSheet open={sheet === 'map'} onClose={close} />
      {gift && (
        <GiftSheet
          open={gift.open}
          onClose={() => setGift({ ...gift, open: false })}
          to={String(gift.to.id)}
          toName={pick(gift.to.name)}
          toPhoto={gift.to.photos[0]}
          toAvatar={gift.to.fallback}
          initial={gift.pick}
          onSent={() => {
            if (isOnTop(gift.to) && play.decide(gift.to, 'gift')) throwTop('gift')
          }}
        />
      )}
      <ReportSheet
        target={reported && { key: `u${reported.id}`, name: reported.name, kind: 'person' }}
        onClose={() => setReported(null)}
        onBlock={() => reported && blockUser(reported.id)}
      />
    </div>
  )
}

function sayRefused(what: 'like' | 'undo', { name }: Person): void {
  const locale = getLocale()
  const who = { name: pickText(name, locale) }
  haptic('warning')
  pushAlert({
    id: 'deck-refused',
    title: what === 'like' ? translate(locale, 'around.refused', who) : translate(locale, 'around.undo.refused', who),
    body: what === 'like' ? translate(locale, 'around.refused.body') : undefined,
    tone: 'warning',
    ms: 4000,
  })
}

/** An advertisement or the own card, dealt before the person at its place. Neither costs a card. */
function useSpecialCard({ live, cursor, hasPeople }: { live: boolean; cursor: number; hasPeople: boolean }) {
  const [gone, setGone] = useState<readonly DeckCard['kind'][]>([])
  const [mirrorDealt, setMirrorDealt] = useState(false)
  const boosted = useBoostMinutesLeft() > 0
  const mirrorDay = useMirrorStore(({ day }) => day)
  const adDue = cursor === AD_CARD_AT && hasPeople && !gone.includes('ad')
  const ad = useAdSlot(adDue ? 'around.deck' : '')
  const mirror =
    live && cursor === MIRROR_CARD_AT && hasPeople && !boosted && !gone.includes('mirror') && (mirrorDealt || mirrorDay !== dayKey())
  useEffect(() => {
    if (!mirror) return
    setMirrorDealt(true)
    void useMirrorStore.getState().dealt()
  }, [mirror])

  const card = mirror ? MIRROR_CARD : adDue && ad?.kind === 'place' ? adCard(ad) : null
  return {
    card,
    dismiss(decision: Decision): boolean {
      if (!card) return false
      haptic(card.kind === 'mirror' && decision !== 'pass' ? 'select' : 'swipe')
      setTimeout(() => setGone((kinds) => [...kinds, card.kind]), NEXT_MS)
      return true
    },
  }
}

/** The photos behind the cards that show are there when they come up. */
function usePhotosAhead(deal: readonly PersonCard[], from: number): void {
  const photos = deal
    .slice(from, from + 3)
    .map(({ person }) => person.photos[0])
    .join('\n')
  useEffect(() => {
    for (const src of photos.split('\n'))
      if (src)
        Object.assign(new Image(), { src })
          .decode()
          .catch(() => {})
  }, [photos])
}

/** How much of the screen the cards cover from below, and where the middle of what is left lies. */
function useDeckInset(place: { current: HTMLElement | null }, shift: ReturnType<typeof useMotionValue<number>>) {
  const covered = useMotionValue(0)
  const inset = useTransform(() => covered.get() + shift.get())
  const [focusY, setFocusY] = useState(0.72)
  useLayoutEffect(() => {
    let timer: ReturnType<typeof setTimeout>
    function measure(): void {
      const { offsetTop, offsetParent } = place.current!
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
  }, [place, covered, inset])
  return { inset, focusY }
}

function SanctionStrip() {
  const t = useT()
  const locale = useLocale()
  const sanction = useActiveSanction('around')
  if (!sanction) return null
  const { endsAt } = sanction
  return (
    <p role="status" className="deck-sanction small">
      {endsAt === null ? t('sanction.around.strip.forever') : t('sanction.around.strip', { until: formatWhen(endsAt, locale) })}
    </p>
  )
}

interface AnnouncementProps {
  instead: 'out' | 'dealing' | null
  reason: string
  cursor: number
  count: number
}

/** Says to those who don't see it what lies on the deck. */
function Announcement({ instead, reason, cursor, count }: AnnouncementProps) {
  const t = useT()
  const digits = useDigits()
  const text = () => {
    if (instead === 'dealing') return t('around.dealing')
    if (instead === 'out') return t(reason === 'quota' ? 'around.out.title' : 'around.empty.title')
    return `${digits(cursor + 1)}/${digits(count)}`
  }
  return (
    <p aria-live="polite" className="sr-only">
      {text()}
    </p>
  )
}
