import { haptic } from '#/core/device/haptics'
import { isRefusal } from '#/core/net/apiClient'
import { elapsedSince, serverMsUntil } from '#/core/net/serverClock'
import { sharedRead } from '#/core/net/sharedRead'
import { askUntilAnswered, whenBack } from '#/core/net/whenBack'
import { isRealtimeConnected, onChannelReady } from '#/core/realtime/socket'
import { ownMemory } from '#/lib/keptStore'
import { HOUR, SECOND } from '#/lib/time'
import { gamesState, useGamesHub } from '../hub/hubStore'
import { refreshGamesHub } from '../hub/refreshHub'
import { noteOpened, openTablesOfMine, startedTablesOfMine } from '../hub/rooms'
import { type GameMatch, isOverForMe } from '../match/gameMatch'
import { withoutGivenUp } from '../match/giveUp'
import { fetchMatch } from '../match/matchCalls'
import { onMatchReady } from '../match/matchEvents'
import { usePlayedMatch } from '../match/playedMatch'
import { fetchRoom, leaveIfOpen } from '../rooms/roomCalls'
import { useMatchBegun } from './matchBegunStore'
import { hasWaitedAt, isAtLeftTable, matchesOfInvited, noteWaiting, useWaitedAt } from './waitedAtStore'

/** Opens a match and says so. `false`: this is no place for it. */
type Opener = (match: GameMatch) => boolean

interface Place {
  begun: Opener
  running: Opener
  /** Anybody is looked for there. */
  seeks: () => boolean
  /** The table at which the person waits there. */
  table: () => number | undefined
  /** The match that it has opened last. */
  opens?: number
  /** The address from which that has led away. */
  from?: string | null
}
/** The latest is asked first. */
const openers: Place[] = []

/** What this run of the app knows of the matches that have begun. */
const mine = ownMemory(() => ({
  known: new Map<number, GameMatch>(),
  /** Somebody is about to open them. */
  taken: new Set<number>(),
  /** The person has been asked. */
  asked: new Set<number>(),
  /** They have begun while the person was at another one, or on the way there. */
  later: new Set<number>(),
}))

const isOpen = (id: number) => gamesState().opened.includes(id)

/**
 * A place where people wait for a match, or may be led to one: it opens what begins, until the returned function is called. `running`: the same
 * for a match that was there before, and is there for who comes back to it; whoever waits for a certain one doesn't mean it. To a table that
 * they have left, only who `seeks` anybody at all is led.
 */
export function openWhatBegins(
  begun: Opener,
  running: Opener = begun,
  seeks = () => false,
  table: Place['table'] = () => undefined,
): () => void {
  watchForMatches()
  const place: Place = { begun, running, seeks, table }
  openers.unshift(place)
  const { match } = useMatchBegun.getState()
  if (match) take(match)
  lookAtTables()
  return () => void openers.splice(openers.indexOf(place), 1)
}

/** It counts as taken until its screen has come, and no longer when that never does. */
const OPENING_MS = 20 * SECOND

const isOnWay = (id: number | undefined) => id !== undefined && mine().taken.has(id) && !isOpen(id)

const addressNow = () => globalThis.location?.href

/** Whoever has gone back before a match was there waits for it no longer. */
const hasTurnedBack = ({ from }: Place) => from === addressNow()

function take(match: GameMatch, runs = false): boolean {
  const from = addressNow()
  const isLeft = isAtLeftTable(match)
  // Two may begin at once: the second doesn't open over the first.
  const isFree = (one: Place) => !isOnWay(one.opens) || (!runs && hasTurnedBack(one))
  const place = openers.find((one) => isFree(one) && (!isLeft || one.seeks()) && (runs ? one.running : one.begun)(match))
  if (!place) return false
  place.opens = match.id
  place.from = from === addressNow() ? null : from
  const { taken } = mine()
  taken.add(match.id)
  if (useMatchBegun.getState().match?.id === match.id) useMatchBegun.setState({ match: null })
  setTimeout(() => {
    const isLost = isOnWay(match.id)
    taken.delete(match.id)
    if (isLost) tellLater()
  }, OPENING_MS)
  closeTables()
  if (runs) leaveToList(match.id)
  return true
}

/** Whoever was led back to one match finds the others in their list: none opens as they come back from it. */
function leaveToList(taken: number): void {
  for (const { id, match_id } of startedTablesOfMine()) if (match_id !== taken && !hasWaitedAt(id)) noteOpened(match_id)
}

/** A game with a day for each move waits by itself: nobody is led back to it who hasn't chosen it. */
const isSlow = (deadline: number | null) => serverMsUntil(deadline) > HOUR

/** Closes the tables at which others would sit down to play somebody who is elsewhere. `but`: the person is still there. */
function closeTables(but: readonly unknown[] = []): void {
  for (const { id } of openTablesOfMine()) if (!but.includes(id)) void leaveIfOpen(id)
}

