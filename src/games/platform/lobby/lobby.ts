import { createStore } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { closeCurrentOverlays } from '#/core/device/closeCurrentOverlays'
import { ApiError } from '#/core/net/apiClient'
import { FAILURE_TEXTS, failureOf, isTemporary } from '#/core/net/failure'
import { retryUntilSuccess } from '#/core/net/retry'
import { useSessionStore } from '#/core/session/sessionStore'
import { hasSession } from '#/core/session/tokens'
import { isInBackground, onVisibilityChange } from '#/lib/foreground'
import { idOf } from '#/lib/readFields'
import { SECOND } from '#/lib/time'
import type { TextKey } from '#/ui/i18n/translate'
import { matchPath } from '../gamePaths'
import type { AnyGameId } from '../games'
import { gamesState, useGamesHub } from '../hub/hubStore'
import { refreshRooms } from '../hub/refreshHub'
import { openTablesOfMine, type RoomWire, tablesToJoin } from '../hub/rooms'
import type { GameMatch } from '../match/gameMatch'
import { alertSearchEnded } from '../match/matchAlerts'
import { createRoom, fetchRoom, findRoomByCode, type JoinOutcome, joinRoom, leaveRoom, type RoomOutcome } from '../rooms/roomCalls'
import { announceMatch, idBegun, registerMatchOpener, resumeMatchInstead } from './announceMatch'
import { isFirstAsk, type LobbyAddress } from './lobbyAddress'
import { joinQueue, leaveQueue } from './queue'
import { type Search, seek } from './seek'
import { markTableRejoined, noteKind, useWaitedTables } from './waitedTablesStore'

/** After the user has stopped waiting, a match may still begin within this time. */
const LATE_MS = 10 * SECOND
/** Tables opened within this time count as simultaneous, because neither host could see the other's. */
const AT_ONCE_MS = 30 * SECOND

/** The table where the user is waiting. */
interface LobbyTable {
  id: number
  code: string
  /** When it closes, in server time. */
  until: number | null
  /** The value that `save` has returned for the table, such as the length of its match. Unknown for tables of others. */
  kind?: string
}

interface LobbyState {
  /** `queue`: searching for an opponent. `table`: waiting for others. */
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
  /** The cup for which the user plays. */
  cupId: string | null
  /** A friend's table that the user has to confirm before joining. */
  asked: RoomWire | null
  found: GameMatch | null
  /** The opponent comes from the queue, and not from an invitation. */
  drawn: boolean
  notice: TextKey | null
  /** The user is entering a table's code. */
  entering: boolean
  codeError: TextKey | null
}

/** Without an account, the user plays against the built-in opponent, which joins their search or table. */
interface Bot {
  play: () => unknown
  comesMs: { queue: number; table: number }
  code: string
}

/** Settings that differ between games. */
export interface LobbySetup {
  game: AnyGameId
  /** The picture that hops during the search. Default: dice. */
  toy?: string
  /** Requests an opponent. Default: the game's queue. */
  ask?: (cupId: string | null) => Promise<GameMatch | null>
  /**
   * Saves the kind of match that the user wants, and resolves to it, or to null if that has failed. The server uses the host's when another
   * player joins, so it mustn't change while a table is open.
   */
  save?: () => Promise<string | null>
  /** The lobby is a table open to everyone, not only to players with the code. */
  isPublic?: boolean
  /** The players of a cup whose matches begin at public tables. Needed because a table doesn't say for which cup it was opened. */
  cupPlayers?: (cupId: string) => Promise<readonly number[]>
  /** Whether a running match is what the user is looking for. Default: any match of the same game. */
  isWanted?: (match: GameMatch) => boolean
  /** The longest duration of a search. */
  longestMs?: number
  bot?: Bot
}

const isMe = (id: number) => String(id) === String(useSessionStore.getState().userId)
const sitsAt = ({ players }: RoomWire) => players.some(({ user }) => isMe(user.id))

/** The message for each reason why a table can't be reached. */
const ERROR: Record<(JoinOutcome & { ok: false })['why'], TextKey> = {
  ...FAILURE_TEXTS,
  offline: 'lobby.offline',
  account: 'lobby.offline',
  full: 'lobby.code.full',
  closed: 'lobby.code.gone',
  refused: 'lobby.code.gone',
}

