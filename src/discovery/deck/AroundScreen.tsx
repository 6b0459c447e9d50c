import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useSignInPromptStore } from '#/account/signInPromptStore'
import { useActiveSanction } from '#/core/access/accountStore'
import { LANDSCAPE, useMediaQuery } from '#/core/device/mediaQueries'
import { getPerfProfile, usePerfMode } from '#/core/device/perfMode'
import { useDigits, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { prepareSound } from '#/core/sound/prepareSound'
import { useWhen } from '#/core/text/useWhen'
import { whenIdle } from '#/lib/whenIdle'
import type { Person } from '#/people/person'
import { closePersonSheet, openPersonSheet } from '#/people/personSheetStore'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { animate } from '#/ui/kit/animation/animate'
import { motion } from '#/ui/kit/animation/motion'
import { EASE_KV } from '#/ui/kit/animation/transitions'
import { useMotionValue } from '#/ui/kit/animation/useMotionValue'
import { StarButton } from '../boost/StarButton'
import { topCardOf } from './CardStack'
import { type Decision, throwCard } from './cardGesture'
import { DealingSkeleton } from './DealingSkeleton'
import { DeckBackdrop } from './DeckBackdrop'
import { DeckCards } from './DeckCards'
import { AboutMapButton, DeckHeader } from './DeckHeader'
import type { DeckSheetsProps } from './DeckSheets'
import { sayRefused } from './deckNotices'
import { openDeckSheet, useDeckSheet } from './deckSheet'
import { NoCards } from './NoCards'
import { PromoPanel } from './PromoPanel'
import { remainingCards } from './pile'
import { type Deck, useDeck } from './useDeck'
import { useDeckPlace } from './useDeckPlace'
import { useRestingPile } from './useRestingPile'
import './deck.css'

const SWAP_FOG = 0.85
/** Below this height in px, the offers start folded, because the cards need the space. */
const ROOMY = 740

/** The home tab: cards of people above a map of their city. When a card leaves, only `DeckCards` renders. */
export function AroundScreen({ active }: { active: boolean }) {
  const t = useT()
  useClearGlass(active)
  const lite = usePerfMode() === 'lite'
  const onItsSide = useMediaQuery(LANDSCAPE)
  const stack = useRef<HTMLDivElement>(null)
  const fog = useMotionValue(0)
  const pan = useMotionValue(0)
  const place = useDeckPlace(onItsSide)
  const [wantsOffers, setOffers] = useState(true)
  const offers = wantsOffers && !onItsSide

  const deck = useDeck({
    onSwap: (ms) => {
      if (getPerfProfile().swipeFog) animate(fog, SWAP_FOG, { duration: ms / 1000, ease: EASE_KV })
    },
    onRefused: sayRefused,
  })
  const { play, deal } = deck

  /**
   * The current deal for callbacks that run later. It is a ref, so that the callbacks stay the same and the cards don't render again when
   * the deal grows.
   */
  const dealt = useRef(deal)
  useLayoutEffect(() => {
    dealt.current = deal
  }, [deal])

  /** Applies a decision from a person's sheet. If their card is on top, it flies away. Returns false if they have no card here. */
  function decideOnCard(decision: Decision, { id }: Person): boolean {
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
        return decideOnCard('like', person)
      },
      onGift: (_, chosen) => {
        closePersonSheet()
        openDeckSheet({ kind: 'gift', to: person, gift: chosen })
      },
    })
  }

  useEffect(() => whenIdle(prepareSound), [])

  return (
    <div className="around" data-offers={offers || undefined}>
      <DeckBackdrop deck={deck} active={active} inset={place.inset} lean={place.lift} fog={fog} pan={pan} focusY={place.focusY} />
      <div aria-hidden="true" className="around-dusk" />
      <DeckHeader deck={deck} onAvatarTap={openPerson} />
      <SanctionStrip />
      <motion.div ref={place.ref} className="deck-place" data-lite={lite || undefined} style={place.style}>
        <div className="deck-rail">
          <StarButton />
          <AboutMapButton />
        </div>
        {deck.instead === 'dealing' ? (
          <DealingSkeleton
            failed={deck.failed}
            onRetry={deck.retry}
            signedOut={deck.signedOut}
            onSignIn={() => useSignInPromptStore.getState().show('manual')}
          />
        ) : deck.instead === 'out' ? (
          <NoCards deck={deck} active={active} />
        ) : (
          <DeckCards deck={deck} stack={stack} pan={pan} onOpen={openPerson} />
        )}
      </motion.div>
      <PromoPanel
        open={offers}
        onClose={() => setOffers(false)}
        startsExpanded={innerHeight >= ROOMY}
        hint={deck.instead ? null : t('around.hint')}
        pull={place.pull}
        shift={place.shift}
      />
      {!wantsOffers && !onItsSide && <AdSlot slot="around.dock" className="deck-dock-ad" />}
      <Announcement deck={deck} />
      <Sheets deck={deck} onGiven={(to) => decideOnCard('gift', to)} />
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

const loadSheets = () => import('./DeckSheets')

/** The sheets above the cards. Their code loads when the phone is idle, or when one is to open. */
function Sheets(props: DeckSheetsProps) {
  const opened = useDeckSheet(({ sheet }) => sheet)
  const [begins, setBegins] = useState(false)
  if (opened && !begins) setBegins(true)
  useEffect(() => whenIdle(() => setBegins(true)), [])
  const { data, failed, reload } = useLoad(begins && loadSheets, [])
  // The next tap tries again, too.
  const retry = useEffectEvent(() => void (failed && reload()))
  useEffect(() => {
    if (opened) retry()
  }, [opened])
  return data ? <data.DeckSheets {...props} /> : null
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
  const rest = useRestingPile(play)
  const lying = remainingCards(deal, rest)
  const [top] = lying
  const count = rest.decided.length
  const announcementText = () => {
    if (instead === 'dealing') return t('around.dealing')
    if (instead === 'out' || !top)
      return t(reason === 'quota' ? 'around.out.title' : deal.length ? 'around.empty.title' : 'around.empty.nobody')
    return `${top.person.name} ${digits(count + 1)}/${digits(count + lying.length)}`
  }
  return (
    <p aria-live="polite" className="sr-only">
      {announcementText()}
    </p>
  )
}
