import { isMe } from '#/account/ownIdentity'
import { elapsedSince } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { isRefusal } from '#/core/net/apiErrors'
import { dedupe } from '#/core/net/dedupe'
import { onReturnOrReconnect } from '#/core/net/onReturnOrReconnect'
import { retryUntilSuccess } from '#/core/net/retry'
import { isRealtimeConnected, onChannelReady } from '#/core/realtime/socket'
import { perUserMemory } from '#/core/storage/persistedStore'
import { HOUR, SECOND } from '#/lib/time'
import { isBlocked } from '#/people/blocked'
import { gamesState, useGamesHub } from '../hub/hubStore'
import { refreshGamesHub } from '../hub/refreshHub'
import { noteOpened, openTablesOfMine, startedTablesOfMine } from '../hub/rooms'
import { type GameMatch, isDailyMatch, isOverForMe } from '../match/gameMatch'
import { withoutGivenUp } from '../match/giveUp'
import { fetchMatch } from '../match/matchCalls'
import { onMatchReady } from '../match/matchEvents'
import { type PlayedMatch, usePlayedMatch } from '../match/playedMatch'
import { fetchRoom, leaveIfOpen } from '../rooms/roomCalls'
import { useStartedMatch } from './startedMatchStore'
import {
  hasWaitedAt,
  isAtLeftTable,
  isDeclined,
  markMatchDeclined,
  markMatchWanted,
  matchesOfInvited,
  noteWaiting,
  useWaitedTables,
} from './waitedTablesStore'

/** Opens a match and returns true. Returns `false` if the match doesn't belong here. */
type Opener = (match: GameMatch) => boolean

interface Place {
  openBegun: Opener
  openRunning: Opener
  /** Whether the user is searching for any opponent there. */
  isSearching: () => boolean
  /** The id of the table at which the user is waiting there. Null for a place without tables. */
  table: (() => number | undefined) | null
  /** The match that was opened last from there. */
  openedMatch?: number
  /** The address from which the user was taken to that match. */
  from?: string | null
}
/** The latest place comes first. */
const openers: Place[] = []

/**
 * What the user has learnt of a match that has begun since the app started:
 *
 *     a registered place takes it ──▶ opening ──▶ (open)
 *     no place takes it ──▶ asked ──yes──▶ opening
 *     it begins during another match ──▶ postponed ──after that match──▶ asked
 */
type Stage = 'opening' | 'asked' | 'postponed'

const memory = perUserMemory(() => ({
  stages: new Map<number, Stage>(),
  /** The matches themselves, for a short time. */
  known: new Map<number, GameMatch>(),
}))
const stageOf = (id: number) => memory().stages.get(id)

const isMatchOpen = (id: number) => gamesState().opened.includes(id)

/**
 * Registers a place where the user waits for a match or can be taken to one. It opens matches that begin, until the returned function is
 * called. `openRunning` opens matches that existed before, to which the user returns; it should refuse them if the user waits for a certain
 * match. The table where the user waits there stays open if a match begins elsewhere. A match at a table that the user has left opens only
 * where `isSearching` returns true.
 */
export function registerMatchOpener(
  openBegun: Opener,
  table: Place['table'],
  openRunning: Opener = openBegun,
  isSearching = () => false,
): () => void {
  watchForMatches()
  const place: Place = { openBegun, openRunning, isSearching, table }
  openers.unshift(place)
  const { match } = useStartedMatch.getState()
  if (match) offerToPlaces(match)
  checkTables()
  return () => void openers.splice(openers.indexOf(place), 1)
}

/** A match counts as taken until its screen has opened, or until this time has passed. */
const OPENING_MS = 20 * SECOND

const isOpening = (id: number) => stageOf(id) === 'opening' && !isMatchOpen(id)

const currentAddress = () => globalThis.location?.href

/** A user who went back before the match had opened no longer waits for it. */
const hasGoneBack = ({ from }: Place) => from === currentAddress()

