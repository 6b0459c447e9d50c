import type { Person } from '#/people/person'

/** Data that the lobby passes to the game that it opens. */
interface LudoHandoff {
  /** The seats in turn order, regardless of who has the first turn. */
  order: readonly number[]
  first: number | null
  /** The people at the table, by seat number. */
  people: readonly (Person | null)[]
  cup: string | null
}

let pendingHandoff: LudoHandoff | null = null

export const setLudoHandoff = (handoff: LudoHandoff | null): void => {
  pendingHandoff = handoff
}

/** Can be taken only once, so that no later game gets it. */
export function takeLudoHandoff(): LudoHandoff | null {
  const handoff = pendingHandoff
  pendingHandoff = null
  return handoff
}

/** The turn order, starting with the seat that has won the first throw. */
export function rotateToFirstSeat(order: readonly number[], first: number | null): number[] {
  const at = Math.max(0, first === null ? 0 : order.indexOf(first))
  return [...order.slice(at), ...order.slice(0, at)]
}
