import { isMe } from '#/account/ownIdentity'
import type { TextKey } from '#/core/i18n/translate'
import { retryUntilSuccess } from '#/core/net/connection/retry'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { pause, SECOND } from '#/lib/time'
import { gamesState } from '../hub/hubStore'
import { refreshRooms } from '../hub/refreshHub'
import { isLeaving, openTablesOfMine, type RoomWire, tablesToJoin } from '../hub/rooms'
import type { GameMatch } from '../match/gameMatch'
import { createRoom, fetchRoom, type JoinOutcome, joinRoom, leaveRoom, type RoomOutcome } from '../rooms/roomCalls'
import { announceMatch, hasOnlyBlocked, openWantedMatch, resumeMatchInstead } from './announceMatch'
import type { LobbyAddress } from './lobbyAddress'
import type { LobbySearch } from './lobbySearch'
import { type LobbySetup, type LobbyStore, ownTableState, ownTables, tableOf } from './lobbyState'
import { isUnshared, noteKind, noteShared } from './waitedMatches'

/** Tables opened within this time count as simultaneous, because neither host could see the other's. */
const AT_ONCE_MS = 30 * SECOND
/** The pause after an attempt to join another table has failed. */
const RETRY_MS = 5 * SECOND

/** The message for each reason why a table can't be reached. */
export const TABLE_ERROR: Record<(JoinOutcome & { ok: false })['why'], TextKey> = {
  ...FAILURE_TEXTS,
  offline: 'lobby.offline',
  account: 'lobby.offline',
  full: 'lobby.code.full',
  closed: 'lobby.code.gone',
  refused: 'lobby.code.gone',
}

export const hasOwnSeat = ({ players }: RoomWire): boolean => players.some(({ user }) => isMe(user.id))

/**
 * The user's seat at a public table:
 * `free`: anyone may join, and the match would begin. So it is given up in the background, or for another table that needs a player.
 * `kept`: others may be on their way to the table, so the user stays.
 * `moving`: the user is joining another table.
 * `paused`: it was given up in the background, and the user gets one again on return.
 */
type Seat = 'free' | 'kept' | 'moving' | 'paused'

