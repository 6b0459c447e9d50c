import { elapsedSince } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { isRefusal } from '#/core/net/apiClient'
import { dedupe } from '#/core/net/dedupe'
import { onReturnOrReconnect } from '#/core/net/onReturnOrReconnect'
import { retryUntilSuccess } from '#/core/net/retry'
import { isRealtimeConnected, onChannelReady } from '#/core/realtime/socket'
import { perUserMemory } from '#/core/storage/persistedStore'
import { HOUR, SECOND } from '#/lib/time'
import { isBlocked } from '#/people/blocked'
import { isMe } from '#/people/ownIdentity'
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
  begun: Opener
  running: Opener
  /** Whether the user is searching for any opponent there. */
  seeks: () => boolean
  /** The id of the table at which the user is waiting there. Null for a place without tables. */
  table: (() => number | undefined) | null
  /** The match that was opened last from there. */
  opens?: number
  /** The address from which the user was taken to that match. */
  from?: string | null
}
/** The latest place comes first. */
const openers: Place[] = []

/** Matches that have begun since the app started. */
const memory = perUserMemory(() => ({
  known: new Map<number, GameMatch>(),
  /** Matches that are about to open. */
  taken: new Set<number>(),
  /** Matches that the user has been asked about. */
  asked: new Set<number>(),
  /** Matches that began while the user was in another one, or on the way there. */
  later: new Set<number>(),
}))

const isOpen = (id: number) => gamesState().opened.includes(id)

/**
 * Registers a place where the user waits for a match or can be taken to one. It opens matches that begin, until the returned function is
 * called. `running` opens matches that existed before, to which the user returns; it should refuse them if the user waits for a certain
 * match. The table where the user waits there stays open if a match begins elsewhere. A match at a table that the user has left opens only
 * where `seeks` returns true.
 */
export function registerMatchOpener(begun: Opener, table: Place['table'], running: Opener = begun, seeks = () => false): () => void {
  watchForMatches()
  const place: Place = { begun, running, seeks, table }
  openers.unshift(place)
  const { match } = useStartedMatch.getState()
  if (match) take(match)
  lookAtTables()
  return () => void openers.splice(openers.indexOf(place), 1)
}

/** A match counts as taken until its screen has opened, or until this time has passed. */
const OPENING_MS = 20 * SECOND

const isOnWay = (id: number | undefined) => id !== undefined && memory().taken.has(id) && !isOpen(id)

const addressNow = () => globalThis.location?.href

/** A user who went back before the match had opened no longer waits for it. */
const hasTurnedBack = ({ from }: Place) => from === addressNow()

function take(match: GameMatch, runs = false): boolean {
  const from = addressNow()
  const isLeft = isAtLeftTable(match)
  // Two matches may begin at once. The second must not open over the first.
  const isFree = (one: Place) => !isOnWay(one.opens) || (!runs && hasTurnedBack(one))
  const place = openers.find((one) => isFree(one) && (!isLeft || one.seeks()) && (runs ? one.running : one.begun)(match))
  if (!place) return false
  place.opens = match.id
  place.from = from === addressNow() ? null : from
  const { taken } = memory()
  taken.add(match.id)
  if (useStartedMatch.getState().match?.id === match.id) useStartedMatch.setState({ match: null })
  setTimeout(() => {
    const isLost = isOnWay(match.id)
    taken.delete(match.id)
    if (isLost) tellLater()
  }, OPENING_MS)
  closeTablesFor(isDailyMatch(match))
  if (runs) leaveToList(match.id)
  return true
}

/** When the user is taken back to one match, the others stay in the list. None of them opens when the user returns from it. */
function leaveToList(taken: number): void {
  for (const { id, match_id } of startedTablesOfMine()) if (match_id !== taken && !hasWaitedAt(id)) noteOpened(match_id)
}

/**
 * Closes the user's open tables for a match, because others could sit down there meanwhile. A slow match leaves time for both. `but`: ids of
 * tables at which the user is still waiting.
 */
function closeTablesFor(slow: boolean, but: readonly unknown[] = []): void {
  if (slow) return
  for (const { id } of openTablesOfMine()) if (!but.includes(id)) void leaveIfOpen(id)
}

/**
 * Opens the match if a registered place takes it. Otherwise the user is notified once. `runs`: the match existed before, and the user knows
 * about it.
 */