/** Where no place opens it by itself, the person is told of it, once. `runs`: it was there before, and they know of it. */
export function matchBegun(match: GameMatch, runs = false): void {
  const { known, taken, asked, later } = mine()
  known.set(match.id, match)
  const isOver = isOverForMe(match)
  // Nobody tells of the end of a match that was never opened: who comes to it later reads it anew.
  if (!isOver) setTimeout(() => known.delete(match.id), OPENING_MS)
  if (isOpen(match.id) || taken.has(match.id) || isOver) return
  const isKnown = runs || asked.has(match.id)
  if ((isKnown && isSlow(match.deadline_at)) || take(match, isKnown) || isKnown) return
  if (!isSlow(match.deadline_at)) closeTables(openers.map(({ table }) => table()))
  if (usePlayedMatch.getState().id !== null || useMatchBegun.getState().match || [...taken].some(isOnWay)) return void later.add(match.id)
  asked.add(match.id)
  noteWaiting(isHeard)
  haptic('match')
  useMatchBegun.setState({ match })
}

/** Reads a match as often as it takes. Null: there is no such match. */
const readMatch = sharedRead(async (id: number): Promise<GameMatch | null> => {
  let match: GameMatch | null = null
  await askUntilAnswered(async () => {
    match = await fetchMatch(id).catch((error: unknown) => {
      if (isRefusal(error)) return null
      throw error
    })
  })
  return match
})

export async function idBegun(id: number, runs = false): Promise<void> {
  const { known, taken } = mine()
  if (isOpen(id) || taken.has(id)) return
  const match = known.get(id) ?? (await readMatch(id))
  if (match) matchBegun(match, runs)
}

/** Whoever has answered all of a quiz only waits for the other. */
const plays = (match: GameMatch) => !isOverForMe(match) && (match.me?.state ?? 'playing') === 'playing'

/**
 * Whoever looks for an opponent first goes on with the match that they have left without an end, such as by closing the app. True: it is open.
 * `isWanted`: it is such a match as they look for.
 */
export async function goOnInstead(game: string, isWanted: (match: GameMatch) => boolean, isOff: () => boolean): Promise<boolean> {
  if (!gamesState().active) await refreshGamesHub()
  const running = withoutGivenUp(gamesState().active ?? [])
  for (const { id } of running.filter((row) => row.game === game && !isSlow(row.expiresAt))) {
    const match = isOff() ? null : await fetchMatch(id).catch(() => null)
    if (match && !isOff() && plays(match) && isWanted(match) && take(match, true)) return true
  }
  return false
}

/** What had to wait is told now, one after the other, if it still runs. */
function tellLater(): void {
  const { known, later } = mine()
  const begun = [...later]
  later.clear()
  for (const id of begun) {
    known.delete(id)
    void idBegun(id)
  }
}

/** The person doesn't come to the match of which they were told. */
export function stayAway(): void {
  useMatchBegun.setState({ match: null })
  tellLater()
}

/** Nobody is called away from a match: what has begun meanwhile is told after it. */
function waitForEnd(played: number | null): void {
  const { asked, later } = mine()
  const { match } = useMatchBegun.getState()
  if (played === null) tellLater()
  else closeTables()
  if (played !== null && match) {
    asked.delete(match.id)
    later.add(match.id)
    useMatchBegun.setState({ match: null })
  }
}

const LOOK_MS = 3 * SECOND
/** With the socket up, only every so many looks. */
const RARELY = 4
let looks = 0
let timer: ReturnType<typeof setInterval> | undefined

const isHeard = (match: number) => isOpen(match) || mine().asked.has(match)

/**
 * Sees which of the person's tables and invitations have become matches. Only who has waited there, and hasn't heard yet, is called to one from
 * elsewhere. One that has run for long isn't even looked at.
 */
function lookAtTables(): void {
  noteWaiting(isHeard)
  for (const { match } of matchesOfInvited()) void idBegun(match)
  const open = openTablesOfMine()
  for (const { id, match_id, expires_at } of startedTablesOfMine())
    if (hasWaitedAt(id)) void idBegun(match_id)
    else if (!expires_at || elapsedSince(expires_at) < HOUR) void idBegun(match_id, true)
  if (!open.length) {
    clearInterval(timer)
    timer = undefined
  } else timer ??= setInterval(() => (!isRealtimeConnected() || looks++ % RARELY === 0) && askForTables(), LOOK_MS)
}

/** Events may be missed, and nobody tells that a table's time is up, or what became of it while the app was closed. */
function askForTables(): void {
  if (globalThis.document?.hidden) return
  const unread = Object.keys(useWaitedAt.getState().tables).filter((id) => !gamesState().roomsWire[id])
  for (const id of [...openTablesOfMine().map((room) => room.id), ...unread]) void fetchRoom(id)
}

let installed = false

/** From now on, a match that begins with the person in it finds them, wherever they are. */
export function watchForMatches(): void {
  if (installed) return
  installed = true
  onMatchReady((id, match) => (match ? matchBegun(match) : void idBegun(id)))
  usePlayedMatch.subscribe(({ id }) => waitForEnd(id))
  useGamesHub.subscribe(({ roomsWire, opened }, before) => {
    if (roomsWire !== before.roomsWire) lookAtTables()
    else if (opened !== before.opened) noteWaiting(isHeard)
  })
  whenBack(askForTables)
  onChannelReady(askForTables)
  askForTables()
}