/** The table where the user of a lobby waits for others: their own, or that of another player. */
export function createLobbyTable(
  setup: LobbySetup,
  address: LobbyAddress,
  { getState: get, setState: set }: LobbyStore,
  search: LobbySearch,
  isWanted: (match: GameMatch) => boolean,
) {
  const { game, isPublic = false } = setup
  let seat: Seat = get().table || address.room !== null ? 'kept' : 'free'
  /** The last table where the user has lost their seat in the background. */
  let pausedTable: number | undefined
  /** The players of the same cup. */
  let rivals: readonly number[] = []

  /** Increases whenever the user begins to wait for a table, or leaves one. */
  let attempt = 0
  /** Returns a function that says whether the user has changed their mind since, or a match has begun. */
  function watchAttempt(): () => boolean {
    const ownAttempt = attempt
    return () => ownAttempt !== attempt || get().found !== null
  }
  /** From now on, the user waits for a table. */
  function beginAttempt(): () => boolean {
    attempt++
    set({ mode: 'table', folded: false, hasStopped: false })
    return watchAttempt()
  }
  function forgetTable(): void {
    attempt++
    set({ mode: 'idle', folded: false, table: null })
  }

  async function openTable(isPrivate = !isPublic): Promise<void> {
    // The user stays there if no other table can be opened.
    const earlier = get().table
    const isGivenUp = beginAttempt()
    // Others can be invited even before the table exists.
    seat = 'free'
    set({ table: null })
    // The cup may have come with the address, or been deselected since.
    const cupId = isPrivate ? null : get().cupId
    const kind = await setup.saveMatchKind?.()
    if (isGivenUp()) return
    const made: RoomOutcome = kind === null ? { ok: false, why: 'refused' } : await createRoom(game, cupId, isPrivate)
    if (isGivenUp()) return void (made.ok && leaveRoom(made.room.id))
    if (!made.ok) {
      seat = 'free'
      const notice = made.why === 'refused' ? 'lobby.table.failed' : TABLE_ERROR[made.why]
      return set({ mode: earlier ? 'table' : 'idle', table: earlier, notice })
    }
    if (kind) noteKind(made.room.id, kind)
    if (isPublic && isPrivate) noteShared(made.room.id, false)
    set({ table: tableOf(made.room) })
    for (const room of ownTables(setup)) if (!room.private && room.id !== made.room.id) void leaveRoom(room.id)
    if (cupId) [rivals = []] = await Promise.all([setup.cupPlayers?.(cupId), refreshRooms()])
    checkTable()
  }

  /**
   * The user waits in one place only. Beside a public table, private ones stay open if friends wait there, or may have been told the code.
   */
  function waitAtTable(room: RoomWire): void {
    search.stop()
    // Only people who were invited know a private table.
    seat = room.private || address.room !== null ? 'kept' : 'free'
    // Set before the other tables close. Otherwise a notice would say that this one has.
    set({ mode: 'table', folded: false, entering: false, table: tableOf(room) })
    const mayStay = (other: RoomWire) => !room.private && other.private && (!isMe(other.host_id) || isUnshared(other.id))
    for (const other of openTablesOfMine()) if (other.game === game && other.id !== room.id && !mayStay(other)) void leaveRoom(other.id)
  }

  /** Waits at another table of the user that is still open. */
  function returnToTable(room: RoomWire): void {
    beginAttempt()
    waitAtTable(room)
  }

  /**
   * Joins another player's table. A user who has changed their mind by then leaves it again, unless the match has begun: an opponent is
   * waiting there.
   */
  async function takeSeat(id: number | string): Promise<JoinOutcome> {
    const isGivenUp = watchAttempt()
    set({ hasStopped: false })
    const outcome = await joinRoom(id)
    if (!outcome.ok) return outcome
    if (outcome.match) announceMatch(outcome.match)
    else if (isGivenUp()) void leaveRoom(id)
    else waitAtTable(outcome.room)
    return outcome
  }
  /** The same, with a notice if it fails. */
  async function joinTable(id: number | string): Promise<void> {
    const isGivenUp = watchAttempt()
    set({ tableToConfirm: null, notice: null })
    const outcome = await takeSeat(id)
    if (!outcome.ok && !isGivenUp()) set({ notice: TABLE_ERROR[outcome.why] })
  }

  /** Goes to a table where the user may already have a seat. */
  async function visitTable(id: number): Promise<void> {
    const isGivenUp = beginAttempt()
    const response = await fetchRoom(id)
    if (isGivenUp()) return
    // Without a response, a user who has just taken a seat still has it.
    const known = response.ok || response.why === 'refused' ? null : gamesState().roomsWire[id]
    const room = known && hasOwnSeat(known) ? known : response.room
    if (room && !hasOwnSeat(room)) await joinTable(id)
    else if (room?.state === 'open') waitAtTable(room)
    else if (room?.state === 'started' && room.match_id !== null) await openWantedMatch(room.match_id)
    else set({ notice: TABLE_ERROR[response.ok ? 'closed' : response.why] })
    if (!isGivenUp() && !get().table) forgetTable()
  }

  /** Looks for a seat at the public tables of others, and opens one if there is none. */
  async function joinAnyTable(): Promise<void> {
    const isGivenUp = beginAttempt()
    await refreshRooms()
    for (const { id } of tablesToJoin(game)) if (isGivenUp() || (await takeSeat(id)).ok) return
    if (!isGivenUp()) await openTable()
  }

  /**
   * Continues a match that the user left unfinished, or opens a table. If the running matches aren't known yet, the match is found while the
   * user waits there.
   */
  async function resumeOrOpenTable(): Promise<void> {
    const isGivenUp = beginAttempt()
    if (gamesState().active && (await resumeMatchInstead({ game, isWanted, isGivenUp }))) return
    if (!isGivenUp()) await openTable()
  }

  /** Called when the server's tables have changed. Matches that begin there are opened like all others. */
  function checkTable(): void {
    const { mode, table, found, cupId } = get()
    const own = isPublic && mode === 'table' && (table || seat === 'free') && cupId === null ? ownTables(setup) : []
    // A friend was told the code of a private table. At a public one, a match with strangers could begin.
    const joined = own.find((room) => room.private && room.players.length > 1)
    if (joined && (own.length > 1 || joined.id !== table?.id)) return void returnToTable(joined)
    // The user's table may become known only after the lobby has opened.
    const ownTable = !isPublic && mode === 'idle' && !attempt && !found && ownTableState(setup, address)
    if (ownTable) return void set(ownTable)
    const room = mode !== 'idle' && table ? gamesState().roomsWire[table.id] : undefined
    // Nothing opens a match with a blocked person.
    const isLost = room?.state === 'started' && hasOnlyBlocked(room)
    if (!room || (room.state === 'started' && !isLost)) return
    const isOpen = room.state === 'open'
    if (isOpen && hasOwnSeat(room)) return void joinOtherTable(room)
    if (mode === 'queue') return void set({ table: null })
    forgetTable()
    if (isLost) set({ notice: 'game.room.blocked' })
    // The user has left a friend's table elsewhere on this phone, such as at the end of a match where they wanted to play again.
    else if (isPublic || !isLeaving(room.id)) set({ notice: isOpen ? 'lobby.table.left' : 'lobby.code.gone' })
  }

  /**
   * If two users wait for the same match, each at their own table, the later one joins the other. This requires that they came at the same
   * time, or play in the same cup. A user who waits alone also joins two or more others at a later table, because those stay there.
   */
  async function joinOtherTable({ id, players, host_id, expires_at }: RoomWire): Promise<void> {
    // Joining would close the sheet in which the user enters a friend's code.
    if (!isPublic || seat !== 'free' || get().entering || !isMe(host_id) || players.length > 1) return
    const isForSameMatch = (room: RoomWire) =>
      get().cupId === null ? expires_at - room.expires_at < AT_ONCE_MS : rivals.includes(room.host_id)
    const other = tablesToJoin(game).find((room) => (room.id < id || room.players.length > 1) && isForSameMatch(room))
    if (!other) return
    seat = 'moving'
    // A refusal updates the tables, which leads here again.
    if (!(await takeSeat(other.id)).ok) await pause(RETRY_MS)
    if (seat === 'moving') seat = 'free'
  }

  function pauseSeat(): void {
    const { mode, table } = get()
    if (!isPublic || seat === 'kept' || mode !== 'table') return
    seat = 'paused'
    forgetTable()
    if (!table) return
    pausedTable = table.id
    void leaveRoom(table.id)
  }
  /** Returns whether there was one. */
  function giveUpPausedSeat(): boolean {
    const isPaused = seat === 'paused'
    if (isPaused) seat = 'free'
    return isPaused
  }
  /** Returns to the same table if others are still waiting there. Otherwise opens a new one. */
  async function resumeSeat(): Promise<void> {
    if (seat !== 'paused' || get().found) return
    const isGivenUp = beginAttempt()
    seat = 'free'
    // The network may return later than the user.
    await retryUntilSuccess(() => isGivenUp() || refreshRooms())
    const isThere = pausedTable !== undefined && gamesState().roomsWire[pausedTable]?.state === 'open'
    if (isGivenUp() || (isThere && (await takeSeat(pausedTable!)).ok)) return
    if (!isGivenUp()) await openTable()
  }

  return {
    openTable,
    waitAtTable,
    takeSeat,
    joinTable,
    visitTable,
    joinAnyTable,
    resumeOrOpenTable,
    checkTable,
    pauseSeat,
    giveUpPausedSeat,
    resumeSeat,
    /** The user has left the lobby. A table that doesn't exist yet isn't needed, unless others were invited to it. */
    stopOpening(): void {
      if (get().mode === 'table' && !get().table?.id && seat !== 'kept') forgetTable()
    },
    /**
     * Others are being invited. At a public table, a stranger could take their seat, so a user who waits there alone gets a private one. The
     * games of a cup need the public one.
     */
    inviteOthers(): void {
      const { table, cupId } = get()
      const room = table && gamesState().roomsWire[table.id]
      const isAlone = room ? !room.private && room.players.length < 2 : seat !== 'kept'
      if (isPublic && cupId === null && isAlone) {
        const friendRoom = ownTables(setup).find((own) => own.private)
        if (friendRoom) returnToTable(friendRoom)
        else void openTable(true)
      }
      seat = 'kept'
    },
    /** The link to the table was shared, so the user waits there. */
    noteShared: () => noteShared(get().table?.id ?? 0, true),
    /** The invitation was closed. If it was sent to nobody, strangers may come again. */
    endInvitation(): void {
      const { mode, table } = get()
      const room = table && gamesState().roomsWire[table.id]
      // The table may still be opening.
      const isUnsent = table ? isUnshared(table.id) && room?.players.length === 1 : seat === 'kept' && address.room === null
      if (isPublic && mode === 'table' && !address.friend && isUnsent) void openTable()
    },
    leaveTable(): void {
      const { table } = get()
      // A private table may be open beside the public one.
      const ids = new Set([table?.id, ...(isPublic ? ownTables(setup).map(({ id }) => id) : [])])
      forgetTable()
      set({ hasStopped: true })
      for (const id of ids) if (id) void leaveRoom(id)
    },
  }
}
