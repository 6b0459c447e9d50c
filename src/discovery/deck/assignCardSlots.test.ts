/*
 * Checks that each person stays in the same seat from one deal to the next. The tests pass the
 * seats from one call into the following one, since the assignment depends on them. `toBe` is
 * deliberate: when nothing changes, the same array must come back, not just an equal one.
 */
import { expect, test } from 'vitest'
import { EMPTY_PERSON } from '#/people/person'
import { assignCardSlots } from './assignCardSlots'
import { type DeckCard, dealDeck, MIRROR_CARD } from './dealDeck'
import { DEFAULT_DECK_FILTERS } from './deckFiltersStore'

const deal = [0, 1, 2, 3, 4, 5].map((id): DeckCard => ({ kind: 'person', person: { ...EMPTY_PERSON, id }, km: null }))
const idsOf = (seats: readonly DeckCard[]) => seats.map(({ person }) => person.id)

test('a new person gets the card that has left, and all others keep theirs', () => {
  const first = assignCardSlots([], deal.slice(0, 4))
  expect(idsOf(first)).toEqual([0, 1, 2, 3])
  // Person 0 has left and nobody is new, so the seat keeps its old card.
  const gone = assignCardSlots(first, deal.slice(1, 4))
  expect(gone).toBe(first)
  const next = assignCardSlots(gone, deal.slice(1, 5))
  expect(idsOf(next)).toEqual([4, 1, 2, 3])
  // Person 4 has left, so 0 takes over that seat.
  expect(idsOf(assignCardSlots(next, deal.slice(0, 4)))).toEqual([0, 1, 2, 3])
})

test('special cards have no seat, and a person whose data changes keeps theirs', () => {
  const first = assignCardSlots([], [MIRROR_CARD, ...deal.slice(0, 3)])
  expect(idsOf(first)).toEqual([0, 1, 2])
  const nearer: DeckCard = { kind: 'person', person: { ...EMPTY_PERSON, id: 1 }, km: 2 }
  expect(assignCardSlots(first, [deal[0]!, nearer, deal[2]!])).toEqual([deal[0], nearer, deal[2]])
})

test('when more people are dealt, visible cards don’t render again', () => {
  const people = deal.map(({ person }) => person)
  const rest = {
    hidden: [],
    live: true,
    scope: { mode: 'country' },
    filters: DEFAULT_DECK_FILTERS,
    gold: false,
    // A constant distance lets `dealDeck` reuse its cached card objects, which the identity check
    // below relies on.
    distanceTo: () => null,
    parked: null,
  } as const
  const seats = assignCardSlots([], dealDeck({ people: people.slice(0, 3), ...rest }))
  expect(assignCardSlots(seats, dealDeck({ people, ...rest }).slice(0, 3))).toBe(seats)
})
