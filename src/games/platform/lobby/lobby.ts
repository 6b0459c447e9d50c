import { createStore } from 'zustand'
import { closeOverlaysHere } from '#/core/device/closeOverlaysHere'
import { ApiError } from '#/core/net/apiClient'
import { elapsedSince, serverNow } from '#/core/net/serverClock'
import { useSessionStore } from '#/core/net/sessionStore'
import { amongSamples } from '#/core/net/withoutAccount'
import { onForeground } from '#/lib/foreground'
import { SECOND } from '#/lib/time'
import type { TextKey } from '#/ui/i18n/translate'
import { matchPath } from '../gamePaths'
import type { AnyGameId } from '../games'
import { gamesState, useGamesHub } from '../hub/hubStore'
import { refreshRooms } from '../hub/refreshHub'
import { openTablesOfMine, type RoomWire, tablesToJoin } from '../hub/rooms'
import type { GameMatch } from '../match/gameMatch'
import { createRoom, fetchRoom, findRoomByCode, type JoinOutcome, joinRoom, leaveRoom } from '../rooms/roomCalls'
import { isFirstAsk, type LobbyAddress } from './lobbyAddress'
import { goOnInstead, idBegun, matchBegun, openWhatBegins } from './matchBegun'
import { askQueue, leaveQueue } from './queue'
import { type Search, seek } from './seek'
import { noteBack } from './waitedAtStore'

/** So long after somebody has stopped waiting, a match may still come of it. */
const LATE_MS = 10 * SECOND
/** Tables that were opened within so long were opened at once: neither host could see the other's. */
const AT_ONCE_MS = 30 * SECOND

/** The table at which the person waits. */
interface LobbyTable {
  id: number
  code: string
  /** When it closes, by the server's clock. */
  until: number | null
}

interface LobbyState {
  /** `queue`: an opponent is looked for; `table`: others are waited for. */
  mode: 'idle' | 'queue' | 'table'
  /** What goes on has made way for the lobby and lies in a pill. */
  folded: boolean
  /** When the search began. */
  since: number
  /** The search gets no answer at the moment. */
  cutOff: boolean
  /** It has been long enough, and nobody came. */
  nobody: boolean
  /** None while it is being made. */
  table: LobbyTable | null
  /** The cup for which is played. */
  cupId: string | null
  /** A friend's table that waits for a word of the person. */
  asked: RoomWire | null
  found: GameMatch | null
  /** The opponent is whoever was there, and not somebody whom the person has called. */
  drawn: boolean
  notice: TextKey | null
  /** The person enters the code of a table. */
  entering: boolean
  codeError: TextKey | null
}

/** Who has no account plays somebody of the house, who comes to their search and to their table. */
interface House {
  play: () => unknown
  comesMs: { queue: number; table: number }
  code: string
}

/** What differs between the games. */
export interface LobbySetup {
  game: AnyGameId
  /** The picture of what hops while others are waited for. Dice, unless told. */
  toy?: string
  /** Asks for an opponent. The queue of the game, unless told. */
  ask?: (cupId: string | null) => Promise<GameMatch | null>
  /** Tells the server how the person likes to play: it opens a table as they have saved that. */
  save?: () => Promise<unknown>
  /** The lobby is a table that is open to everybody, and not only to who has the code. */
  isPublic?: boolean
  /** Who plays in a cup, where its matches begin at such tables: a table doesn't tell for which cup it was opened. */
  cupPlayers?: (cupId: string) => Promise<readonly number[]>
  /** Whether a match that runs already is such a one as the person looks for. Any of the same game is, unless told. */
  isWanted?: (match: GameMatch) => boolean
  /** How long an opponent is looked for at most. */
  longestMs?: number
  house?: House
}

const isMe = (id: number) => String(id) === String(useSessionStore.getState().userId)
const sitsAt = ({ players }: RoomWire) => players.some(({ user }) => isMe(user.id))

/** What there is to say where a table can't be reached: nothing about the table while the person is cut off themselves. */
const unlessCutOff = (trouble: TextKey): TextKey => (amongSamples() || globalThis.navigator?.onLine === false ? 'lobby.offline' : trouble)

