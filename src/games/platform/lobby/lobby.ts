import { isMe } from '#/account/ownIdentity'
import { serverNow } from '#/core/clock/serverClock'
import type { TextKey } from '#/core/i18n/translate'
import { hasSession } from '#/core/session/tokens'
import { onVisibilityChange } from '#/lib/foreground'
import { idOf } from '#/lib/readFields'
import { closeCurrentOverlays } from '#/ui/navigation/closeCurrentOverlays'
import { HUB } from '../game'
import { matchPath } from '../gamePaths'
import { useGamesHub } from '../hub/hubStore'
import { fullTableText } from '../hub/rooms'
import type { GameMatch } from '../match/gameMatch'
import { alertSearchEnded } from '../match/matchAlerts'
import { findRoomByCode } from '../rooms/roomCalls'
import { openWantedMatch, registerMatchOpener } from './announceMatch'
import { isFirstVisit, type LobbyAddress } from './lobbyAddress'
import { createLobbySearch } from './lobbySearch'
import { createLobbyStore, type LobbySetup } from './lobbyState'
import { createLobbyTable, hasOwnSeat, TABLE_ERROR } from './lobbyTable'
import { leaveQueue } from './queue'
import { onLateReturn } from './searchUntilMatched'

export type { LobbySetup } from './lobbyState'

/**
 * Everything between opening a game's lobby and sitting at its board: the search, a friend's table, codes. The first match found in any of
 * these ways is opened.
 */
