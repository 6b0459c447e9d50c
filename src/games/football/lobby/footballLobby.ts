import { createStore } from 'zustand'
import { ApiError } from '#/core/net/apiClient'
import { serverMsUntil, serverNow } from '#/core/net/serverClock'
import { useSessionStore } from '#/core/net/sessionStore'
import { hasSession } from '#/core/net/tokens'
import { onChannelReady } from '#/core/realtime/socket'
import type { TextKey } from '#/ui/i18n/translate'
import { matchPath } from '../../platform/gamePaths'
import { gamesState, useGamesHub } from '../../platform/hub/hubStore'
import { refreshGamesHub } from '../../platform/hub/refreshHub'
import { noteOpened, type RoomWire } from '../../platform/hub/rooms'
import type { GameMatch } from '../../platform/match/gameMatch'
import { fetchMatch } from '../../platform/match/matchCalls'
import { onMatchReady } from '../../platform/match/matchEvents'
import { askAgain } from '../../platform/rooms/askAgain'
import { createRoom, fetchRoom, findRoomByCode, type JoinOutcome, joinRoom, leaveRoom, syncRoom } from '../../platform/rooms/roomCalls'
import { stillRunning } from '../../platform/tables'
import { useFootballStore } from '../footballStore'
import { joinFootballQueue, leaveFootballQueue } from '../match/footballCalls'
import { isFirstAsk, type LobbyAddress } from './lobbyAddress'

const SECOND = 1000
const ASK_QUEUE_MS = 4 * SECOND

