import { memo, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { Photo } from '#/ui/identity/Photo'
import { openBoost } from '../boost/becomeStar'
import { StarFoil, StarRim, StarSeal } from '../boost/StarPieces'
import { CardFrame } from './CardFrame'
import { CardInfo } from './CardInfo'
import { type Decision, followSwipe, lowerCard, resetCard, returnCard } from './cardGesture'
import type { DeckCard } from './dealDeck'
import { HouseAdCard } from './HouseAdCard'
import { MirrorCardFace } from './MirrorCardFace'

const SEAL_LANDS_MS = 380

export interface CardActions {
  /** Returns false if the card stays. */
  onDecide: (decision: Decision, card: DeckCard) => boolean
  onOpen: (person: Person) => void
  onMore: (person: Person) => void
  /** Horizontal offset of the swipe, in px. */
  onPan: (x: number) => void
}

interface SwipeCardProps extends CardActions {
  card: DeckCard
  /** 0 is the top card. A card with -1 has left the pile. */
  depth: number
  /** The decision that was undone for this card. */
  back: Decision | null
}

/** A stamp on the card that shows the decision of the current swipe. */
export const CardStamp = ({ decision, tone, label }: { decision: Decision; tone: 'love' | 'super' | 'plain'; label: string }) => (
  <span aria-hidden="true" data-stamp={decision} data-tone={tone} className="card-stamp">
    {label}
  </span>
)

/** One card of the pile. The top one can be swiped. Everything is rendered before it gets there, so that moving up costs nothing. */
export const SwipeCard = memo(function SwipeCard({ card, depth, back, onDecide, onOpen, onMore, onPan }: SwipeCardProps) {
  const t = useT()
  const element = useRef<HTMLElement>(null)
  const top = depth === 0
  const { kind, person } = card
  const starred = kind === 'person' && !!person.starred

  const decideOnCard = useEffectEvent((decision: Decision) => top && onDecide(decision, card))
  const reportPan = useEffectEvent((x: number) => onPan(x))
  const lies = depth >= 0
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again when the card shows another person
  useLayoutEffect(() => {
    const focused = document.activeElement
    if (!top && focused instanceof HTMLElement && element.current!.contains(focused)) focused.blur()
    if (!lies) return
    resetCard(element.current!)
    if (top && kind !== 'person') lowerCard(element.current!)
  }, [top, lies, person.id])
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again when the card shows another person
  useLayoutEffect(() => {
    if (lies) return followSwipe(element.current!, { onDecide: (decision) => decideOnCard(decision), onPan: (x) => reportPan(x) })
  }, [lies, person.id])
  useLayoutEffect(() => {
    if (back) returnCard(element.current!, back)
  }, [back])
  useEffect(() => {
    if (!top || !starred) return
    const timer = setTimeout(() => haptic('light'), SEAL_LANDS_MS)
    return () => clearTimeout(timer)
  }, [top, starred])

  function handleTap(): void {
    if (!top || 'moved' in element.current!.dataset || element.current!.dataset.gone) return
    haptic('light')
    if (card.kind === 'ad') card.ad.onClick?.()
    else if (card.kind === 'mirror') onDecide('like', card)
    else onOpen(person)
  }

  const passStamp = <CardStamp decision="pass" tone="plain" label={t(kind === 'mirror' ? 'mirror.later' : 'around.pass')} />
  return (
    // Not `inert`, which would recalculate the styles of everything on the card when it moves up.
    <article
      ref={element}
      data-depth={depth}
      data-kind={kind}
      data-starred={starred || undefined}
      aria-hidden={!top || undefined}
      className="deck-card"
      onClick={handleTap}
    >
      {starred && <StarRim dim={!top} />}
      {kind === 'ad' && (
        <>
          <CardFrame>
            <HouseAdCard ad={card.ad} top={top} />
          </CardFrame>
          {top && passStamp}
        </>
      )}
      {kind === 'mirror' && (
        <MirrorCardFace top={top}>
          <CardStamp decision="like" tone="super" label={t('boost.title')} />
          {passStamp}
        </MirrorCardFace>
      )}
      {kind === 'person' && (
        <>
          <CardFrame starred={starred}>
            <PersonPhoto person={person} />
            {starred && top && <StarFoil />}
            <CardInfo person={person} km={card.km} top={top} onMore={onMore} />
          </CardFrame>
          <CardStamp decision="like" tone="love" label={t('around.like')} />
          {passStamp}
          <CardStamp decision="gift" tone="super" label={t('around.gift')} />
        </>
      )}
      <span aria-hidden="true" className="card-veil" />
      {starred && top && <StarSeal onTap={openBoost} />}
    </article>
  )
})

const PersonPhoto = ({ person }: { person: Person }) => (
  <>
    <Photo key={person.id} src={person.photos[0]} fallback={person.fallback} eager />
    <span aria-hidden="true" className="card-shade" />
  </>
)
