import { elapsedSince } from '#/core/clock/serverClock'
import { OWN_TABLE, useMyTableStore } from '#/games/platform/rooms/myTableStore'
import { useHubList } from '#/games/platform/sampleGames'
import { type GameRoom, ownFirst } from '#/games/platform/tables'
import { HOUR } from '#/lib/time'

const OWN_TABLE_LIFE_MS = HOUR / 2

/** All tables, the user's own first. */
export function useTables(): readonly GameRoom[] {
  const rooms = useHubList('rooms') ?? []
  const ownTable = useMyTableStore(({ table }) => table)
  const ownRooms: GameRoom[] =
    ownTable && elapsedSince(ownTable.at) < OWN_TABLE_LIFE_MS ? [{ id: OWN_TABLE, game: ownTable.game, players: [], mine: true }] : []
  return [...ownRooms, ...ownFirst(rooms)]
}
