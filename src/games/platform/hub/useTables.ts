/*
 * Merges the hub's rooms with the sample games, and puts the table from `useMyTableStore` in front
 * while the token store's `has` is false.
 */
import { elapsedSince } from '#/core/net/serverClock'
import { useTokenStore } from '#/core/net/tokens'
import { HOUR } from '#/lib/time'
import { useMyTableStore } from '../rooms/myTableStore'
import { useSampleGames } from '../sampleGames'
import { type GameRoom, gameRooms, ownFirst } from '../tables'
import { useGamesHub } from './hubStore'

const OWN_TABLE_LIFE_MS = HOUR / 2

/** All tables, the person's own first. */
export function useTables(): readonly GameRoom[] {
  const rooms = gameRooms(
    useGamesHub((hub) => hub.rooms),
    useSampleGames(),
  )
  const alone = useTokenStore(({ has }) => !has)
  const own = useMyTableStore(({ table }) => table)
  // The entry needs an age below half an hour: 29 minutes pass, 30 don't. No timer runs here, so
  // it disappears at the next render after that.
  const mine: GameRoom[] =
    alone && own && elapsedSince(own.at) < OWN_TABLE_LIFE_MS ? [{ id: 'mine', game: own.game, players: [], mine: true }] : []
  return [...mine, ...ownFirst(rooms)]
}
