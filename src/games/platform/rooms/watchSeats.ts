import type { Person } from '#/people/person'

/** A ludo table that is only watched, and that no server knows. */
interface WatchedTable {
  /** By seat number. */
  seats: (Person | null)[]
  /** The seat numbers in the order of their turns. */
  order: number[]
}

let held: WatchedTable | null = null

/** Who sits where at the table that is opened next. */
export const setWatchSeats = (seats: (Person | null)[], order: number[]): void => {
  held = { seats, order }
}

/** For the board, once. */
export function takeWatchSeats(): WatchedTable | null {
  const table = held
  held = null
  return table
}
