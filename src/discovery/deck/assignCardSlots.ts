import type { DeckCard } from './dealDeck'

/**
 * Assigns people to card components. The component that has left the pile is reused for the next person, so that none is mounted while
 * cards fly.
 */
export function assignCardSlots(seats: readonly DeckCard[], cards: readonly DeckCard[]): readonly DeckCard[] {
  const lying = new Map(cards.filter(({ kind }) => kind === 'person').map((card) => [card.person.id, card]))
  const coming = new Map(lying)
  for (const { person } of seats) coming.delete(person.id)
  const next = [...coming.values()]
  const seated = seats.map((card) => lying.get(card.person.id) ?? next.shift() ?? card)
  return next.length || seated.some((card, seat) => card !== seats[seat]) ? [...seated, ...next] : seats
}
