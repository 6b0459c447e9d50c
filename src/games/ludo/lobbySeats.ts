import type { RoomWire } from '#/games/platform/hub/rooms'
import { type GameMatch, ownSeat } from '#/games/platform/match/gameMatch'
import type { Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { LUDO_SEAT_ORDER, OWN_SEAT } from './ludoSeats'
import { ludoStateFromWire } from './ludoState'

/** Somebody at a table that still fills. Nobody in the person's own place: they draw themselves. */
export type LobbyPeople = Readonly<Record<number, Person | null>>

export const lobbyOrder = (seats: number): readonly number[] => (seats === 2 ? LUDO_SEAT_ORDER.two : LUDO_SEAT_ORDER.four)

/** By seat: the person first, the others in the order in which they came. */
export function seatPeople(order: readonly number[], others: readonly (Person | null)[]): LobbyPeople {
  const seated = others.slice(0, order.length - 1).map((person, k) => [order[k + 1]!, person] as const)
  return { [OWN_SEAT]: null, ...Object.fromEntries(seated) }
}

export const othersIn = ({ players }: RoomWire, myId: number | null): (Person | null)[] =>
  players.filter(({ user }) => user.id !== myId).map(({ user }) => toPersonCached(user))

/** Who opens the game: the highest throw, and of equal ones the first in the order of seats. */
export const openingSeat = (order: readonly number[], throws: Readonly<Record<number, number>>): number =>
  order.reduce((best, seat) => (throws[seat]! > throws[best]! ? seat : best))

/** Whoever has their place is free for another game, though the others play on. */
export const hasMovesLeft = (match: GameMatch): boolean =>
  !ludoStateFromWire(match.board).ranking.includes(ownSeat(match, false) ?? OWN_SEAT)
