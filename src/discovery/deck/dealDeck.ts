import { EMPTY_PERSON, type Person } from '#/people/person'
import type { AdCreative } from '#/rewards/ads/creatives'
import { type DeckFilters, effectiveFilters, matchesDeckFilters } from './deckFiltersStore'
import { type DiscoveryScope, inScope } from './discoveryStore'

/** The positions of special cards in the deck. */
export const AD_CARD_AT = 3
export const MIRROR_CARD_AT = 15

/** A card of the deck: a person, an ad, or the user's own card. */
export type DeckCard =
  | { kind: 'person'; person: Person; km: number | null }
  | { kind: 'ad'; person: Person; ad: AdCreative }
  | { kind: 'mirror'; person: Person }

export type PersonCard = Extract<DeckCard, { kind: 'person' }>

export const adCard = (ad: AdCreative): DeckCard => ({ kind: 'ad', person: EMPTY_PERSON, ad })
export const MIRROR_CARD: DeckCard = { kind: 'mirror', person: { ...EMPTY_PERSON, id: -2, fallback: 'mirror' } }

const laid = new WeakMap<Person, PersonCard>()
/** Returns the same object while nothing has changed, so that visible cards don't render again when more people are loaded. */
function personCard(person: Person, km: number | null): PersonCard {
  const known = laid.get(person)
  if (known?.km === km) return known
  const card: PersonCard = { kind: 'person', person, km }
  laid.set(person, card)
  return card
}

interface Deal {
  people: readonly Person[]
  /** Ids of blocked and muted people. */
  hidden: readonly number[]
  /** The server has already applied scope and filters. */
  live: boolean
  scope: DiscoveryScope
  filters: DeckFilters
  gold: boolean
  /** In kilometres; null if it is unknown. */
  distanceTo: (person: Person) => number | null
  /** The person whom a guest wanted to decide on before signing in. Their card comes first. */
  parked: number | null
}

export function dealDeck({ people, hidden, live, scope, filters, gold, distanceTo, parked }: Deal): PersonCard[] {
  const unwanted = new Set(hidden)
  const wanted = effectiveFilters(filters, { gold, nearby: scope.mode === 'nearby' })
  const cards = people
    .filter((person) => !unwanted.has(person.id) && (live || inScope(person, scope)))
    .map((person) => personCard(person, distanceTo(person)))
    .filter(({ person, km }) => live || matchesDeckFilters(person, km, wanted))
  const first = cards.findIndex(({ person }) => person.id === parked)
  return first > 0 ? [cards[first]!, ...cards.slice(0, first), ...cards.slice(first + 1)] : cards
}