function offerToPlaces(match: GameMatch, runs = false): boolean {
  const from = currentAddress()
  const isLeft = isAtLeftTable(match)
  // Two matches may begin at once. The second must not open over the first.
  const isFree = (one: Place) => one.openedMatch === undefined || !isOpening(one.openedMatch) || (!runs && hasGoneBack(one))
  const place = openers.find((one) => isFree(one) && (!isLeft || one.isSearching()) && (runs ? one.openRunning : one.openBegun)(match))
  if (!place) return false
  place.openedMatch = match.id
  place.from = from === currentAddress() ? null : from
  const { stages } = memory()
  stages.set(match.id, 'opening')
  if (useStartedMatch.getState().match?.id === match.id) useStartedMatch.setState({ match: null })
  setTimeout(() => {
    const isLost = isOpening(match.id)
    if (stages.get(match.id) === 'opening') stages.delete(match.id)
    if (isLost) announcePostponed()
  }, OPENING_MS)
  closeOpenTables(isDailyMatch(match))
  if (runs) keepOthersInList(match.id)
  return true
}

/** When the user is taken back to one match, the others stay in the list. None of them opens when the user returns from it. */
function keepOthersInList(opened: number): void {
  for (const { id, match_id } of startedTablesOfMine()) if (match_id !== opened && !hasWaitedAt(id)) noteOpened(match_id)
}

/**
 * Closes the user's open tables for a match, because others could sit down there meanwhile. A slow match leaves time for both. `but`: ids of
 * tables at which the user is still waiting.
 */
function closeOpenTables(slow: boolean, but: readonly unknown[] = []): void {
  if (slow) return
  for (const { id } of openTablesOfMine()) if (!but.includes(id)) void leaveIfOpen(id)
}

/**
 * Opens the match if a registered place takes it. Otherwise the user is notified once. `runs`: the match existed before, and the user knows
 * about it.
 */
export function announceMatch(match: GameMatch, runs = false): void {
  const { known, stages } = memory()
  known.set(match.id, match)
  const isOver = isOverForMe(match)
  // No event reports the end of a match that was never opened, so its stored copy expires.
  if (!isOver) setTimeout(() => known.delete(match.id), OPENING_MS)
  if (isMatchOpen(match.id) || stageOf(match.id) === 'opening' || isOver) return
  const isKnown = runs || stageOf(match.id) === 'asked'
  if ((isKnown && isDailyMatch(match)) || offerToPlaces(match, isKnown) || isKnown) return
  closeOpenTables(
    isDailyMatch(match),
    openers.map(({ table }) => table?.()),
  )
  const isBusy = isPlaying(usePlayedMatch.getState()) || useStartedMatch.getState().match || [...stages.keys()].some(isOpening)
  stages.set(match.id, isBusy ? 'postponed' : 'asked')
  if (isBusy) return
  noteWaiting(isAnnounced)
  haptic('match')
  useStartedMatch.setState({ match })
}

/** Whether the user plays a match that must not be interrupted. */
const isPlaying = ({ id, slow }: PlayedMatch) => id !== null && !slow

/** Reads a match, with retries until there is a response. Null if it doesn't exist. */
const readMatch = dedupe(async (id: number): Promise<GameMatch | null> => {
  let match: GameMatch | null = null
  await retryUntilSuccess(async () => {
    match = await fetchMatch(id).catch((error: unknown) => {
      if (isRefusal(error)) return null
      throw error
    })
  })
  return match
})

/** Whether there is nobody else in the match, such as after a block when an earlier invitation is accepted. */
function hasOnlyBlocked({ players }: GameMatch): boolean {
  const others = players.flatMap(({ user }) => (user && !isMe(user.id) ? user.id : []))
  return others.length > 0 && others.every(isBlocked)
}

/**
 * Called when the app learns of a match by itself. A match that the user has declined, or that began with a blocked person, neither opens nor
 * is announced.
 */
async function announceById(id: number, receivedMatch: GameMatch | null = null, runs = false, isWanted = runs): Promise<void> {
  if (isMatchOpen(id) || stageOf(id) === 'opening' || isDeclined(id)) return
  const match = receivedMatch ?? memory().known.get(id) ?? (await readMatch(id))
  // The user may have declined it in the meantime.
  if (match && !isDeclined(id) && (isWanted || !hasOnlyBlocked(match))) announceMatch(match, runs)
}

/** The user asks for this match, so it opens even if they have declined it before. */
export function openWantedMatch(id: number): Promise<void> {
  markMatchWanted(id)
  return announceById(id, null, false, true)
}