const refusalOf = (outcome: JoinOutcome & { ok: false }): TextKey =>
  outcome.why === 'full' ? 'lobby.code.full' : unlessCutOff('lobby.code.gone')

const tableOf = ({ id, code, expires_at }: RoomWire): LobbyTable => ({ id, code, until: expires_at || null })

/**
 * Everything between coming to a game and sitting at its board: the search, a friend's table, codes. The first match that is found by any
 * of these ways is the one.
 */
export function createLobby(setup: LobbySetup, address: LobbyAddress, entry: string, go: (path: string) => unknown) {
  const { game, isPublic = false, longestMs = Number.POSITIVE_INFINITY, house } = setup
  const ask = setup.ask ?? ((cupId) => askQueue(game, cupId ? { cup_id: cupId } : undefined))
  const ownTables = () => openTablesOfMine().filter((room) => room.game === game && isMe(room.host_id) && room.private !== isPublic)
  // It waits on while the person is elsewhere.
  const held = address.room === null && address.cup === null && ownTables()[0]
  const store = createStore<LobbyState>(() => ({
    mode: held ? 'table' : 'idle',
    folded: !!held,
    since: 0,
    cutOff: false,
    nobody: false,
    table: held ? tableOf(held) : null,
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
  /** Whoever has stopped waiting, in a search or at their table, may still have been found. They don't come without a word. */
  let stoppedAt = Number.NEGATIVE_INFINITY
  /** Another number for each table that is being made. */
  let order = 0
  let visitor: ReturnType<typeof setTimeout> | undefined
  /** Somebody may be on their way to this very table. */
  let called = !!held
  /** The person is on their way to somebody else's. */
  let goesOver = false
  /** The seat that was given up when the app went to the background; without a number while its table was still being made. */
  let leftSeat: { id?: number } | null = null
  /** Who plays in the same cup. */
  let rivals: readonly number[] = []

  /** One that runs already makes way for the table, or the cup, with which the person came here. */
  function isWanted(match: GameMatch): boolean {
    const { cupId } = get()
    if (address.room !== null || address.friend || (cupId !== null && match.cup_id !== cupId)) return false
    return setup.isWanted?.(match) ?? true
  }
  function takeMatch(match: GameMatch): boolean {
    const { found, mode } = get()
    if (match.game !== game || found || (mode === 'idle' && elapsedSince(stoppedAt) < LATE_MS)) return false
    search?.stop()
    order++
    set({ mode: 'idle', folded: false, asked: null, entering: false, found: match, drawn: mode === 'queue' })
    // Such as the shop, which would lie over the board.
    closeOverlaysHere()
    return true
  }

  /** Who has no account may play only where the house does. */
  function mayPlay(): boolean {
    const may = !amongSamples() || house !== undefined
    set({ notice: may ? null : 'lobby.offline', nobody: false })
    return may
  }
  function callHouse(where: 'queue' | 'table'): void {
    visitor = setTimeout(() => house!.play(), house!.comesMs[where])
  }

  // The search

  function lookFor(): void {
    const { cupId } = get()
    search = seek({
      game,
      isWanted,
      ask: () => ask(cupId),
      leave: () => leaveQueue(game),
      found: matchBegun,
      waits: (error) => {
        if (cupId !== null && error instanceof ApiError && error.code?.startsWith('cup')) {
          set({ mode: 'idle', folded: false, cupId: null, notice: 'lobby.cup.refused' })
          return false
        }
        set({ cutOff: error !== undefined })
        if (elapsedSince(get().since) < longestMs) return true
        set({ mode: 'idle', folded: false, nobody: true })
        void leaveQueue(game)
        return false
      },
    })
  }
  function startSearch(): void {
    if (get().mode === 'queue') return void set({ folded: false })
    if (!mayPlay()) return
    if (get().mode === 'table') leaveTable()
    set({ mode: 'queue', folded: false, since: serverNow(), cutOff: false })
    if (amongSamples()) callHouse('queue')
    else lookFor()
  }
  function endSearch(): void {
    clearTimeout(visitor)
    search?.cancel()
    if (get().mode !== 'queue') return
    stoppedAt = serverNow()
    set({ mode: 'idle', folded: false })
  }
  /** Another match is wanted than the one that is looked for. */
  function lookAnew(): void {
    // A table that waits already is played by what the server knows when somebody sits down.
    if (get().mode === 'table') void setup.save?.()
    if (get().mode !== 'queue' || amongSamples()) return
    search?.stop()
    lookFor()
  }
  function playCup(cupId: string | null): void {
    set({ cupId })
    lookAnew()
  }

  // A table of one's own

  async function openTable(): Promise<void> {
    if (!mayPlay()) return
    endSearch()
    const isThere = get().mode === 'table'
    set({ mode: 'table', folded: false })
    if (isThere) return
    if (amongSamples()) {
      set({ table: { id: 0, code: house!.code, until: null } })
      return callHouse('table')
    }
    const mine = ++order
    // The cup may have come with the address, or been left since.
    const cupId = isPublic ? get().cupId : null
    await setup.save?.()
    const room = mine === order ? await createRoom(game, cupId, !isPublic) : null
    if (mine !== order) {
      if (room) void leaveRoom(room.id)
    } else if (room) {
      called = false
      set({ table: tableOf(room) })
      look()
      if (cupId) void findRivals(cupId)
    } else set({ mode: 'idle', notice: 'lobby.table.failed' })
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
  /** When it closes, nobody waits there any more. What begins there is opened with everything that begins. */
  function look(): void {
    const { mode, table } = get()
    const room = mode === 'table' && table ? gamesState().roomsWire[table.id] : undefined
    if (room?.state === 'open') void joinEarlier(room)
    if (room?.state !== 'closed') return
    forgetTable()
    set({ notice: 'lobby.code.gone' })
  }
  /**
   * Anybody may sit down at a public table, and the match would begin while the user is away. So the seat is free in the background, and the user
   * sits down again on return. A table to which the user or their friends were called stays.
   */
  function followForeground(isForeground: boolean): void {
    const { mode, table } = get()
    if (isForeground && mode === 'queue') set({ since: serverNow() })
    if (isForeground && leftSeat) {
      void sitAgain(leftSeat.id)
      leftSeat = null
    } else if (!isForeground && isPublic && !called && address.room === null && mode === 'table') {
      leftSeat = { id: table?.id }
      forgetTable()
      if (table) void leaveRoom(table.id)
    }
  }
  /** At the same table, if others have waited on there. */
  async function sitAgain(id: number | undefined): Promise<void> {
    const mine = ++order
    const isThere = id !== undefined && gamesState().roomsWire[id]?.state === 'open'
    const outcome = isThere ? await sitDown(id) : null
    if (outcome?.ok && !outcome.match && mine !== order) void leaveRoom(id!)
    else if (outcome?.ok) enter(outcome)
    else if (mine === order) await openTable()
  }
  async function findRivals(cupId: string): Promise<void> {
    const [players] = await Promise.all([setup.cupPlayers?.(cupId), refreshRooms()])
    rivals = players ?? []
    look()
  }
  /** Two wait for the same, each at a table of their own: the later one goes to the other. They came at once, or play in the same cup. */
  async function joinEarlier({ id, players, host_id, expires_at }: RoomWire): Promise<void> {
    if (!isPublic || called || goesOver || !isMe(host_id) || players.length > 1) return
    const isAlike = (room: RoomWire) => (get().cupId === null ? expires_at - room.expires_at < AT_ONCE_MS : rivals.includes(room.host_id))
    const earlier = tablesToJoin(game).find((room) => room.id < id && isAlike(room))
    if (!earlier) return
    goesOver = true
    const mine = order
    const outcome = await sitDown(earlier.id)
    goesOver = false
    if (!outcome.ok) return
    if (!outcome.match && mine !== order) return void leaveRoom(earlier.id)
    enter(outcome)
    if (outcome.match) void leaveRoom(id)
  }

  // Other people's tables

  /** One waits in one place only. */
  function waitAt(room: RoomWire): void {
    endSearch()
    // First: whoever leaves the table at which they wait would be told that it has closed.
    set({ mode: 'table', folded: false, entering: false, table: tableOf(room) })
    for (const { id } of ownTables()) if (id !== room.id) void leaveRoom(id)
  }
  function enter({ room, match }: JoinOutcome & { ok: true }): void {
    if (match) matchBegun(match)
    else waitAt(room)
  }
  /** The table with which the person came here. */
  async function goToTable(id: number): Promise<void> {
    noteBack(id)
    const mine = ++order
    set({ mode: 'table' })
    const room = await fetchRoom(id)
    if (mine !== order) return
    if (room && !sitsAt(room)) await join(id)
    else if (room?.state === 'open') waitAt(room)
    else if (room?.state === 'started' && room.match_id !== null) await idBegun(room.match_id)
    else set({ notice: unlessCutOff('lobby.code.gone') })
    const { mode, table } = get()
    if (mine === order && mode === 'table' && !table) forgetTable()
  }
  /**
   * Whoever has left a match without an end goes on with it, unless they ask for another one. One of which this run hasn't heard yet is found
   * at the table.
   */
  async function waitAnywhere(seeks: boolean, isGone: () => boolean): Promise<void> {
    const mine = ++order
    const isOff = () => mine !== order || isGone()
    if (!seeks && gamesState().active && ((await goOnInstead(game, isWanted, isOff)) || isOff())) return
    await (seeks && get().cupId === null ? sitAnywhere() : openTable())
  }
  /** Where the lobby is a table, an opponent is looked for at those of others. */
  async function sitAnywhere(): Promise<void> {
    const mine = ++order
    set({ mode: 'table' })
    await refreshRooms()
    for (const { id } of tablesToJoin(game)) {
      const outcome = mine === order ? await joinRoom(id) : null
      if (outcome?.ok && mine !== order) void leaveRoom(id)
      else if (outcome?.ok) return enter(outcome)
    }
    if (mine !== order) return
    set({ mode: 'idle' })
    await openTable()
  }
  /** Who sits down wants to play, also right after a search that was stopped. */
  function sitDown(id: number | string): Promise<JoinOutcome> {
    stoppedAt = Number.NEGATIVE_INFINITY
    return joinRoom(id)
  }
  async function join(id: number | string): Promise<void> {
    const mine = order
    set({ asked: null, notice: null })
    const outcome = await sitDown(id)
    // Given up meanwhile. Where the match has begun, somebody waits there.
    if (outcome.ok && !outcome.match && mine !== order) void leaveRoom(id)
    else if (outcome.ok) enter(outcome)
    else if (mine === order) set({ notice: refusalOf(outcome) })
  }
  async function findTable(code: string): Promise<void> {
    set({ codeError: null })
    const found = await findRoomByCode(code)
    if (!get().entering) return
    if (!found) return set({ codeError: unlessCutOff('lobby.code.bad') })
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
    else set({ codeError: refusalOf(outcome) })
  }

  /** From now on it hears and does what goes on, until the returned function ends that. */
  function open(): () => void {
    let isGone = false
    const endings = [
      openWhatBegins(
        takeMatch,
        (match) => isWanted(match) && takeMatch(match),
        () => get().mode === 'queue',
        () => get().table?.id,
      ),
      useGamesHub.subscribe((now, before) => now.roomsWire !== before.roomsWire && look()),
      onForeground(followForeground),
    ]
    const { room, seek: seeks, friend } = address
    const asks = (room !== null || seeks || friend) && isFirstAsk(entry)
    if (get().mode === 'table' && asks && !isPublic) {
      // A table of theirs waits already: it is shown, or makes way for whoever is there.
      if (friend) set({ folded: false })
      else startSearch()
    }
    // Where the table is all there is, coming back leads to one, too.
    else if (get().mode === 'idle' && get().found === null && (isPublic || asks)) {
      if (room !== null) {
        // Who comes to a table has left every other place where they waited.
        if (!isPublic) void leaveQueue(game)
        void goToTable(room)
      } else if (isPublic) void waitAnywhere(seeks, () => isGone)
      else if (seeks) startSearch()
      else void openTable()
    }
    return () => {
      isGone = true
      endSearch()
      clearTimeout(visitor)
      for (const end of endings) end()
    }
  }

  /** The person does something else here. */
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
    /** Others are called to the table: it stays where it is. */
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
