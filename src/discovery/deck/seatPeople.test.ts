import { expect, test } from 'vitest'
import { EMPTY_PERSON } from '#/people/person'
import { type DeckCard, dealDeck, MIRROR_CARD } from './dealDeck'
import { DEFAULT_DECK_FILTERS } from './deckFiltersStore'
import { seatPeople } from './seatPeople'

const deal = [0, 1, 2, 3, 4, 5].map((id): DeckCard => ({ kind: 'person', person: { ...EMPTY_PERSON, id }, km: null }))
const idsOf = (seats: readonly DeckCard[]) => seats.map(({ person }) => person.id)

test('a new person gets the card that has left, and all others keep theirs', () => {
  const first = seatPeople([], deal.slice(0, 4))
  expect(idsOf(first)).toEqual([0, 1, 2, 3])
  const gone = seatPeople(first, deal.slice(1, 4))
  expect(gone).toBe(first)
  const next = seatPeople(gone, deal.slice(1, 5))
  expect(idsOf(next)).toEqual([4, 1, 2, 3])
  expect(idsOf(seatPeople(next, deal.slice(0, 4)))).toEqual([0, 1, 2, 3])
})

test('special cards have no seat, and a person whose data changes keeps theirs', () => {
  const first = seatPeople([], [MIRROR_CARD, ...deal.slice(0, 3)])
  expect(idsOf(first)).toEqual([0, 1, 2])
  const nearer: DeckCard = { kind: 'person', person: { ...EMPTY_PERSON, id: 1 }, km: 2 }
  expect(seatPeople(first, [deal[0]!, nearer, deal[2]!])).toEqual([deal[0], nearer, deal[2]])
})

test('when more people are dealt, visible cards don’t render again', () => {
  const people = deal.map(({ person }) => person)
  const rest = {
    hidden: [],
    live: true,
    scope: { mode: 'country' },
    filters: DEFAULT_DECK_FILTERS,
    gold: false,
    from: null,
    parked: null,
  } as const
  const seats = seatPeople([], dealDeck({ people: people.slice(0, 3), ...rest }))
  expect(seatPeople(seats, dealDeck({ people, ...rest }).slice(0, 3))).toBe(seats)
})