/**
 * Before a search, continues a match that the user left unfinished, for example by closing the app. Resolves to true if one was opened.
 * `isWanted`: whether a match is what the user is looking for.
 */
export async function resumeMatchInstead(game: string, isWanted: (match: GameMatch) => boolean, isOff: () => boolean): Promise<boolean> {
  if (!gamesState().active) await refreshGamesHub()
  const running = withoutGivenUp(gamesState().active ?? []).filter(({ id }) => !isDeclined(Number(id)))
  for (const { id } of running.filter((row) => row.game === game && !isDailyMatch({ deadline_at: row.expiresAt }))) {
    const match = isOff() ? null : await fetchMatch(id).catch(() => null)
    if (match && !isOff() && !isOverForMe(match) && isWanted(match) && offerToPlaces(match, true)) return true
  }
  return false
}

/** Announces the postponed matches one after the other, if they are still running. */
function announcePostponed(): void {
  const { known, stages } = memory()
  for (const [id, stage] of [...stages]) {
    if (stage !== 'postponed') continue
    stages.delete(id)
    known.delete(id)
    void announceById(id)
  }
}

/** The user doesn't join the match that was announced. It stays in the list of their matches, where they can still open it. */
export function declineMatch(): void {
  const { match } = useStartedMatch.getState()
  if (match) {
    markMatchDeclined(match.id)
    memory().stages.delete(match.id)
  }
  useStartedMatch.setState({ match: null })
  announcePostponed()
}

/** The user isn't called away from a match. Matches that begin in the meantime are announced after it. */
function postponeDuringMatch(played: PlayedMatch): void {
  if (!isPlaying(played)) return void announcePostponed()
  closeOpenTables(played.slow)
  const { match } = useStartedMatch.getState()
  if (!match) return
  memory().stages.set(match.id, 'postponed')
  useStartedMatch.setState({ match: null })
}

const CHECK_MS = 3 * SECOND
/** With a connected socket, only one in this many checks runs. */
const RARELY = 4
let checks = 0
let timer: ReturnType<typeof setInterval> | undefined

const isAnnounced = (match: number) => isMatchOpen(match) || stageOf(match) === 'asked' || isDeclined(match)

/**
 * Checks which of the user's tables and invitations have become matches. On another screen, the user is notified only if they waited at
 * that table and haven't been notified yet. A match that began long ago isn't even read.
 */
function checkTables(): void {
  noteWaiting(isAnnounced)
  for (const { match } of matchesOfInvited()) void announceById(match)
  const open = openTablesOfMine()
  for (const { id, match_id, expires_at } of startedTablesOfMine())
    if (hasWaitedAt(id)) void announceById(match_id)
    else if (!expires_at || elapsedSince(expires_at) < HOUR) void announceById(match_id, null, true)
  if (!open.length) {
    clearInterval(timer)
    timer = undefined
  } else timer ??= setInterval(() => (!isRealtimeConnected() || checks++ % RARELY === 0) && refreshTables(), CHECK_MS)
}

/** Events may be missed. There is no event when a table expires, or for what happened while the app was closed. */
function refreshTables(): void {
  if (globalThis.document?.hidden) return
  const unread = Object.keys(useWaitedTables.getState().tables).filter((id) => !gamesState().roomsWire[id])
  for (const id of [...openTablesOfMine().map((room) => room.id), ...unread]) void fetchRoom(id)
}

let installed = false

/** Notifies the user on any screen about every match that begins with them. */
export function watchForMatches(): void {
  if (installed) return
  installed = true
  onMatchReady((id, match) => void announceById(id, match))
  usePlayedMatch.subscribe(postponeDuringMatch)
  useGamesHub.subscribe(({ roomsWire, active, opened }, before) => {
    if (roomsWire !== before.roomsWire || active !== before.active) checkTables()
    else if (opened !== before.opened) noteWaiting(isAnnounced)
    // The event of a match may have been missed. This phone doesn't know about invitations that were sent from another one.
    const knownIds = before.active?.map(({ id }) => id)
    for (const { id } of active ?? []) if (knownIds?.includes(id) === false) void announceById(Number(id))
  })
  onReturnOrReconnect(refreshTables)
  onChannelReady(() => {
    refreshTables()
    void refreshGamesHub.runAgain()
  })
  refreshTables()
}
