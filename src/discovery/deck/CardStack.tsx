import { type Ref, useState } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import type { Decision } from './cardGesture'
import type { DeckCard } from './dealDeck'
import { type CardActions, SwipeCard } from './SwipeCard'
import { seatPeople } from './seatPeople'
import './deck.css'

interface CardStackProps extends CardActions {
  /** The first one lies on top. */
  cards: readonly DeckCard[]
  /** How the one on top was decided before it was taken back. */
  back: Decision | null
  /** The photo whose light falls on the city. */
  light?: string
  ref?: Ref<HTMLDivElement>
}

/** A small pile of people. */
export function CardStack({ cards, back, light, ref, ...actions }: CardStackProps) {
  const lite = usePerfMode() === 'lite'
  const [seats, setSeats] = useState<readonly DeckCard[]>([])
  const seated = seatPeople(seats, cards)
  if (seated !== seats) setSeats(seated)
  const laid = (card: DeckCard, key: string) => {
    const depth = cards.indexOf(card)
    return <SwipeCard key={key} card={card} depth={depth} back={depth ? null : back} {...actions} />
  }
  return (
    <div className="card-stack">
      {!lite && light && <img key={light} src={light} alt="" aria-hidden="true" draggable={false} className="card-light" />}
      <div ref={ref} className="contents">
        {seats.map((card, seat) => laid(card, `seat${seat}`))}
        {cards.filter(({ kind }) => kind !== 'person').map((card) => laid(card, card.kind))}
      </div>
    </div>
  )
}

/** The card on top of a pile. */
export const topCardOf = (stack: HTMLElement | null): HTMLElement | null => stack?.querySelector<HTMLElement>('[data-depth="0"]') ?? null
