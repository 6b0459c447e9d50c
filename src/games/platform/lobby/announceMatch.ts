import { isMe } from '#/account/ownIdentity'
import { elapsedSince } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { retryUntilSuccess } from '#/core/net/connection/retry'
import { isRefusal } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { afterEventGap, isRealtimeConnected } from '#/core/realtime/socket'
import { fieldsOf, itemsOf } from '#/lib/readFields'
import { orElse } from '#/lib/rethrowBug'
import { HOUR, SECOND } from '#/lib/time'
import { isBlocked } from '#/people/blocked'
import { gamesState, useGamesHub } from '../hub/hubStore'
import { refreshGamesHub } from '../hub/refreshHub'
import { openTablesOfMine, startedTablesOfMine } from '../hub/rooms'
import { type GameMatch, isDailyMatch, isOverForMe, ownSeat } from '../match/gameMatch'
import { withoutGivenUp } from '../match/giveUp'
import { alertMatchMissed, alertMatchWaits, alertTableLeft } from '../match/matchAlerts'
import { fetchMatch } from '../match/matchCalls'
import { onMatchReady } from '../match/matchEvents'
import { type PlayedMatch, usePlayedMatch } from '../match/playedMatch'
import { fetchRoom, leaveIfOpen } from '../rooms/roomCalls'
import { hasWaitedAt, matchStatus, noteOpened, setMatchStatus, updateWaits, useWaitedMatches, waitedMatches } from './waitedMatches'

/** A screen where the user waits for a match, or can be taken to one. */
interface MatchOpener {
  /**
   * Opens the match and returns true, or returns `false` if it doesn't belong there. `isRunning`: it hasn't just begun, and the user may
   * return to it.
   */
  open: (match: GameMatch, isRunning: boolean) => boolean
  /** The id of the table where the user waits there. It stays open while they are asked about a match that has begun elsewhere. */
  table?: () => number | undefined
}

/** The latest comes first. `opened`: the match that was opened last from there, and `from`: the address that the user left for it. */
const openers: (MatchOpener & { opened?: number; from?: string })[] = []
const currentAddress = () => globalThis.location?.href

/** Lets a screen open matches, until the returned function is called. */
export function registerMatchOpener(opener: MatchOpener): () => void {
  watchForMatches()
  const registered = { ...opener }
  openers.unshift(registered)
  const { asked } = useWaitedMatches.getState()
  if (asked) openOnScreen(asked, true)
  void resumeMatches()
  return () => void openers.splice(openers.indexOf(registered), 1)
}

/** Returns whether a registered screen has taken the match. */
function openOnScreen(match: GameMatch, isRunning: boolean): boolean {
  const address = currentAddress()
  const { asked } = useWaitedMatches.getState()
  // Two matches may begin at once. The second must not open over the first, unless the user has already gone back from that.
  const isFree = ({ opened, from }: (typeof openers)[number]) =>
    !opened || matchStatus(opened) !== 'opening' || (!isRunning && !!from && from === address)
  const opener = openers.find((candidate) => isFree(candidate) && candidate.open(match, isRunning))
  if (!opener) return false
  // The screen may have closed the question about another match. The user hasn't answered it.
  if (asked && asked.id !== match.id) setMatchStatus(asked.id, 'postponed')
  opener.opened = match.id
  opener.from = address === currentAddress() ? undefined : address
  if (!isDailyMatch(match)) closeOpenTables()
  if (matchStatus(match.id) !== 'opened') markMatchOpening(match.id)
  return true
}

/** If a match hasn't opened after this time, it can't be loaded, or the user has gone back. They are asked about it then. */
const OPENING_MS = 20 * SECOND

/** The user is being taken to the match. */
export function markMatchOpening(id: number): void {
  setMatchStatus(id, 'opening')
  setTimeout(() => {
    if (matchStatus(id) === 'opening') setMatchStatus(id, 'postponed')
    // Others may still wait for this one. If it was already over when it opened, nothing else reports its end.
    void askAboutPostponed()
  }, OPENING_MS)
}

/**
 * Closes the user's open tables when a match begins, because others could sit down there meanwhile. `but`: ids of tables at which the user
 * is still waiting.
 */
