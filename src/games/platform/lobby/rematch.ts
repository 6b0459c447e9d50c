import { createStore } from 'zustand'
import { isMe } from '#/account/ownIdentity'
import { isRefusal } from '#/core/net/request/apiErrors'
import { isRealtimeConnected } from '#/core/realtime/socket'
import { isInBackground, onVisibilityChange } from '#/lib/foreground'
import { rethrowBug } from '#/lib/rethrowBug'
import { SECOND } from '#/lib/time'
import { foregroundTimeout } from '#/lib/whileForeground'
import type { Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { seatsFor } from '../gameCatalogue'
import type { AnyGameId } from '../games'
import { gamesState } from '../hub/hubStore'
import { refreshGamesHub, refreshRooms } from '../hub/refreshHub'
import { type RoomWire, tablesToJoin } from '../hub/rooms'
import type { GameMatch, MatchPlayer } from '../match/gameMatch'
import { sendMatchReaction } from '../match/matchCalls'
import { acceptGameInvite, type InviteRefusal } from '../rooms/inviteCalls'
import { useGameInvitesSent } from '../rooms/invitesSentStore'
import { createRoom, joinRoom, leaveIfOpen, leaveRoom } from '../rooms/roomCalls'
import { toTableCall } from '../sayPhrases'
import { announceMatch, registerMatchOpener } from './announceMatch'
import { CALL_MS, createRematchOffers, type RematchOffer } from './rematchOffers'

/** How long the user waits for the others. */
export const REMATCH_MS = 30 * SECOND
/** After this time, a single opponent is also invited, because they may have left the end of the match. */
export const INVITE_MS = 8 * SECOND
/** Until then, a table for more than two is reserved for the players of the last match. After that, anyone may take the free seats. */
export const TOGETHER_MS = 10 * SECOND
/**
 * The same for three or four friends who have played at a private table. They wait for the slowest of them. The rest of `REMATCH_MS` is for
 * moving to the public table together, also on a slow connection.
 */
export const FRIENDS_MS = 20 * SECOND

/** The people with whom the user has played, without built-in players. */
export const playedWith = (players: readonly MatchPlayer[]): Person[] =>
  players.flatMap(({ user, bot }) => (user && bot !== true && !isMe(user.id) ? (toPersonCached(user) ?? []) : []))

interface RematchState {
  /**
   *     idle ──another player asks──▶ asked ──▶ waiting
   *     idle ──the user asks──▶ waiting ──nobody comes──▶ over
   *     waiting, over ──a match begins──▶ begun
   */
  step: 'idle' | 'asked' | 'waiting' | 'over' | 'begun'
  /** The player who has asked for a rematch. */
  askedBy: Person | null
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
  /** Each move may take a day. The opponent is invited at once, because they rarely see the end of the match at the same time. */
  isDaily?: boolean
  openMatch: (match: GameMatch) => unknown
  /** Continues at a public table, where anyone may take the free seats. Only for games with more than two players. */
  toTable?: (tableId: number) => unknown
}

/** Where the user has got a seat, or the match that has begun there. Without both, it has failed. */
interface Seat {
  ok?: boolean
  room?: RoomWire | null
  match?: GameMatch | null
}

/** Reads the current host, because the table passes to another player when its host leaves. */
const isHost = (table: RoomWire) => isMe((gamesState().roomsWire[table.id] ?? table).host_id)

/**
 * Leads from the end of a match to the next one with the same players. The first player who asks opens a private table and sends its code
 * through the ended match, so that nobody else can join. If two players have opened a table, the newer one is closed.
 */
export function createRematch({ game, match, others, saveMatchKind, isDaily, openMatch, toTable }: RematchSetup) {
  const store = createStore<RematchState>(() => ({
    step: 'idle',
    askedBy: null,
    invited: false,
    refused: null,
    failed: false,
    uncalled: false,
  }))
  const { getState: get, setState: set } = store
  const offers = createRematchOffers(game, match, others)
  /** Only a single opponent is invited. */
  const invitee = others.length === 1 ? others[0]! : null
  /** The table at which the user is waiting. */
  let ownTable: RoomWire | null = null
  /** The user is taking a seat or opening a table. Until that is done, they go nowhere else, or they could end up away from the others. */
  let isMoving = false
  /** Each cancels one of the timers that run while the user waits. */
  let timers: (() => void)[] = []

  const areFriends =
    others.length > 1 && Object.values(gamesState().roomsWire).some((table) => table.private && match !== null && table.match_id === match)

  /** In the background the user takes no seat, because a match would begin without them. */
  const wantsSeat = () => get().step === 'waiting' && !isInBackground()

  async function startWaiting(): Promise<void> {
    if (get().step === 'waiting' || get().step === 'begun') return
    set({ step: 'waiting', failed: false, refused: null })
    const end = setTimeout(endWait, REMATCH_MS)
    timers = [foregroundTimeout(inviteOpponent, INVITE_MS), () => clearTimeout(end)]
    if (seatsFor(game) > 2) timers.push(foregroundTimeout(openPublicTable, areFriends ? FRIENDS_MS : TOGETHER_MS))
    await findSeat()
  }
  function stopWaiting(change: Partial<RematchState>): void {
    for (const cancel of timers) cancel()
    timers = []
    set(change)
  }
  /** On a slow connection, the user may just be getting a seat. */
  function endWait(): void {
    if (isMoving) timers.push(foregroundTimeout(endWait, CALL_MS))
    else cancelRematch('over')
  }
  /** The user's table is gone before the next screen searches for one. */
  function cancelRematch(step: RematchState['step'] = 'idle'): void {
    stopWaiting({ step })
    leaveTable()
  }

  async function findSeat(): Promise<void> {
    // After a cancellation, the user may ask again before the first table is there. That one still counts.
    if (isMoving) return
    const offer = offers.find(ownTable)
    if (!offer || !(await acceptOffer(offer))) await openTable()
  }
  /** Resolves to whether the user has got a seat, or a match has begun. */
  async function moveTo(takeSeat: () => Promise<Seat>): Promise<boolean> {
    if (isMoving) return false
    isMoving = true
    try {
      const { room, match } = await takeSeat()
      // The app may have gone to the background meanwhile.
      if (!wantsSeat()) leaveTable()
      if (match) announceMatch(match)
      else if (room) waitAtTable(room)
      return !!(match || room)
    } finally {
      isMoving = false
    }
  }
  async function openTable(): Promise<void> {
    const isOpen = await moveTo(async () => ((await saveMatchKind?.()) === null ? {} : createRoom(game, null, true)))
    // The invitation contains the settings that have just been saved.
    if (isOpen && isDaily) void inviteOpponent()
    if (isOpen) checkOffers()
    else if (get().step === 'waiting') stopWaiting({ step: 'idle', failed: true })
  }

  /** Continues at a public table. Only the host of a table opens one, so that its players stay together. */
  async function openPublicTable(): Promise<void> {
    const isLeading = !ownTable || isHost(ownTable)
    const isThere = isLeading && (await moveTo(findPublicSeat))
    if (!isThere && get().step === 'waiting') timers.push(foregroundTimeout(openPublicTable, CALL_MS))
  }
  async function findPublicSeat(): Promise<Seat> {
    const seat = await joinPublicTable()
    if (seat.ok) return seat
    const { room } = await createRoom(game)
    if (!room) return {}
    // Several players may have opened one at the same time. All go to the oldest.
    await refreshRooms()
    const older = await joinPublicTable(room)
    if (!older.ok) return { room }
    void leaveRoom(room.id)
    return older
  }
  /** Joins the oldest public table of the others. `own`: only if it is older than this one. */
  async function joinPublicTable(own?: RoomWire): Promise<Seat> {
    const table = tablesToJoin(game).find(({ id, host_id }) => (!own || id < own.id) && others.some((player) => player.id === host_id))
    return table && wantsSeat() ? joinRoom(table.id) : {}
  }

  /** The user waits at one table only. If it is public, its own screen takes over. */
  function waitAtTable(table: RoomWire): void {
    if (!wantsSeat()) return void leaveRoom(table.id)
    const previousTable = ownTable
    ownTable = table
    callOthers()
    if (previousTable) void leaveRoom(previousTable.id)
    if (table.private) return
    ownTable = null
    stopWaiting({})
    toTable?.(table.id)
  }
  function leaveTable(): void {
    if (ownTable) void leaveRoom(ownTable.id)
    ownTable = null
  }
  /** Frees the seat while the app is in the background. When the user returns, the wait continues. */
  function handleVisibilityChange(isForeground: boolean): void {
    if (get().step !== 'waiting' || isMoving) return
    if (isForeground) void findSeat()
    else leaveTable()
  }

  /** Resolves to whether the user has a seat there, or a match has begun. */
  const acceptOffer = (offer: RematchOffer): Promise<boolean> =>
    moveTo(async () => {
      offers.forget(offer)
      return offer.table ? joinRoom(offer.table.id) : acceptGameInvite(offer.invite)
    })
  /** Shows what the other players offer, or accepts it if the user is waiting for them. */
  function checkOffers(): void {
    const { step } = get()
    if (step === 'begun') return
    const offer = offers.find(ownTable)
    if (step === 'waiting') {
      if (offer && wantsSeat()) void acceptOffer(offer)
    } else if (offer) set({ step: 'asked', askedBy: offer.from })
    else if (step === 'asked') set({ step: 'idle', askedBy: null })
  }

  /** Tells the others where the user is waiting. */
  function callOthers(): void {
    if (match === null || get().uncalled || !ownTable || !isHost(ownTable)) return
    void sendMatchReaction(match, toTableCall(ownTable.code)).catch((error) => {
      rethrowBug(error)
      // Some servers don't pass such calls on. A single opponent is invited instead.
      if (!isRefusal(error) || error.status === 404) return
      set({ uncalled: true })
      void inviteOpponent()
    })
  }
  async function inviteOpponent(): Promise<void> {
    if (!invitee || get().invited) return
    const outcome = await useGameInvitesSent.getState().send(invitee.id, game)
    if (!outcome) return
    const refused = outcome.ok ? null : outcome.why
    set({ invited: outcome.ok, refused })
    // Nothing that the user sends reaches the opponent.
    if (refused && get().uncalled && get().step === 'waiting') cancelRematch('over')
  }

  /** The result stays on the screen until the user asks for a rematch. Any other match that begins is announced over it. */
  function takeMatch(begun: GameMatch): boolean {
    const { step } = get()
    const isWithThem = begun.players.some(({ user }) => others.some(({ id }) => id === user?.id))
    if (begun.game !== game || !(step === 'waiting' || (step === 'over' && isWithThem))) return false
    if (ownTable) void leaveIfOpen(ownTable.id)
    ownTable = null
    stopWaiting({ step: 'begun' })
    openMatch(begun)
    return true
  }

  /** Watches for players who want a rematch. Returns a function that stops this. */
  function watchForRematch(): () => void {
    const cleanups = [
      registerMatchOpener({ open: (begun, isRunning) => !isRunning && takeMatch(begun), table: () => ownTable?.id }),
      onVisibilityChange(handleVisibilityChange),
      offers.watch(checkOffers),
    ]
    const timer = setInterval(() => {
      if (get().step === 'waiting') callOthers()
      checkOffers()
      // Without the socket, only invitations can arrive, and they have to be requested.
      if (!isInBackground() && !isRealtimeConnected()) void refreshGamesHub()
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