const tableOf = ({ id, code, expires_at }: RoomWire): LobbyTable => ({
  id,
  code,
  until: expires_at || null,
  kind: useWaitedTables.getState().kinds[id],
})

/**
 * Everything between opening a game's lobby and sitting at its board: the search, a friend's table, codes. The first match found in any of
 * these ways is opened.
 */
export function createLobby(setup: LobbySetup, address: LobbyAddress, entry: string, go: (path: string) => unknown) {
  const { game, isPublic = false, longestMs = Number.POSITIVE_INFINITY, bot } = setup
  const ask = setup.ask ?? ((cupId) => joinQueue(game, cupId ? { cup_id: cupId } : undefined))
  const ownTables = () => openTablesOfMine().filter((room) => room.game === game && isMe(room.host_id) && room.private !== isPublic)
  // The user's table stays open while they are elsewhere.
  const ownTable = address.room === null && address.cup === null && ownTables()[0]
  const store = createStore<LobbyState>(() => ({
    mode: ownTable ? 'table' : 'idle',
    folded: !!ownTable,
    since: 0,
    cutOff: false,
    nobody: false,
    table: ownTable ? tableOf(ownTable) : null,
    cupId: address.cup,
    asked: null,
    found: null,
    drawn: false,
    notice: null,
    entering: false,
    codeError: null,
  }))
  const { getState: get, setState: set } = store

  let search: Search | null = null
  /** When the user stopped waiting for a search or table. If an opponent was found anyway, the user is asked before the match opens. */
  let stoppedAt = Number.NEGATIVE_INFINITY
  /** Increases with each attempt to get a table, so that outdated attempts can be recognised. */
  let order = 0
  let visitor: ReturnType<typeof setTimeout> | undefined
  /** Other players may be on their way to this table, so it has to stay. */
  let called = !!ownTable
  /** The user is joining another player's table. */
  let goesOver = false
  /** The table whose seat was given up when the app went to the background. Without an id, the table was still being created. */
  let leftSeat: { id?: number } | null = null
  /** The user has left the lobby. */
  let isLeft = false
  /** The players of the same cup. */
  let rivals: readonly number[] = []

  /** A running match doesn't count if the user came here for a certain table or another cup. */
  function isWanted(match: GameMatch): boolean {
    const { cupId } = get()
    if (address.room !== null || address.friend || (cupId !== null && match.cup_id !== cupId)) return false
    return setup.isWanted?.(match) ?? true
  }
  function takeMatch(match: GameMatch): boolean {
    const { found, mode, table } = get()
    if (match.game !== game || found || (mode === 'idle' && elapsedSince(stoppedAt) < LATE_MS)) return false
    // If the match comes from elsewhere, such as the friend's table, nobody else should be matched with the user.
    search?.cancel()
    order++
    const isFromTable = !!table && idOf(match.code) === table.code
    set({ mode: 'idle', folded: false, asked: null, entering: false, found: match, drawn: mode === 'queue' && !isFromTable })
    // For example the shop, which would cover the board.
    closeCurrentOverlays()
    return true
  }

  /** Without an account, the user can play only against a built-in opponent. */
  function mayPlay(): boolean {
    const may = hasSession() || bot !== undefined
    set({ notice: may ? null : 'lobby.offline', nobody: false })
    return may
  }
  function callBot(where: 'queue' | 'table'): void {
    visitor = setTimeout(() => bot!.play(), bot!.comesMs[where])
  }

  // The search

  function lookFor(): void {
    const { cupId } = get()
    search = seek({
      game,
      isWanted,
      ask: () => ask(cupId),
      leave: () => leaveQueue(game),
      found: announceMatch,
      waits: (error) => {
        if (cupId !== null && error instanceof ApiError && error.code?.startsWith('cup')) {
          set({ ...withoutSearch(), cupId: null, notice: 'lobby.cup.refused' })
          return false
        }
        const why = error === undefined ? null : failureOf(error)
        if (why && !isTemporary(why)) {
          set({ ...withoutSearch(), notice: FAILURE_TEXTS[why] })
          return false
        }
        set({ cutOff: why !== null })
        if (elapsedSince(get().since) < longestMs) return true
        set({ ...withoutSearch(), nobody: true })
        void leaveQueue(game)
        return false
      },
    })
  }
  /** The state after a search: back to the table that is open for a friend, if there is one. */
  const withoutSearch = (): Partial<LobbyState> => ({ mode: get().table ? 'table' : 'idle', folded: get().table !== null })
  function startSearch(): void {
    const { mode, table } = get()
    if (mode === 'queue') return void set({ folded: false })
    if (!mayPlay()) return
    // A friend may be on the way to the table, so it stays until a match begins. Nobody knows a table that has no code yet.
    if (mode === 'table' && !table?.id) leaveTable()
    set({ mode: 'queue', folded: false, since: serverNow(), cutOff: false })
    if (!hasSession()) callBot('queue')
    else lookFor()
  }
  function endSearch(): void {
    clearTimeout(visitor)
    search?.cancel()
    if (get().mode !== 'queue') return
    stoppedAt = serverNow()
    set(withoutSearch())
  }
  /** The user now wants a different match from the one that is searched for. An open table keeps the kind that the friend expects. */
  function lookAnew(): void {
    if (get().mode !== 'queue' || !hasSession()) return
    search?.stop()
    lookFor()
  }
  function playCup(cupId: string | null): void {
    set({ cupId })
    lookAnew()
  }

  // The user's own table

  async function openTable(): Promise<void> {
    if (!mayPlay()) return
    endSearch()
    const isThere = get().mode === 'table'
    set({ mode: 'table', folded: false })
    if (isThere) return
    if (!hasSession()) {
      set({ table: { id: 0, code: bot!.code, until: null } })
      return callBot('table')
    }
    const ownOrder = ++order
    // Others can be invited even before the table exists.
    called = false
    // The cup may have come with the address, or been deselected since.
    const cupId = isPublic ? get().cupId : null
    const kind = await setup.save?.()
    const made: RoomOutcome = kind !== null && ownOrder === order ? await createRoom(game, cupId, !isPublic) : { ok: false, why: 'refused' }
    if (made.ok && kind) noteKind(made.room.id, kind)
    if (ownOrder !== order) {
      if (made.ok) void leaveRoom(made.room.id)
    } else if (made.ok) {
      set({ table: tableOf(made.room) })
      look()
      if (cupId) void findOpponents(cupId)
    } else set({ mode: 'idle', notice: made.why === 'refused' ? 'lobby.table.failed' : ERROR[made.why] })
  }
  function forgetTable(): void {
    order++
    clearTimeout(visitor)
    set({ mode: 'idle', folded: false, table: null })
  }
  function leaveTable(): void {
    const { table } = get()
    forgetTable()
    stoppedAt = serverNow()
    if (table?.id) void leaveRoom(table.id)
  }
  /**
   * Stops waiting at a table that has closed, or that the user has left on another phone. Matches that begin there are opened like all
   * others.
   */
  function look(): void {
    const { mode, table } = get()
    const late = !isPublic && mode === 'idle' && order === 0 && address.room === null && address.cup === null && ownTables()[0]
    if (late) {
      called = true
      return void set({ mode: 'table', folded: true, table: tableOf(late) })
    }
    const room = mode !== 'idle' && table ? gamesState().roomsWire[table.id] : undefined
    if (!room || room.state === 'started') return
    const isOpen = room.state === 'open'
    if (isOpen && sitsAt(room)) return void joinEarlier(room)
    if (mode === 'queue') return void set({ table: null })
    forgetTable()
    set({ notice: isOpen ? 'lobby.table.left' : 'lobby.code.gone' })
  }
  /**
   * Anyone may join a public table, and the match would begin while the user is away. So the user's seat is given up in the background, and
   * taken again on return. The seat is kept if the user was invited to the table, or has invited others.
   */
  function followForeground(isForeground: boolean): void {
    const { mode, table } = get()
    if (isForeground && mode === 'queue') set({ since: serverNow() })
    if (isForeground && leftSeat && mode === 'idle') void sitAgain(leftSeat.id)
    else if (!isForeground && isPublic && !called && address.room === null && mode === 'table') {
      leftSeat = { id: table?.id }
      forgetTable()
      if (table) void leaveRoom(table.id)
    }
  }
  /**
   * Returns to the same table if others are still waiting there. Otherwise opens a new one. The network may return later than the user, so
   * this first waits for a response. If the user has left again by then, it is done on their next return.
   */
  async function sitAgain(id: number | undefined): Promise<void> {
    const ownOrder = ++order
    const isOff = () => ownOrder !== order || isLeft || isInBackground()
    await retryUntilSuccess(() => isOff() || refreshRooms())
    if (isOff()) return
    const isThere = id !== undefined && gamesState().roomsWire[id]?.state === 'open'
    const outcome = isThere ? await sitDown(id) : null
    if (isOff() && !(outcome?.ok && outcome.match)) return void (outcome?.ok && leaveRoom(id!))
    leftSeat = null
    if (outcome?.ok) enter(outcome)
    else await openTable()
  }
  async function findOpponents(cupId: string): Promise<void> {
    const [players] = await Promise.all([setup.cupPlayers?.(cupId), refreshRooms()])
    rivals = players ?? []
    look()
  }
  /**
   * If two users wait for the same match, each at their own table, the later one joins the other. This requires that they came at the same
   * time, or play in the same cup.
   */
  async function joinEarlier({ id, players, host_id, expires_at }: RoomWire): Promise<void> {
    if (!isPublic || called || goesOver || !isMe(host_id) || players.length > 1) return
    const isAlike = (room: RoomWire) => (get().cupId === null ? expires_at - room.expires_at < AT_ONCE_MS : rivals.includes(room.host_id))
    const earlier = tablesToJoin(game).find((room) => room.id < id && isAlike(room))
    if (!earlier) return
    goesOver = true
    const ownOrder = order
    const outcome = await sitDown(earlier.id)
    goesOver = false
    if (!outcome.ok) return
    if (!outcome.match && ownOrder !== order) return void leaveRoom(earlier.id)
    enter(outcome)
    if (outcome.match) void leaveRoom(id)
  }

  // Other people's tables

  /** The user waits in one place only. */
  function waitAt(room: RoomWire): void {
    endSearch()
    // Only people who were invited know a private table.
    called = room.private
    // Set before leaving the old table. Otherwise a notice would say that it has closed.
    set({ mode: 'table', folded: false, entering: false, table: tableOf(room) })
    for (const { id } of ownTables()) if (id !== room.id) void leaveRoom(id)
  }
  function enter({ room, match }: JoinOutcome & { ok: true }): void {
    if (match) announceMatch(match)
    else waitAt(room)
  }
  /** Goes to the table in the address. */
  async function goToTable(id: number): Promise<void> {
    markTableRejoined(id)
    const ownOrder = ++order
    set({ mode: 'table' })
    const response = await fetchRoom(id)
    if (ownOrder !== order) return
    // Without a response, a user who has just taken a seat still has it.
    const known = response.ok || response.why === 'refused' ? null : gamesState().roomsWire[id]
    const room = known && sitsAt(known) ? known : response.room
    if (room && !sitsAt(room)) await join(id)
    else if (room?.state === 'open') waitAt(room)
    else if (room?.state === 'started' && room.match_id !== null) await idBegun(room.match_id)
    else set({ notice: ERROR[response.ok ? 'closed' : response.why] })
    const { mode, table } = get()
    if (ownOrder === order && mode === 'table' && !table) forgetTable()
  }
  /**
   * Continues a match that the user left unfinished, unless they want another one. If the running matches aren't known yet, the match is
   * found while the user waits at the table.
   */
  async function waitAnywhere(seeks: boolean, isGone: () => boolean): Promise<void> {
    const ownOrder = ++order
    const isOff = () => ownOrder !== order || isGone()
    if (!seeks && gamesState().active && ((await resumeMatchInstead(game, isWanted, isOff)) || isOff())) return
    await (seeks && get().cupId === null ? sitAnywhere() : openTable())
  }
  /** If the lobby is a table, an opponent is first searched for at the tables of others. */
  async function sitAnywhere(): Promise<void> {
    const ownOrder = ++order
    set({ mode: 'table' })
    await refreshRooms()
    for (const { id } of tablesToJoin(game)) {
      const outcome = ownOrder === order ? await joinRoom(id) : null
      if (outcome?.ok && ownOrder !== order) void leaveRoom(id)
      else if (outcome?.ok) return enter(outcome)
    }
    if (ownOrder !== order) return
    set({ mode: 'idle' })
    await openTable()
  }
  /** Joining a table means that the user wants to play, even right after a cancelled search. */
  function sitDown(id: number | string): Promise<JoinOutcome> {
    stoppedAt = Number.NEGATIVE_INFINITY
    return joinRoom(id)
  }
  async function join(id: number | string): Promise<void> {
    const ownOrder = order
    set({ asked: null, notice: null })
    const outcome = await sitDown(id)
    // The user has given up in the meantime. If the match has already begun, an opponent is waiting, so it still counts.
    if (outcome.ok && !outcome.match && ownOrder !== order) void leaveRoom(id)
    else if (outcome.ok) enter(outcome)
    else if (ownOrder === order) set({ notice: ERROR[outcome.why] })
  }
  async function findTable(code: string): Promise<void> {
    set({ codeError: null })
    const found = await findRoomByCode(code)
    if (!get().entering) return
    if (!found.ok) return set({ codeError: found.why === 'refused' ? 'lobby.code.bad' : ERROR[found.why] })
    const { room, can } = found
    if (room.game !== game) return set({ codeError: 'lobby.code.bad' })
    if (can === 'gone') return set({ codeError: 'lobby.code.gone' })
    if (can === 'sit' && room.private && !isMe(room.host_id)) return set({ entering: false, asked: room })
    if (can === 'watch' && room.match_id !== null) {
      set({ entering: false })
      return void go(matchPath(game, room.match_id, true))
    }
    if (can === 'seated' && room.match_id === null && sitsAt(room)) return waitAt(room)
    const outcome = await sitDown(room.id)
    if (outcome.ok) enter(outcome)
    else set({ codeError: ERROR[outcome.why] })
  }

  /** Starts the lobby. Returns a function that stops it. */
  function open(): () => void {
    isLeft = false
    const endings = [
      registerMatchOpener(
        takeMatch,
        () => get().table?.id,
        (match) => isWanted(match) && takeMatch(match),
        () => get().mode === 'queue',
      ),
      useGamesHub.subscribe((now, before) => now.roomsWire !== before.roomsWire && look()),
      onVisibilityChange(followForeground),
    ]
    const { room, seek: seeks, friend } = address
    const asks = (room !== null || seeks || friend) && isFirstAsk(entry)
    if (get().mode === 'table' && asks && !isPublic) {
      // The user already has an open table. It is shown, or stays open during a search.
      if (friend) set({ folded: false })
      else startSearch()
    }
    // If the lobby is a table, returning to it opens one too.
    else if (get().mode === 'idle' && get().found === null && (isPublic || asks)) {
      if (room !== null) {
        // A user who comes to a table no longer waits anywhere else.
        if (!isPublic) void leaveQueue(game)
        void goToTable(room)
      } else if (isPublic) void waitAnywhere(seeks, () => isLeft)
      else if (seeks) startSearch()
      else void openTable()
    }
    return () => {
      isLeft = true
      if (get().mode === 'queue' && hasSession()) alertSearchEnded()
      endSearch()
      clearTimeout(visitor)
      for (const end of endings) end()
    }
  }

  /** The user does something else in the lobby. */
  function leave(): void {
    endSearch()
    if (get().mode === 'table') leaveTable()
    set({ nobody: false })
  }

  return {
    game,
    toy: setup.toy,
    store,
    open,
    leave,
    search: startSearch,
    stopSearch: endSearch,
    lookAnew,
    playCup,
    openTable,
    leaveTable,
    /** Others have been invited to the table, so it stays. */
    callOthers: () => {
      called = true
    },
    findTable,
    join,
    fold: () => set({ folded: true }),
    unfold: () => set({ folded: false }),
    enterCode: () => set({ entering: true, codeError: null }),
    closeCode: () => set({ entering: false }),
    closeAsked: () => set({ asked: null }),
    closeNobody: () => set({ nobody: false }),
    say: (notice: TextKey | null) => set({ notice }),
  }
}

export type GameLobby = ReturnType<typeof createLobby>
