import { type Ref, useState } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import { assignCardSlots } from './assignCardSlots'
import type { Decision } from './cardGesture'
import type { DeckCard } from './dealDeck'
import { type CardActions, SwipeCard } from './SwipeCard'
import './deck.css'

interface CardStackProps extends CardActions {
  /** The first card is on top. */
  cards: readonly DeckCard[]
  /** The decision that was undone for the top card. */
  back: Decision | null
  /** The photo whose colours light up the map behind the cards. */
  light?: string
  ref?: Ref<HTMLDivElement>
}

/** The visible pile of cards. */
export function CardStack({ cards, back, light, ref, ...actions }: CardStackProps) {
  const lite = usePerfMode() === 'lite'
  const [seats, setSeats] = useState<readonly DeckCard[]>([])
  const seated = assignCardSlots(seats, cards)
  if (seated !== seats) setSeats(seated)
  const renderCard = (card: DeckCard, key: string) => {
    const depth = cards.indexOf(card)
    return <SwipeCard key={key} card={card} depth={depth} back={depth ? null : back} {...actions} />
  }
  return (
    <div className="card-stack">
      {!lite && light && <img key={light} src={light} alt="" aria-hidden="true" draggable={false} className="card-light" />}
      <div ref={ref} className="contents">
        {seats.map((card, seat) => renderCard(card, `seat${seat}`))}
        {cards.filter(({ kind }) => kind !== 'person').map((card) => renderCard(card, card.kind))}
      </div>
    </div>
  )
}

export const topCardOf = (stack: HTMLElement | null): HTMLElement | null => stack?.querySelector<HTMLElement>('[data-depth="0"]') ?? null
