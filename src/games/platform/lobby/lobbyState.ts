import { createStore, type StoreApi } from 'zustand'
import { isMe } from '#/account/ownIdentity'
import type { TextKey } from '#/core/i18n/translate'
import type { AnyGameId } from '../games'
import { openTablesOfMine, type RoomWire } from '../hub/rooms'
import type { GameMatch } from '../match/gameMatch'
import { hasOnlyBlocked } from './announceMatch'
import type { LobbyAddress } from './lobbyAddress'
import { isUnshared, useWaitedMatches } from './waitedMatches'

/** The table where the user is waiting. */
interface LobbyTable {
  id: number
  code: string
  /** When it closes, in server time. */
  until: number | null
  /** The value that `saveMatchKind` has returned for the table, such as the length of its match. Unknown for tables of others. */
  kind?: string
}

export interface LobbyState {
  /**
   * Where the user waits for a match:
   *
   *     idle ──search──▶ queue ──stop, or nobody came──▶ idle, or back to the open table
   *     idle ──open or join a table──▶ table ──leave, or it has closed──▶ idle
   *     any ──a match begins──▶ idle, with the match in `found`
   */
  mode: 'idle' | 'queue' | 'table'
  /** The search or table is minimised, so that the user can see the lobby. */
  folded: boolean
  /** When the search began. */
  since: number
  /** The search gets no responses at the moment. */
  cutOff: boolean
  /** The search has ended without an opponent. */
  nobody: boolean
  /** Null while it is being created. A friend's table stays open during a search. */
  table: LobbyTable | null
  /** The user has cancelled the last search or left the last table here. Until they want to play again, a match opens only if they agree. */
  hasStopped: boolean
  /** The cup for which the user plays. */
  cupId: string | null
  /** A friend's table that the user has to confirm before joining. */
  tableToConfirm: RoomWire | null
  found: GameMatch | null
  /** The opponent comes from the queue, and not from an invitation. */
  drawn: boolean
  notice: TextKey | null
  /** The user is entering a table's code. */
  entering: boolean
  codeError: TextKey | null
}

export type LobbyStore = StoreApi<LobbyState>

/** Settings that differ between games. */
export interface LobbySetup {
  game: AnyGameId
  /** The picture that hops during the search. Default: dice. */
  toy?: string
  /** Requests an opponent. Default: the game's queue. */
  requestMatch?: (cupId: string | null) => Promise<GameMatch | null>
  /**
   * Saves the kind of match that the user wants, and resolves to it, or to null if that has failed. The server uses the host's when another
   * player joins, so it mustn't change while a table is open.
   */
  saveMatchKind?: () => Promise<string | null>
  /** The lobby is a table open to everyone, until the user invites somebody. */
  isPublic?: boolean
  /** The players of a cup whose matches begin at public tables. Needed because a table doesn't say for which cup it was opened. */
  cupPlayers?: (cupId: string) => Promise<readonly number[]>
  /** Whether a running match is what the user is looking for. Default: any match of the same game. */
  isWanted?: (match: GameMatch) => boolean
  /** The longest duration of a search. */
  longestMs?: number
  /** Without an account, the user plays against the built-in opponent, which joins their search or table. */
  bot?: { play: () => unknown; comesMs: { queue: number; table: number }; code: string }
}

/** Another player has opened the table, and anyone may join. */
const isOfStranger = (room: RoomWire): boolean => !room.private && !isMe(room.host_id)

/** The tables of this lobby where the user has a seat. They stay open while the user is elsewhere. Those of strangers come last. */
const tablesToReturnTo = ({ game, isPublic = false }: LobbySetup): RoomWire[] =>
  openTablesOfMine()
    .filter((room) => room.game === game && (room.private || isPublic))
    .sort((a, b) => Number(isOfStranger(a)) - Number(isOfStranger(b)))
export const ownTables = (setup: LobbySetup): RoomWire[] => tablesToReturnTo(setup).filter(({ host_id }) => isMe(host_id))

export const tableOf = ({ id, code, expires_at }: RoomWire): LobbyTable => ({
  id,
  code,
  until: expires_at || null,
  kind: useWaitedMatches.getState().kinds[id],
})

/** The state of a user whose table is still open. Null if they have none, or came for another table or a cup. */
export function ownTableState(setup: LobbySetup, { room, cup, friend }: LobbyAddress): Partial<LobbyState> | null {
  const isAwaited = (table: RoomWire) =>
    !hasOnlyBlocked(table) && (friend ? !isOfStranger(table) : table.players.length > 1 || !isUnshared(table.id))
  const friendRoom = room === null && cup === null && tablesToReturnTo(setup).find(isAwaited)
  return friendRoom ? { mode: 'table', folded: true, table: tableOf(friendRoom) } : null
}

export const createLobbyStore = (setup: LobbySetup, address: LobbyAddress): LobbyStore =>
  createStore<LobbyState>(() => ({
    mode: 'idle',
    folded: false,
    since: 0,
    cutOff: false,
    nobody: false,
    table: null,
    hasStopped: false,
    cupId: address.cup,
    tableToConfirm: null,
    found: null,
    drawn: false,
    notice: null,
    entering: false,
    codeError: null,
    ...ownTableState(setup, address),
  }))
