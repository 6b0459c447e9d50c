import { createStore } from 'zustand'
import { isMe } from '#/account/ownIdentity'
import { isRefusal } from '#/core/net/apiErrors'
import { isRealtimeConnected } from '#/core/realtime/socket'
import { isInBackground, onVisibilityChange } from '#/lib/foreground'
import { SECOND } from '#/lib/time'
import { foregroundTimeout } from '#/lib/whileForeground'
import type { Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { seatsFor } from '../gameCatalogue'
import type { AnyGameId } from '../games'
import { gamesState, useGamesHub } from '../hub/hubStore'
import { refreshGamesHub } from '../hub/refreshHub'
import { openTablesOfMine, type RoomWire, startedTablesOfMine, tablesToJoin } from '../hub/rooms'
import type { GameMatch, MatchPlayer } from '../match/gameMatch'
import { sendMatchReaction } from '../match/matchCalls'
import { onTableCall } from '../match/matchEvents'
import { acceptGameInvite, type InviteRefusal } from '../rooms/inviteCalls'
import { canInviteAgain, useGameInvitesSent } from '../rooms/invitesSentStore'
import { createRoom, findRoomByCode, joinRoom, leaveIfOpen, leaveRoom } from '../rooms/roomCalls'
import { toTableCall } from '../sayPhrases'
import { announceMatch, registerMatchOpener } from './announceMatch'
import { useStartedMatch } from './startedMatchStore'

/** How long the user waits for the others. */
export const REMATCH_MS = 30 * SECOND
/** After this time, a single opponent is also invited, because they may have left the end of the match. */
const INVITE_MS = 8 * SECOND
/** Until then, a table for more than two is reserved for the players of the last match. After that, anyone may take the free seats. */
export const TOGETHER_MS = 10 * SECOND
/** Interval between calls. They are repeated, because the others may reach the end of the match later. */
const CALL_MS = 3 * SECOND
/** A call that isn't repeated within this time no longer counts. */
const CALL_FADES_MS = 3 * CALL_MS

/** The people with whom the user has played, without built-in players. */
export const playedWith = (players: readonly MatchPlayer[]): Person[] =>
  players.flatMap(({ user, bot }) => (user && bot !== true && !isMe(user.id) ? (toPersonCached(user) ?? []) : []))

interface RematchState {
  /**
   *     idle ──another player asks──▶ asked ──▶ waiting
   *     idle ──the user asks──▶ waiting ──nobody comes──▶ over
   *     any ──a match begins──▶ begun
   */
  step: 'idle' | 'asked' | 'waiting' | 'over' | 'begun'
  /** The player who has asked. */
  by: Person | null
  /** An invitation has been sent. */
  invited: boolean
  /** Why the opponent can't be invited. The call still reaches them if they are at the end of the match. */
  refused: InviteRefusal | null
  failed: boolean
  /** The server doesn't pass on the user's calls, so only people who look for the table find it. */
  uncalled: boolean
}

export interface RematchSetup {
  game: AnyGameId
  /** The match that has ended. The players call each other to the next one through it. */
  match: number | null
  others: readonly Person[]
  /** Saves the kind of the last match. The server uses the host's for new tables. Resolves to null if that has failed. */
  saveMatchKind?: () => Promise<string | null>
  openMatch: (match: GameMatch) => unknown
  /** Continues at a public table, where anyone may take the free seats. Only for games with more than two players. */
  toTable?: (tableId: number) => unknown
}

/** Whether the first table takes precedence. The older one does, but a public table replaces a private one. */
const hasPrecedence = (one: RoomWire, other: RoomWire) => (one.private === other.private ? one.id < other.id : !one.private)

/** Reads the current host, because the table passes to another player when its host leaves. */
const isHost = (table: RoomWire) => isMe((gamesState().roomsWire[table.id] ?? table).host_id)

/**
 * Leads from the end of a match to the next one with the same players. The first player who asks opens a private table and sends its code
 * through the ended match, so that nobody else can join. If two players have opened a table, the newer one is closed.
 */
export function createRematch({ game, match, others, saveMatchKind, openMatch, toTable }: RematchSetup) {
  const store = createStore<RematchState>(() => ({ step: 'idle', by: null, invited: false, refused: null, failed: false, uncalled: false }))
  const { getState: get, setState: set } = store
  /** Only a single opponent is invited. */
  const invitee = others.length === 1 ? others[0]! : null
  /** The table at which the user is waiting. */
  let ownTable: RoomWire | null = null
  /** The user is taking a seat. */
  let isJoining = false
  /** The table of the last call from another player. */
  let calledTable: RoomWire | null = null
  /** The time of the last call to each table, by its code. The user's other phone may call, too. */
  const calledAt = new Map<string, number>()
  /** Each cancels one of the timers that run while the user waits. */
  let timers: (() => void)[] = []
  /** Earlier invitations aren't about a rematch. */
  const knownInvites = new Set(gamesState().invites.map(({ id }) => id))

  /** In the background the user takes no seat, because a match would begin without them. */
  const wantsSeat = () => get().step === 'waiting' && !isInBackground()
  const playerOf = (id: number | undefined) => others.find((one) => one.id === id)
  /** An invitation from another player since the match ended. It means the same as a call, and also works if the call was lost. */
  const findInvite = () => gamesState().invites.find((one) => one.game === game && playerOf(one.from?.id) && !knownInvites.has(one.id))
  const isCalled = ({ code }: RoomWire) => performance.now() - (calledAt.get(code) ?? Number.NEGATIVE_INFINITY) < CALL_FADES_MS
  /**
   * The other player's table. Null if one of the user's own takes precedence, because the other player comes there. The user's other phone
   * may have opened it.
   */
  function tableToJoin(): RoomWire | null {
    const table = calledTable
    if (!table || !isCalled(table)) return null
    const ownTables = openTablesOfMine().filter((own) => own.id === ownTable?.id || isCalled(own))
    return ownTables.every((own) => hasPrecedence(table, own)) ? table : null
  }

  async function handleTableCall(code: string): Promise<void> {
    if (ownTable?.code === code) return
    if (calledTable?.code !== code) {
      const found = await findRoomByCode(code)
      if (!found.ok || found.can !== 'sit' || found.room.game !== game || !playerOf(found.room.host_id)) return
      calledTable = found.room
    }
    checkOffers()
  }

  /** Reacts to the other players' calls and invitations. */
  function checkOffers(): void {
    const { step } = get()
    if (step === 'begun') return
    const [invite, table] = [findInvite(), tableToJoin()]
    const by = playerOf(invite?.from?.id ?? table?.host_id)
    if (step === 'waiting') {
      if (!wantsSeat() || isJoining) return
      if (table && ownTable) void joinTable(table)
      // If both players have invited each other and accept at the same moment, the server gives them one match.
      else if (invite) void acceptInvite(invite.id)
    } else if (by) set({ step: 'asked', by })
    else if (step === 'asked') set({ step: 'idle', by: null })
  }

  /** Resolves to whether a match has begun. */
  async function acceptInvite(id: number): Promise<boolean> {
    if (isJoining) return false
    isJoining = true
    knownInvites.add(id)
    const outcome = await acceptGameInvite(id)
    isJoining = false
    if (outcome.ok && outcome.match) announceMatch(outcome.match)
    return outcome.ok && outcome.match !== null
  }

  /** Moves from the user's table to another one. Resolves to whether that has worked. */
  async function joinTable({ id }: RoomWire): Promise<boolean> {
    if (isJoining) return false
    isJoining = true
    const previousTable = ownTable
    ownTable = null
    calledTable = null
    const outcome = await joinRoom(id)
    isJoining = false
    if (outcome.ok && previousTable) void leaveRoom(previousTable.id)
    // If the match has begun, there is nothing to wait for.
    const table = outcome.ok ? (outcome.match ? null : outcome.room) : previousTable
    if (!wantsSeat() && table) void leaveRoom(table.id)
    else ownTable = table
    if (outcome.ok && outcome.match) announceMatch(outcome.match)
    else if (ownTable && !ownTable.private) continueAtTable(ownTable.id)
    return outcome.ok
  }

  /** Tells the others where the user is waiting. */
  function callOthers(): void {
    if (match === null || get().uncalled || !ownTable || !isHost(ownTable)) return
    void sendMatchReaction(match, toTableCall(ownTable.code)).catch((error) => {
      // Some servers don't pass such calls on. A single opponent is invited instead.
      if (!isRefusal(error) || error.status === 404) return
      set({ uncalled: true })
      void inviteOpponent()
    })
  }

  async function openTable(): Promise<void> {
    const isSaved = (await saveMatchKind?.()) !== null
    const table = isSaved && (await createRoom(game, null, true)).room
    if (!table) return stopWaiting({ step: 'idle', failed: true })
    if (!wantsSeat() || ownTable) return void leaveRoom(table.id)
    ownTable = table
    callOthers()
    checkOffers()
  }

  /** Moves to a public table with the players who are already there. Only their host opens it, so that they stay together. */
  async function openPublicTable(): Promise<void> {
    if (ownTable && !isHost(ownTable)) return void timers.push(foregroundTimeout(openPublicTable, CALL_MS))
    const friendRoom = tablesToJoin(game).find(({ host_id }) => playerOf(host_id))
    if (friendRoom && (await joinTable(friendRoom))) return
    const { room: table } = await createRoom(game)
    if (!table || !wantsSeat()) return void (table && leaveRoom(table.id))
    const previousTable = ownTable
    ownTable = table
    callOthers()
    if (previousTable) void leaveRoom(previousTable.id)
    continueAtTable(table.id)
  }
  /** The screen of the public table takes over. */
  function continueAtTable(table: number): void {
    ownTable = null
    stopWaiting({})
    toTable?.(table)
  }

  function stopWaiting(change: Partial<RematchState>): void {
    for (const cancel of timers) cancel()
    timers = []
    set(change)
  }
  function leaveTable(): void {
    const table = ownTable
    ownTable = null
    if (table) void leaveRoom(table.id)
  }
  /** The user's table is gone before the next screen searches for one. */
  function cancelRematch(step: RematchState['step'] = 'idle'): void {
    stopWaiting({ step })
    leaveTable()
  }

  async function inviteOpponent(): Promise<void> {
    if (!invitee || get().invited) return
    const outcome = await useGameInvitesSent.getState().send(invitee.id, game)
    if (!outcome) return
    const refused = outcome.ok ? null : outcome.why
    set({ invited: outcome.ok, refused })
    // Nothing that the user sends reaches the opponent.
    const isUnheard = refused === 'blocked' || (refused && get().uncalled)
    if (isUnheard && get().step === 'waiting') cancelRematch('over')
  }

  async function startWaiting(): Promise<void> {
    if (get().step === 'waiting' || get().step === 'begun') return
    const isTooSoon = invitee && !get().invited && !canInviteAgain(useGameInvitesSent.getState().sent, invitee.id)
    set({ step: 'waiting', failed: false, refused: isTooSoon ? 'cooldown' : null })
    const end = setTimeout(cancelRematch, REMATCH_MS, 'over')
    timers = [foregroundTimeout(inviteOpponent, INVITE_MS), () => clearTimeout(end)]
    if (seatsFor(game) > 2) timers.push(foregroundTimeout(openPublicTable, TOGETHER_MS))
    await findSeat()
  }

  async function findSeat(): Promise<void> {
    const [invite, table] = [findInvite(), tableToJoin()]
    if (invite && (await acceptInvite(invite.id))) return
    if (!(table && (await joinTable(table)))) await openTable()
  }

  /** Frees the seat while the app is in the background. When the user returns, the wait continues. */
  function handleVisibilityChange(isForeground: boolean): void {
    if (get().step !== 'waiting' || isJoining) return
    if (isForeground) void findSeat()
    else leaveTable()
  }

  /** Watches for players who want a rematch. Returns a function that stops this. */
  function watchForRematch(): () => void {
    // Two people may have several matches at a time. One that is already running is no rematch, and would replace the result.
    const running = [useStartedMatch.getState().match?.id, ...startedTablesOfMine().map(({ match_id }) => match_id)]
    function takeMatch(begun: GameMatch): boolean {
      const isWithThem = begun.players.some(({ user }) => playerOf(user?.id))
      if (begun.game !== game || running.includes(begun.id) || !(isWithThem || get().step === 'waiting')) return false
      if (ownTable) void leaveIfOpen(ownTable.id)
      ownTable = null
      stopWaiting({ step: 'begun' })
      openMatch(begun)
      return true
    }
    const cleanups = [
      registerMatchOpener(
        takeMatch,
        () => ownTable?.id,
        undefined,
        () => get().step === 'waiting',
      ),
      onVisibilityChange(handleVisibilityChange),
      onTableCall((id, userId, code) => {
        if (id !== match) return
        calledAt.set(code, performance.now())
        if (playerOf(userId)) void handleTableCall(code)
      }),
      useGamesHub.subscribe((now, past) => now.invites !== past.invites && checkOffers()),
    ]
    const timer = setInterval(() => {
      if (get().step === 'waiting') callOthers()
      checkOffers()
      // Without the socket, only invitations can arrive, and they have to be requested.
      if (!isRealtimeConnected()) void refreshGamesHub()
    }, CALL_MS)
    checkOffers()
    return () => {
      clearInterval(timer)
      cancelRematch()
      for (const cleanUp of cleanups) cleanUp()
    }
  }

  return { store, watchForRematch, requestRematch: () => void startWaiting(), cancelRematch: () => cancelRematch() }
}