interface LobbyState {
  /** `queue`: an opponent is looked for; `room`: a table waits for a friend. */
  mode: 'idle' | 'queue' | 'room'
  /** The search or the table has made way for the lobby and lies in a pill. */
  folded: boolean
  /** When the search began. */
  since: number
  /** The search gets no answer at the moment. */
  cutOff: boolean
  /** None while the table is being made. */
  roomId: number | null
  /** The table is shown as a ticket. */
  ticket: boolean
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

const isMine = ({ host_id }: RoomWire) => String(host_id) === String(useSessionStore.getState().userId)

/** What there is to say where a table can't be reached: nothing about the table while the person is cut off themselves. */
const unlessCutOff = (trouble: TextKey): TextKey =>
  hasSession() && globalThis.navigator?.onLine !== false ? trouble : 'football.lobby.offline'

const refusalOf = (outcome: JoinOutcome & { ok: false }): TextKey =>
  outcome.why === 'full' ? 'football.lobby.code.full' : unlessCutOff('football.lobby.code.gone')

const sitDown = (id: number | string) => askAgain<JoinOutcome>(() => joinRoom(id), 'other')

/**
 * Everything between coming to football and standing on the pitch: the search, a friend's table, codes. The first match that is found by
 * any of these ways is the one; whatever comes later is dropped.
 */
export function createFootballLobby(
  address: LobbyAddress,
  entry: string,
  navigate: (path: string, options?: { replace: boolean }) => unknown,
) {
  const pending = useFootballStore.getState().friendRoom
  const held = pending && pending.until > serverNow() ? pending.id : null
  const asked = hasSession() ? address.room : null
  const store = createStore<LobbyState>(() => ({
    mode: (asked ?? held) === null ? 'idle' : 'room',
    folded: asked === null && held !== null,
    since: 0,
    cutOff: false,
    roomId: asked ?? held,
    ticket: false,
    cupId: address.cup,
    asked: null,
    found: null,
    drawn: false,
    notice: null,
    entering: false,
    codeError: null,
  }))
  const { getState: get, setState: set } = store

  /** A search, and each change of its cup, is a turn of its own: what an earlier one still hears counts for nothing. */
  let turn = 0
  /** The same for tables that are being made. */
  let order = 0
  let isOpen = false

  function takeMatch(match: GameMatch): void {
    if (get().found || match.game !== 'football') return
    turn++
    order++
    noteOpened(match.id)
    useFootballStore.getState().setFriendRoom(null)
    set({ mode: 'idle', folded: false, roomId: null, asked: null, entering: false, found: match, drawn: get().mode === 'queue' })
  }

  // The search

  async function seek(): Promise<void> {
    const mine = ++turn
    while (mine === turn) {
      const { cupId } = get()
      try {
        const match = await joinFootballQueue(cupId)
        if (mine !== turn) return heardTooLate(match)
        if (match) return takeMatch(match)
        set({ cutOff: false })
      } catch (error) {
        if (mine !== turn) return
        if (cupId !== null && error instanceof ApiError && error.code?.startsWith('cup')) {
          turn++
          return set({ mode: 'idle', folded: false, cupId: null, notice: 'football.lobby.cup.refused' })
        }
        set({ cutOff: true, notice: 'football.lobby.offline' })
      }
      await new Promise((resolve) => setTimeout(resolve, ASK_QUEUE_MS))
    }
  }
  /** The person has stopped looking, or looks for something else, while the question was on its way. */
  function heardTooLate(match: GameMatch | null): void {
    const { mode, found } = get()
    if (!isOpen || found) return
    // An opponent who has come doesn't come twice.
    if (mode === 'queue') match && takeMatch(match)
    // A match that has begun all the same waits among their running ones.
    else if (match) void refreshGamesHub()
    else void leaveFootballQueue()
  }

  function mayPlay(): boolean {
    set({ notice: hasSession() ? null : 'football.lobby.offline' })
    return hasSession()
  }
  function search(): void {
    if (get().mode === 'queue') return void set({ folded: false })
    if (!mayPlay()) return
    if (get().mode === 'room') leaveTable()
    set({ mode: 'queue', folded: false, since: Date.now(), cutOff: false })
    void seek()
  }
  function stopSearch(): void {
    turn++
    set({ mode: 'idle', folded: false })
    void leaveFootballQueue()
  }
  function playCup(cupId: string | null): void {
    set({ cupId })
    if (get().mode === 'queue') void seek()
  }

  // A table for a friend

  async function openTable(ticket = false): Promise<void> {
    if (!mayPlay()) return
    if (get().mode === 'queue') stopSearch()
    const isThere = get().mode === 'room'
    set({ mode: 'room', ticket, folded: false })
    if (isThere) return
    const mine = ++order
    const room = await createRoom('football', null, true)
    if (mine !== order) {
      if (room) void leaveRoom(room.id)
    } else if (room) sitAt(room)
    else set({ mode: 'idle', notice: 'football.lobby.offline' })
  }
  function sitAt(room: RoomWire): void {
    set({ mode: 'room', roomId: room.id })
    if (isMine(room)) useFootballStore.getState().setFriendRoom({ id: room.id, code: room.code, until: room.expires_at })
    look()
  }
  function forgetTable(): void {
    order++
    useFootballStore.getState().setFriendRoom(null)
    set({ mode: 'idle', folded: false, roomId: null })
  }
  function leaveTable(): void {
    const { roomId } = get()
    forgetTable()
    if (roomId !== null) void leaveRoom(roomId)
  }

  let fetching: number | null = null
  async function bring(id: number): Promise<void> {
    if (get().found || fetching === id) return
    fetching = id
    const match = await fetchMatch(id).catch(() => null)
    fetching = null
    if (match && isOpen) takeMatch(match)
  }
  /** Who was asked for a rematch may have said yes while nobody listened. */
  async function findRematch(): Promise<void> {
    if (!address.rematch || !(await refreshGamesHub())) return
    const match = stillRunning(gamesState().active ?? [], serverNow()).find(({ game }) => game === 'football')
    if (match && isOpen && get().mode === 'idle') void bring(Number(match.id))
  }
  let closing: ReturnType<typeof setTimeout> | undefined
  /** Sees what has become of the person's table. */
  function look(): void {
    clearTimeout(closing)
    const { mode, roomId } = get()
    const room = mode === 'room' && roomId !== null ? gamesState().roomsWire[roomId] : undefined
    if (room?.state === 'closed') forgetTable()
    else if (room?.state === 'started' && room.match_id !== null) void bring(room.match_id)
    // Nobody tells that its time is up.
    else if (room && isOpen) closing = setTimeout(() => void fetchRoom(room.id), serverMsUntil(room.expires_at) + SECOND)
  }
  /** Reads the table with which the person came here. */
  async function readTable(id: number): Promise<void> {
    if ((await fetchRoom(id)) || get().roomId !== id || id === held) return
    forgetTable()
    set({ notice: 'football.lobby.offline' })
  }

  /** Whoever comes to a table has left every other place where they waited. A search that was just left goes on for a while otherwise. */
  function waitOnlyThere(): void {
    void leaveFootballQueue()
    if (held === null || held === asked) return
    useFootballStore.getState().setFriendRoom(null)
    void leaveRoom(held)
  }

  // Other people's tables

  async function findTable(code: string): Promise<void> {
    set({ codeError: null })
    const found = await findRoomByCode(code)
    if (!get().entering) return
    if (!found) return set({ codeError: unlessCutOff('football.lobby.code.bad') })
    const { room, can } = found
    if (room.game !== 'football') return set({ codeError: 'football.lobby.code.bad' })
    if (can === 'gone') return set({ codeError: 'football.lobby.code.gone' })
    if (can === 'sit' && room.private && !isMine(room)) return set({ entering: false, asked: room })
    if (can === 'watch' && room.match_id !== null) return void navigate(matchPath('football', room.match_id, true), { replace: true })
    if (can === 'seated') {
      if (room.match_id === null) return enter({ ok: true, room, match: null })
      await bring(room.match_id)
      if (!get().found) set({ codeError: 'football.lobby.offline' })
      return
    }
    const outcome = await sitDown(room.id)
    if (outcome.ok) enter(outcome)
    else set({ codeError: refusalOf(outcome) })
  }
  function enter({ room, match }: JoinOutcome & { ok: true }): void {
    // One waits in one place only.
    const { mode, roomId } = get()
    if (mode === 'queue') stopSearch()
    if (mode === 'room' && roomId !== room.id) leaveTable()
    set({ entering: false, folded: false })
    if (match) takeMatch(match)
    else sitAt(room)
  }
  async function join(id: number | string): Promise<void> {
    set({ asked: null, notice: null })
    const outcome = await sitDown(id)
    if (outcome.ok) enter(outcome)
    else set({ notice: refusalOf(outcome) })
  }

  /** From now on it hears and does what goes on, until the returned function ends that. */
  function open(): () => void {
    isOpen = true
    const { mode, roomId } = get()
    if (mode === 'idle' && address.again && isFirstAsk('again', entry)) set({ mode: 'queue', since: Date.now() })
    else if (mode === 'idle' && address.friend && isFirstAsk('friend', entry)) void openTable()
    if (get().mode === 'queue') void seek()
    if (roomId !== null) void readTable(roomId)
    if (roomId !== null && roomId === asked) waitOnlyThere()
    void findRematch()
    const endings = [
      onMatchReady((_, match) => match && takeMatch(match)),
      useGamesHub.subscribe((now, before) => now.roomsWire !== before.roomsWire && look()),
      onChannelReady(() => {
        void findRematch()
        const { roomId: here } = get()
        if (here !== null) void syncRoom(here).catch(() => {})
      }),
    ]
    return () => {
      isOpen = false
      turn++
      clearTimeout(closing)
      for (const end of endings) end()
    }
  }

  return {
    store,
    open,
    search,
    stopSearch,
    playCup,
    openTable,
    leaveTable,
    findTable,
    join,
    fold: () => set({ folded: true }),
    unfold: () => set({ folded: false }),
    enterCode: () => set({ entering: true, codeError: null }),
    closeCode: () => set({ entering: false }),
    closeAsked: () => set({ asked: null }),
    say: (notice: TextKey | null) => set({ notice }),
  }
}

export type FootballLobbyState = ReturnType<typeof createFootballLobby>
