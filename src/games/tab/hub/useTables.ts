import { elapsedSince } from '#/core/clock/serverClock'
import { useHasSession } from '#/core/session/tokens'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { OWN_TABLE, useMyTableStore } from '#/games/platform/rooms/myTableStore'
import { useSampleGames } from '#/games/platform/sampleGames'
import { type GameRoom, gameRooms, ownFirst } from '#/games/platform/tables'
import { HOUR } from '#/lib/time'

const OWN_TABLE_LIFE_MS = HOUR / 2

/** All tables, the user's own first. */
export function useTables(): readonly GameRoom[] {
  const rooms = gameRooms(
    useGamesHub((hub) => hub.rooms),
    useSampleGames(),
  )
  const alone = !useHasSession()
  const ownTable = useMyTableStore(({ table }) => table)
  const ownRooms: GameRoom[] =
    alone && ownTable && elapsedSince(ownTable.at) < OWN_TABLE_LIFE_MS
      ? [{ id: OWN_TABLE, game: ownTable.game, players: [], mine: true }]
      : []
  return [...ownRooms, ...ownFirst(rooms)]
}
