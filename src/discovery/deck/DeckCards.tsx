import { type RefObject, useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { useQuickStartAhead } from '#/account/setup/quickStartGate'
import { useLeverFlag } from '#/core/access/bootstrapStore'
import { serverDayKey } from '#/core/clock/serverDay'
import { haptic } from '#/core/device/haptics'
import { getPerfProfile } from '#/core/device/perfMode'
import { contentShown } from '#/lib/firstContent'
import { usePaintedValue } from '#/lib/usePaintedValue'
import { whenIdle } from '#/lib/whenIdle'
import type { Person } from '#/people/person'
import { useAdSlot } from '#/rewards/ads/creatives'
import { animate } from '#/ui/kit/animation/animate'
import type { MotionValue } from '#/ui/kit/animation/motionValue'
import { useImpression } from '#/ui/kit/scrolling/useImpression'
import { becomeStar } from '../boost/becomeStar'
import { useBoostMinutesLeft } from '../boost/countdown'
import { useHiddenCardText } from '../hiddenCard'
import { useMirrorStore } from '../mirrorStore'
import { CardStack, topCardOf } from './CardStack'
import { type Decision, throwCard } from './cardGesture'
import { DeckActionBar } from './DeckActionBar'
import { AD_CARD_AT, adCard, type DeckCard, MIRROR_CARD, MIRROR_CARD_AT, type PersonCard } from './dealDeck'
import { NEXT_MS } from './deckPlay'
import { openDeckSheet } from './deckSheet'
import { MirrorActionBar } from './MirrorCardFace'
import { remainingCards } from './pile'
import { queueProfileView } from './profileViewBeacon'
import type { Deck } from './useDeck'
import { useRestingPile } from './useRestingPile'

const PHOTOS_AHEAD = 3
const LETS_GO_S = 0.3

interface DeckCardsProps {
  deck: Deck
  stack: RefObject<HTMLDivElement | null>
  /** Horizontal offset of the swipe, in px. */
  pan: MotionValue<number>
  onOpen: (person: Person) => void
}

/** The pile and its buttons: everything that renders when a card leaves. */
export function DeckCards({ deck: { play, deal, live, gold }, stack, pan, onOpen }: DeckCardsProps) {
  const { deckDepth } = getPerfProfile()
  const pile = useStore(play.store)
  const { back, round, dismissed } = pile
  const restingPile = useRestingPile(play)
  const freeUndo = useLeverFlag('deck.undo_free', false)
  const remaining = remainingCards(deal, pile)
  const count = pile.decided.length
  const box = useRef<HTMLDivElement>(null)
  const { card: special, dismissSpecialCard } = useSpecialCard({
    live,
    count,
    hasPeople: remaining.length > 0,
    box,
    dismissed,
    onDismissed: play.dismiss,
  })
  const top = special?.kind ?? remaining[0]?.person.id
  /** One more card than visible is mounted in advance. When a card leaves, the next one is mounted a frame later. */
  const hasNewTop = usePaintedValue(top) !== top
  const people = remaining.slice(0, deckDepth + (hasNewTop ? 0 : 1))
  const cards = (special ? [special, ...people] : people).slice(0, deckDepth + 1)
  const first = cards[0] ?? null
  const topPerson = remainingCards(deal, restingPile)[0]?.person ?? null

  // The first-run steps cover the cards as soon as their code has loaded.
  const isSetupAhead = useQuickStartAhead()
  const shown = !isSetupAhead && first?.kind === 'person' ? first.person.id : null
  useImpression(box, shown, () => shown !== null && queueProfileView(shown))
  usePhotosAhead(remaining.slice(deckDepth + 1))
  useEffect(() => whenIdle(contentShown), [])

  /** Returns whether the card leaves. */
  function decideOnCard(decision: Decision, card: DeckCard): boolean {
    if (card.kind !== 'person') {
      animate(pan, 0, { duration: LETS_GO_S })
      return dismissSpecialCard(decision, card.kind)
    }
    if (play.isBusy()) return false
    if (decision !== 'gift') return play.decide(card, decision)
    // The user still has to choose the gift. The card stays until it is sent.
    haptic('select')
    openDeckSheet({ kind: 'gift', to: card.person, gift: null })
    return false
  }
  /** Does the same as a swipe, for the buttons. The card flies away by itself. */
  function decideOnTopCard(decision: Decision): void {
    const card = topCardOf(stack.current)
    if (first && card && decideOnCard(decision, first)) throwCard(card, decision)
  }

  return (
    <>
      <div ref={box} className="deck-cards">
        <CardStack
          key={round}
          ref={stack}
          cards={cards}
          back={back}
          light={topPerson?.photos[0]}
          onDecide={decideOnCard}
          onOpen={onOpen}
          onMore={(person) => openDeckSheet({ kind: 'report', person })}
          onPan={(x) => (x ? pan.set(x) : animate(pan, 0, { duration: LETS_GO_S }))}
        />
      </div>
      {first?.kind === 'mirror' ? (
        <MirrorActionBar onStar={() => decideOnTopCard('like')} onLater={() => decideOnTopCard('pass')} />
      ) : (
        <DeckActionBar
          card={top}
          onUndo={play.undo}
          onLock={() => haptic('warning')}
          onDecide={decideOnTopCard}
          canUndo={pile.decided.length > 0}
          locked={!gold && !freeUndo}
          giftFor={first?.kind === 'person' ? topPerson : null}
          onGift={(chosen) => {
            if (first?.kind !== 'person') decideOnTopCard('gift')
            else if (!play.isBusy()) openDeckSheet({ kind: 'gift', to: first.person, gift: chosen })
          }}
        />
      )}
    </>
  )
}

interface SpecialCardOptions {
  live: boolean
  count: number
  hasPeople: boolean
  box: RefObject<HTMLElement | null>
  dismissed: readonly DeckCard['kind'][]
  onDismissed: (kind: DeckCard['kind']) => void
}

/** An ad or the user's own card, which appears at a fixed position in the deck. Neither spends a card. */
function useSpecialCard({ live, count, hasPeople, box, dismissed, onDismissed }: SpecialCardOptions) {
  const [mirrorDealt, setMirrorDealt] = useState(false)
  const boosted = useBoostMinutesLeft() > 0
  const mirrorDay = useMirrorStore(({ day }) => day)
  const adDue = count === AD_CARD_AT && hasPeople && !dismissed.includes('ad')
  const ad = useAdSlot(adDue ? 'around.deck' : '', box)
  const isHidden = useHiddenCardText() !== null
  const mirror =
    live &&
    !isHidden &&
    count === MIRROR_CARD_AT &&
    hasPeople &&
    !boosted &&
    !dismissed.includes('mirror') &&
    (mirrorDealt || mirrorDay !== serverDayKey())
  useEffect(() => {
    if (!mirror) return
    whenIdle(() => {
      setMirrorDealt(true)
      void useMirrorStore.getState().dealt()
    })
  }, [mirror])

  function dismissSpecialCard(decision: Decision, kind: DeckCard['kind']): boolean {
    const star = kind === 'mirror' && decision !== 'pass'
    haptic(star ? 'select' : 'swipe')
    setTimeout(() => {
      onDismissed(kind)
      if (star) becomeStar()
    }, NEXT_MS)
    return true
  }
  return { card: mirror ? MIRROR_CARD : adDue && ad?.kind === 'place' ? adCard(ad) : null, dismissSpecialCard }
}

/** Preloads the photos of the next cards. */
function usePhotosAhead(cards: readonly PersonCard[]): void {
  const photos = cards
    .slice(0, PHOTOS_AHEAD)
    .map(({ person }) => person.photos[0])
    .join('\n')
  useEffect(
    () =>
      whenIdle(() => {
        for (const src of photos.split('\n')) if (src) Object.assign(new Image(), { src })
      }),
    [photos],
  )
}