export function createLobby(setup: LobbySetup, address: LobbyAddress, entry: string, openPath: (path: string) => unknown) {
  const { game, isPublic = false, bot } = setup
  const store = createLobbyStore(setup, address)
  const { getState: get, setState: set } = store
  const search = createLobbySearch(setup, store, isWanted)
  const tables = createLobbyTable(setup, address, store, search, isWanted)

  /** A running match doesn't count if the user came here for a certain table or another cup. */
  function isWanted(match: GameMatch): boolean {
    const { cupId } = get()
    if (address.room !== null || address.friend || (cupId !== null && match.cup_id !== cupId)) return false
    return setup.isWanted?.(match) ?? true
  }
  function takeMatch(match: GameMatch): boolean {
    const { found, mode, table, hasStopped } = get()
    if (match.game !== game || found || (mode === 'idle' && hasStopped)) return false
    // The match may come from a friend's table. Nobody else should be matched with the user then.
    search.stop()
    const isFromTable = !!table && idOf(match.code) === table.code
    set({ mode: 'idle', folded: false, tableToConfirm: null, entering: false, found: match, drawn: mode === 'queue' && !isFromTable })
    // For example the shop, which would cover the board.
    closeCurrentOverlays()
    return true
  }

  /** Without an account, the user can play only against a built-in opponent. */
  function ensureCanPlay(): boolean {
    const may = hasSession() || bot !== undefined
    set({ notice: may ? null : 'lobby.offline', nobody: false })
    return may
  }
  /** The built-in opponent comes after a while, unless the user stops waiting. */
  function scheduleBot(where: 'queue' | 'table'): void {
    const timer = setTimeout(() => bot!.play(), bot!.comesMs[where])
    const stop = store.subscribe(({ mode }) => {
      if (mode === where) return
      clearTimeout(timer)
      stop()
    })
  }

  function startSearch(): void {
    const { mode, table } = get()
    if (mode === 'queue') return void set({ folded: false })
    if (!ensureCanPlay()) return
    // A friend may be on the way to the table, so it stays until a match begins. Nobody knows a table that has no code yet.
    if (mode === 'table' && !table?.id) tables.leaveTable()
    set({ mode: 'queue', folded: false, since: serverNow(), cutOff: false, hasStopped: false })
    if (hasSession()) search.start()
    else scheduleBot('queue')
  }

  async function openTable(): Promise<void> {
    if (!ensureCanPlay()) return
    search.stop()
    if (get().mode === 'table') return set({ folded: false })
    if (hasSession()) return tables.openTable()
    set({ mode: 'table', folded: false, table: { id: 0, code: bot!.code, until: null } })
    scheduleBot('table')
  }

  async function findTable(code: string): Promise<void> {
    set({ codeError: null })
    const found = await findRoomByCode(code)
    if (!get().entering) return
    if (!found.ok) return set({ codeError: found.why === 'refused' ? 'lobby.code.bad' : TABLE_ERROR[found.why] })
    const { room, can } = found
    if (room.game !== game) {
      set({ entering: false })
      return void openPath(`${HUB}?room=${encodeURIComponent(room.code)}`)
    }
    if (can === 'gone') return set({ codeError: 'lobby.code.gone' })
    if (can === 'sit' && room.private && !isMe(room.host_id)) return set({ entering: false, tableToConfirm: room })
    if (can === 'watch') {
      if (room.match_id === null) return set({ codeError: fullTableText(room) })
      set({ entering: false })
      return void openPath(matchPath(game, room.match_id, true))
    }
    if (can === 'seated' && room.match_id !== null) {
      set({ hasStopped: false })
      await openWantedMatch(room.match_id)
      // The user has resigned there.
      if (get().entering) set({ codeError: 'lobby.code.gone' })
      return
    }
    if (can === 'seated' && hasOwnSeat(room)) return tables.waitAtTable(room)
    const outcome = await tables.takeSeat(room.id)
    if (!outcome.ok) set({ codeError: TABLE_ERROR[outcome.why] })
  }

  /** Does what the address asks for. If the lobby is a table, returning to it opens one too. */
  function followAddress(): void {
    const { room, seek, friend } = address
    const isAsked = (room !== null || seek || friend) && isFirstVisit(entry)
    if (isPublic && friend && isAsked) tables.inviteOthers()
    const { found, mode, cupId } = get()
    if (found || (isPublic ? mode === 'table' : !isAsked)) return
    if (room !== null) {
      // A user who comes to a table no longer waits anywhere else.
      if (!isPublic) void leaveQueue(game)
      void tables.visitTable(room)
    } else if (isPublic) void (!seek ? tables.resumeOrOpenTable() : cupId === null ? tables.joinAnyTable() : tables.openTable())
    else if (seek) startSearch()
    else void openTable()
  }

  /** The user has forgotten the search, and would lose a match that begins now. */
  function endForgottenSearch(): void {
    const { mode, found } = get()
    const isWaiting = tables.giveUpPausedSeat() || mode === 'queue'
    if (found || !isWaiting) return
    search.stop()
    set({ notice: 'lobby.search.ended' })
  }

  /** Starts the lobby. Returns a function that stops it. */
  function open(): () => void {
    const cleanups = [
      registerMatchOpener({
        open: (match, isRunning) => (!isRunning || isWanted(match)) && takeMatch(match),
        table: () => get().table?.id,
      }),
      useGamesHub.subscribe((now, before) => now.roomsWire !== before.roomsWire && tables.checkTable()),
      onLateReturn(endForgottenSearch),
      onVisibilityChange((isForeground) => {
        if (!isForeground) return tables.pauseSeat()
        if (get().mode === 'queue') set({ since: serverNow() })
        void tables.resumeSeat()
      }),
    ]
    followAddress()
    return () => {
      if (get().mode === 'queue' && hasSession()) alertSearchEnded()
      search.stop()
      tables.stopOpening()
      for (const cleanUp of cleanups) cleanUp()
    }
  }

  return {
    game,
    toy: setup.toy,
    store,
    open,
    search: startSearch,
    stopSearch: search.stop,
    restartSearch: search.restart,
    playCup(cupId: string | null): void {
      set({ cupId })
      search.restart()
    },
    openTable,
    leaveTable: tables.leaveTable,
    inviteOthers: tables.inviteOthers,
    noteShared: tables.noteShared,
    endInvitation: tables.endInvitation,
    findTable,
    join: tables.joinTable,
    foldSheet: () => set({ folded: true }),
    unfoldSheet: () => set({ folded: false }),
    enterCode: () => set({ entering: true, codeError: null }),
    closeCode: () => set({ entering: false }),
    declineTable: () => set({ tableToConfirm: null }),
    dismissNoOpponent: () => set({ nobody: false }),
    showNotice: (notice: TextKey | null) => set({ notice }),
  }
}

export type GameLobby = ReturnType<typeof createLobby>
