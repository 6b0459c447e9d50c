import type { Decision } from './cardGesture'
import type { PersonCard } from './dealDeck'

interface Decided {
  card: PersonCard
  decision: Decision
  /** The user's previous decision about this person. If set, the new decision cost no card. */
  earlier: Decision | null
}

/** The state of the dealt cards. Cards that aren't listed here are still in the pile. */
export interface Pile {
  /** In order, because the last one can be undone. */
  decided: readonly Decided[]
  /** Cards whose decision was undone. They are on top of all others. */
  returned: readonly PersonCard[]
  /** Ids of people who were blocked, muted or liked. Their cards can't be undone, and don't appear again. */
  gone: readonly number[]
}

export const FRESH_PILE: Pile = { decided: [], returned: [], gone: [] }

const idOf = ({ person }: PersonCard) => person.id

export const decidedIds = ({ decided, gone }: Pile): number[] => [...gone, ...decided.map(({ card }) => idOf(card))]

/** The cards in the pile, the top one first. */
export function remainingCards(deal: readonly PersonCard[], pile: Pile): PersonCard[] {
  const taken = new Set([...decidedIds(pile), ...pile.returned.map(idOf)])
  return [...pile.returned, ...deal.filter((card) => !taken.has(idOf(card)))]
}

export const addDecision = (pile: Pile, card: PersonCard, decision: Decision, earlier: Decision | null): Pile => ({
  ...pile,
  decided: [...pile.decided, { card, decision, earlier }],
  returned: pile.returned.filter((other) => idOf(other) !== idOf(card)),
})

/** Puts the last decided card back on top. */
export const undoLastDecision = ({ decided, returned, gone }: Pile): Pile => ({
  decided: decided.slice(0, -1),
  returned: [...decided.slice(-1).map(({ card }) => card), ...returned],
  gone,
})

/** Removes blocked and muted people. */
export function removePeople(pile: Pile, hidden: readonly number[]): Pile {
  const isHidden = (card: PersonCard) => hidden.includes(idOf(card))
  const left = pile.decided.filter(({ card }) => isHidden(card)).map(({ card }) => idOf(card))
  if (!left.length && !pile.returned.some(isHidden)) return pile
  return {
    decided: pile.decided.filter(({ card }) => !isHidden(card)),
    returned: pile.returned.filter((card) => !isHidden(card)),
    gone: [...pile.gone, ...left],
  }
}
