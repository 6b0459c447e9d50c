import type { Person } from '#/people/person'

/** What the lobby hands over to the game that it opens. */
interface LudoHandoff {
  /** The seat numbers, first to last, whoever opens the game. */
  order: readonly number[]
  first: number | null
  /** By seat number: who was at the table. */
  people: readonly (Person | null)[]
  cup: string | null
}

let held: LudoHandoff | null = null

export const setLudoHandoff = (handoff: LudoHandoff | null): void => {
  held = handoff
}

/** For the game that it was meant for, and no later one. */
export function takeLudoHandoff(): LudoHandoff | null {
  const handoff = held
  held = null
  return handoff
}

/** The order of turns, begun by the seat that won the opening throw. */
export function rotateToFirstSeat(order: readonly number[], first: number | null): number[] {
  const at = Math.max(0, first === null ? 0 : order.indexOf(first))
  return [...order.slice(at), ...order.slice(0, at)]
}