export function announceMatch(match: GameMatch, runs = false): void {
  const { known, taken, asked, later } = memory()
  known.set(match.id, match)
  const isOver = isOverForMe(match)
  // No event reports the end of a match that was never opened, so its stored copy expires.
  if (!isOver) setTimeout(() => known.delete(match.id), OPENING_MS)
  if (isOpen(match.id) || taken.has(match.id) || isOver) return
  const isKnown = runs || asked.has(match.id)
  if ((isKnown && isDailyMatch(match)) || take(match, isKnown) || isKnown) return
  closeTablesFor(
    isDailyMatch(match),
    openers.map(({ table }) => table?.()),
  )
  if (isPlaying(usePlayedMatch.getState()) || useStartedMatch.getState().match || [...taken].some(isOnWay)) return void later.add(match.id)
  asked.add(match.id)
  noteWaiting(isHeard)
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
async function heardOf(id: number, receivedMatch: GameMatch | null = null, runs = false, isWanted = runs): Promise<void> {
  const { known, taken } = memory()
  if (isOpen(id) || taken.has(id) || isDeclined(id)) return
  const match = receivedMatch ?? known.get(id) ?? (await readMatch(id))
  // The user may have declined it in the meantime.
  if (match && !isDeclined(id) && (isWanted || !hasOnlyBlocked(match))) announceMatch(match, runs)
}

/** The user asks for this match, so it opens even if they have declined it before. */
export function idBegun(id: number): Promise<void> {
  markMatchWanted(id)
  return heardOf(id, null, false, true)
}

/** Whether the user still has something to play. In a quiz they may have answered everything and only wait for the opponent. */
const plays = (match: GameMatch) => !isOverForMe(match) && (match.me?.state ?? 'playing') === 'playing'

/**
 * Before a search, continues a match that the user left unfinished, for example by closing the app. Resolves to true if one was opened.
 * `isWanted`: whether a match is what the user is looking for.
 */
export async function resumeMatchInstead(game: string, isWanted: (match: GameMatch) => boolean, isOff: () => boolean): Promise<boolean> {
  if (!gamesState().active) await refreshGamesHub()
  const running = withoutGivenUp(gamesState().active ?? []).filter(({ id }) => !isDeclined(Number(id)))
  for (const { id } of running.filter((row) => row.game === game && !isDailyMatch({ deadline_at: row.expiresAt }))) {
    const match = isOff() ? null : await fetchMatch(id).catch(() => null)
    if (match && !isOff() && plays(match) && isWanted(match) && take(match, true)) return true
  }
  return false
}

/** Announces the postponed matches one after the other, if they are still running. */
function tellLater(): void {
  const { known, later } = memory()
  const begun = [...later]
  later.clear()
  for (const id of begun) {
    known.delete(id)
    void heardOf(id)
  }
}

/** The user doesn't join the match that was announced. It stays in the list of their matches, where they can still open it. */
export function declineMatch(): void {
  const { match } = useStartedMatch.getState()
  if (match) {
    markMatchDeclined(match.id)
    memory().asked.delete(match.id)
  }
  useStartedMatch.setState({ match: null })
  tellLater()
}

/** The user isn't called away from a match. Matches that begin in the meantime are announced after it. */
function waitForEnd(played: PlayedMatch): void {
  const { asked, later } = memory()
  const { match } = useStartedMatch.getState()
  if (!isPlaying(played)) return void tellLater()
  closeTablesFor(played.slow)
  if (match) {
    asked.delete(match.id)
    later.add(match.id)
    useStartedMatch.setState({ match: null })
  }
}

const LOOK_MS = 3 * SECOND
/** With a connected socket, only one in this many checks runs. */
const RARELY = 4
let looks = 0
let timer: ReturnType<typeof setInterval> | undefined

const isHeard = (match: number) => isOpen(match) || memory().asked.has(match) || isDeclined(match)

/**
 * Checks which of the user's tables and invitations have become matches. On another screen, the user is notified only if they waited at
 * that table and haven't been notified yet. A match that began long ago isn't even read.
 */
function lookAtTables(): void {
  noteWaiting(isHeard)
  for (const { match } of matchesOfInvited()) void heardOf(match)
  const open = openTablesOfMine()
  for (const { id, match_id, expires_at } of startedTablesOfMine())
    if (hasWaitedAt(id)) void heardOf(match_id)
    else if (!expires_at || elapsedSince(expires_at) < HOUR) void heardOf(match_id, null, true)
  if (!open.length) {
    clearInterval(timer)
    timer = undefined
  } else timer ??= setInterval(() => (!isRealtimeConnected() || looks++ % RARELY === 0) && askForTables(), LOOK_MS)
}

/** Events may be missed. There is no event when a table expires, or for what happened while the app was closed. */
function askForTables(): void {
  if (globalThis.document?.hidden) return
  const unread = Object.keys(useWaitedTables.getState().tables).filter((id) => !gamesState().roomsWire[id])
  for (const id of [...openTablesOfMine().map((room) => room.id), ...unread]) void fetchRoom(id)
}

let installed = false

/** Notifies the user on any screen about every match that begins with them. */
export function watchForMatches(): void {
  if (installed) return
  installed = true
  onMatchReady((id, match) => void heardOf(id, match))
  usePlayedMatch.subscribe(waitForEnd)
  useGamesHub.subscribe(({ roomsWire, active, opened }, before) => {
    if (roomsWire !== before.roomsWire || active !== before.active) lookAtTables()
    else if (opened !== before.opened) noteWaiting(isHeard)
  })
  onReturnOrReconnect(askForTables)
  onChannelReady(askForTables)
  askForTables()
}
