import type { Decision } from './cardGesture'
import type { PersonCard } from './dealDeck'

interface Decided {
  card: PersonCard
  decision: Decision
}

/** What has become of the cards that were dealt. Whoever isn't named here still lies there. */
export interface Pile {
  /** In order: the last one can be taken back. */
  decided: readonly Decided[]
  /** Taken back: they lie on top, whoever was dealt since. */
  returned: readonly PersonCard[]
  /** Decided, and blocked or muted since: they neither come nor return. */
  gone: readonly number[]
}

export const FRESH_PILE: Pile = { decided: [], returned: [], gone: [] }

const idOf = ({ person }: PersonCard) => person.id

/** Everybody who was decided on. */
export const decidedIds = ({ decided, gone }: Pile): number[] => [...gone, ...decided.map(({ card }) => idOf(card))]

/** The cards that lie there, the top one first. */
export function lyingCards(deal: readonly PersonCard[], pile: Pile): PersonCard[] {
  const taken = new Set([...decidedIds(pile), ...pile.returned.map(idOf)])
  return [...pile.returned, ...deal.filter((card) => !taken.has(idOf(card)))]
}

export const decide = (pile: Pile, card: PersonCard, decision: Decision): Pile => ({
  ...pile,
  decided: [...pile.decided, { card, decision }],
  returned: pile.returned.filter((other) => idOf(other) !== idOf(card)),
})

/** The last decided card lies on top again. */
export const takeBack = ({ decided, returned, gone }: Pile): Pile => ({
  decided: decided.slice(0, -1),
  returned: [...decided.slice(-1).map(({ card }) => card), ...returned],
  gone,
})

/** Without people whom the person doesn't want to see. */
export function hide(pile: Pile, hidden: readonly number[]): Pile {
  const isHidden = (card: PersonCard) => hidden.includes(idOf(card))
  const left = pile.decided.filter(({ card }) => isHidden(card)).map(({ card }) => idOf(card))
  if (!left.length && !pile.returned.some(isHidden)) return pile
  return {
    decided: pile.decided.filter(({ card }) => !isHidden(card)),
    returned: pile.returned.filter((card) => !isHidden(card)),
    gone: [...pile.gone, ...left],
  }
}