function closeOpenTables(but: readonly unknown[] = []): void {
  for (const { id, players, private: isPrivate } of openTablesOfMine()) {
    if (but.includes(id)) continue
    const friend = isPrivate && players.find(({ user }) => !isMe(user.id))
    void leaveIfOpen(id).then((isLeft) => isLeft && friend && alertTableLeft(friend.user))
  }
}

/** Whether the user plays a match that must not be interrupted. */
const isPlaying = ({ id, slow }: PlayedMatch) => id !== null && !slow

/** Whether another match comes first. */
function isBusy(): boolean {
  const { asked, begun } = useWaitedMatches.getState()
  return isPlaying(usePlayedMatch.getState()) || asked !== null || Object.values(begun).includes('opening')
}

/** Whether the match is still running, and the user hasn't been there yet. */
export function isUnopened(match: GameMatch): boolean {
  const status = matchStatus(match.id)
  return status !== 'opened' && status !== 'opening' && !isOverForMe(match)
}

/** Matches of which the user has heard during another one. */
const waiting = new Set<number>()

/** Opens a match that has begun, if a registered screen takes it. Otherwise the user is asked once whether to join. */
export function announceMatch(match: GameMatch): void {
  if (!isUnopened(match) || openOnScreen(match, false) || matchStatus(match.id) === 'asked') return
  if (!isDailyMatch(match)) closeOpenTables(openers.map(({ table }) => table?.()))
  if (!isBusy()) return void askAboutMatch(match)
  setMatchStatus(match.id, 'postponed')
  if (!isPlaying(usePlayedMatch.getState())) return
  waiting.add(match.id)
  alertMatchWaits(match)
}

function askAboutMatch(match: GameMatch): void {
  setMatchStatus(match.id, null)
  useWaitedMatches.setState({ asked: match })
  updateWaits()
  haptic('match')
}

/** The match stays in the list of the user's matches, where they can still open it. */
export function declineMatch(): void {
  const { asked } = useWaitedMatches.getState()
  if (asked) {
    setMatchStatus(asked.id, 'listed')
    // The list may be older than the match.
    void refreshGamesHub.runAgain()
  }
  void askAboutPostponed()
}

/** The user isn't called away from a match. They are asked about others after it. */
function postponeDuringMatch(played: PlayedMatch): void {
  if (!isPlaying(played)) return void askAboutPostponed()
  closeOpenTables()
  const { asked } = useWaitedMatches.getState()
  if (asked) setMatchStatus(asked.id, 'postponed')
}

/** Asks about the next postponed match that is still running. It doesn't open by itself, because the user may be looking at a result. */
async function askAboutPostponed(): Promise<void> {
  for (const [id, status] of Object.entries(useWaitedMatches.getState().begun)) {
    if (status !== 'postponed') continue
    const match = await readMatch(Number(id))
    if (isBusy()) return
    if (!match || matchStatus(Number(id)) !== 'postponed') continue
    if (!isOverForMe(match)) return askAboutMatch(match)
    setMatchStatus(match.id, 'listed')
    if (waiting.has(match.id)) alertMatchMissed(match)
  }
}

/** Reads a match, with retries until there is a response. Null if it doesn't exist, or the user has signed out. */
const readMatch = dedupe(async (id: number): Promise<GameMatch | null> => {
  let match: GameMatch | null = null
  let refusals = 0
  await retryUntilSuccess(async () => {
    match = await fetchMatch(id).catch((error: unknown) => {
      // The server may need a moment until it finds a new match.
      if (!isRefusal(error) || ++refusals === 1) throw error
      setMatchStatus(id, 'listed')
      return null
    })
  })
  return match
})

/** Whether there is nobody else in the match, such as after a block when an earlier invitation is accepted. */
export function hasOnlyBlocked({ players }: { players: readonly { user?: { id: number } | null }[] }): boolean {
  const others = players.flatMap(({ user }) => (user && !isMe(user.id) ? user.id : []))
  return others.length > 0 && others.every(isBlocked)
}

/** Whether the user has already moved in a daily match, on another phone. White has the seat 0 and begins. */
const isPlayedElsewhere = (match: GameMatch): boolean =>
  isDailyMatch(match) && itemsOf(fieldsOf(match.board).moves).length > (ownSeat(match, false) ?? 0)

