import type { RoomWire } from '#/games/platform/hub/rooms'
import { type GameMatch, ownSeat } from '#/games/platform/match/gameMatch'
import type { Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { LUDO_SEAT_ORDER, OWN_SEAT } from '../rules/ludoSeats'
import { ludoStateFromWire } from '../rules/ludoState'

/** The players of a table that isn't full yet, by seat. The user's own entry is null, because their seat renders itself. */
export type LobbyPeople = Readonly<Record<number, Person | null>>

export const lobbyOrder = (seats: number): readonly number[] => (seats === 2 ? LUDO_SEAT_ORDER.two : LUDO_SEAT_ORDER.four)

/** Assigns the seats: first the user, then the others in the order in which they joined. */
export function assignSeats(order: readonly number[], others: readonly (Person | null)[]): LobbyPeople {
  const seated = others.slice(0, order.length - 1).map((person, k) => [order[k + 1]!, person] as const)
  return { [OWN_SEAT]: null, ...Object.fromEntries(seated) }
}

export const othersIn = ({ players }: RoomWire, myId: number | null): (Person | null)[] =>
  players.filter(({ user }) => user.id !== myId).map(({ user }) => toPersonCached(user))

/** The seat with the first turn: the highest throw, or the first of equal ones. */
export const openingSeat = (order: readonly number[], throws: Readonly<Record<number, number>>): number =>
  order.reduce((best, seat) => (throws[seat]! > throws[best]! ? seat : best))

/** A user who has finished can join another game, even if the others are still playing. */
export const hasMovesLeft = (match: GameMatch): boolean =>
  !ludoStateFromWire(match.board).ranking.includes(ownSeat(match, false) ?? OWN_SEAT)
