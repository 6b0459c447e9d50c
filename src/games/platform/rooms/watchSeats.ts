import type { Person } from '#/people/person'

/** A sample ludo table that can only be watched. The server doesn't know it. */
interface WatchedTable {
  /** By seat number. */
  seats: (Person | null)[]
  /** The seat numbers in playing order. */
  order: number[]
}

let pendingTable: WatchedTable | null = null

/** Sets the players of the table that opens next. */
export const setWatchSeats = (seats: (Person | null)[], order: number[]): void => {
  pendingTable = { seats, order }
}

/** Returns the table to the board, only once. */
export function takeWatchSeats(): WatchedTable | null {
  const table = pendingTable
  pendingTable = null
  return table
}