/** Called when the app learns of a match by itself, from an event or a list. Only the first time matters. */
async function handleBegunMatch(id: number, receivedMatch: GameMatch | null = null): Promise<void> {
  if (matchStatus(id)) return
  const match = receivedMatch ?? (await readMatch(id))
  if (!match || matchStatus(id)) return
  if (isOverForMe(match) || isPlayedElsewhere(match) || hasOnlyBlocked(match)) setMatchStatus(id, 'listed')
  else announceMatch(match)
}

/** The user asks for this match, so it opens even if they didn't want to join before. */
export async function openWantedMatch(id: number): Promise<void> {
  setMatchStatus(id, null)
  const match = await readMatch(id)
  if (match) announceMatch(match)
}

/**
 * Takes users who return to the games back to a match that they left, for example by closing the app. Other ones stay in the list, and daily
 * matches can wait.
 */
async function resumeMatches(): Promise<void> {
  let isResumed = false
  for (const { id, match_id, expires_at } of startedTablesOfMine()) {
    const isOld = expires_at > 0 && elapsedSince(expires_at) > HOUR
    if (isOld || hasWaitedAt(id) || matchStatus(match_id)) continue
    const match = await readMatch(match_id)
    if (!match || matchStatus(match_id)) continue
    if (isOverForMe(match)) setMatchStatus(match_id, 'listed')
    // It doesn't open when the user returns from the other match, but a search for an opponent still continues it.
    else if (isResumed) noteOpened(match_id)
    else if (!isDailyMatch(match)) isResumed = openOnScreen(match, true)
  }
}

interface WantedMatch {
  game: string
  /** Whether a running match is what the user is looking for. */
  isWanted: (match: GameMatch) => boolean
  /** Whether the user no longer looks for one. */
  isGivenUp: () => boolean
}

/** Before a search, continues a match that the user left unfinished. Resolves to true if one was opened. */
export async function resumeMatchInstead({ game, isWanted, isGivenUp }: WantedMatch): Promise<boolean> {
  if (!gamesState().active) await refreshGamesHub()
  const running = withoutGivenUp(gamesState().active ?? []).filter(({ id }) => matchStatus(Number(id)) !== 'listed')
  for (const { id } of running.filter((row) => row.game === game && !isDailyMatch({ deadline_at: row.expiresAt }))) {
    const match = isGivenUp() ? null : await fetchMatch(id).catch(orElse(null))
    if (match && !isGivenUp() && !isOverForMe(match) && isWanted(match) && openOnScreen(match, true)) return true
  }
  return false
}

const CHECK_MS = 3 * SECOND
/** With a connected socket, only one in this many checks runs. */
const RARELY = 4
let checks = 0
let timer: ReturnType<typeof setInterval> | undefined

/** Announces what has begun where the user waited, and keeps reading their open tables. */
function checkWaits(): void {
  updateWaits()
  for (const match of waitedMatches()) void handleBegunMatch(match)
  if (!openTablesOfMine().length) {
    clearInterval(timer)
    timer = undefined
  } else timer ??= setInterval(() => (!isRealtimeConnected() || checks++ % RARELY === 0) && refreshTables(), CHECK_MS)
}

/** Events may be missed. There is no event when a table expires, or for what happened while the app was closed. */
function refreshTables(): void {
  if (globalThis.document?.hidden) return
  const unread = Object.keys(useWaitedMatches.getState().tables).filter((id) => !gamesState().roomsWire[id])
  for (const id of [...openTablesOfMine().map((room) => room.id), ...unread]) void fetchRoom(id)
}

let installed = false

/** Notifies the user on any screen about every match that begins with them. */
export function watchForMatches(): void {
  if (installed) return
  installed = true
  onMatchReady((id, match) => void handleBegunMatch(id, match))
  usePlayedMatch.subscribe(postponeDuringMatch)
  useGamesHub.subscribe(({ roomsWire, active }, before) => {
    if (roomsWire !== before.roomsWire || active !== before.active) checkWaits()
    if (!active || active === before.active) return
    const knownIds = before.active?.map(({ id }) => id)
    if (!knownIds) {
      const { playing } = useWaitedMatches.getState()
      if (playing !== null) void handleBegunMatch(playing)
      void resumeMatches()
    }
    // The events of matches may have been missed, however long the connection was lost.
    else for (const { id } of active) if (!knownIds.includes(id)) void handleBegunMatch(Number(id))
  })
  onReturnOrReconnect(refreshTables)
  afterEventGap(() => {
    refreshTables()
    void refreshGamesHub.runAgain()
  })
  refreshTables()
}
