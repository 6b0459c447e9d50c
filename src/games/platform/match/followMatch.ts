import { serverNow } from '#/core/clock/serverClock'
import { captureError } from '#/core/crash'
import { isRefusal } from '#/core/net/apiClient'
import { mayHaveSucceeded } from '#/core/net/failure'
import { sleepUntilReconnect } from '#/core/net/onReturnOrReconnect'
import { isChannelSubscribed, onChannelReady } from '#/core/realtime/socket'
import { onVisibilityChange } from '#/lib/foreground'
import { SECOND } from '#/lib/time'
import { noteOpened } from '../hub/rooms'
import { type GameMatch, isMatchOver, type MatchResult, type MatchStep, ownSeat, type PresenceBySeat, presenceOf } from './gameMatch'
import { alertNoMatch } from './matchAlerts'
import { ACTION_TIMEOUT_MS, matchSince, setMatchAway, stepsIn, syncMatch } from './matchCalls'
import { onMatchEvents, onMatchPresence, onMatchSettled } from './matchEvents'
import { sendPresence } from './matchPresence'
import { useNetQuality } from './netQuality'
import { playAt } from './playedMatch'
import { isSocketSilent, matchChannel, unwatchMatchChannel, watchMatchChannel } from './transport'
import { withTimeout } from './withTimeout'

const POLL_MS = 2.5 * SECOND
const SLOW_POLL_MS = 5 * SECOND
/** Delay before a match that hasn't opened yet is requested again. */
const RETRY_MS = SECOND
/** Timeout of a read request. It is sent again after that. */
const MAX_READ_MS = 8 * SECOND
const MAX_STEP_MS = 9 * SECOND
/** After this many failed requests, the match counts as unreachable. */
const MAX_MISSES = 5
const MAX_WAITING = 24
/** A match that is reported as over may still be running in this many responses. */
const MAX_READS_AT_END = 3
/** How long after the end of a turn its outcome should have arrived. */
const OVERDUE_MS = 3 * SECOND

/** Changes that can arrive without a step. Only reported fields are set. */
export interface MatchNews {
  deadlineAt?: number | null
  presence?: PresenceBySeat
  result?: MatchResult | null
}

/** An update of a match from any source: an event, or the response to a request or action. */
export interface MatchWord<Step extends MatchStep = MatchStep, Match extends GameMatch = GameMatch> extends MatchNews {
  steps?: readonly Step[]
  /** The match's current version. If the steps don't lead there, the whole match is read. */
  version?: number
  match?: Match
}

/** How a game's matches are read, and how their events arrive. */
export interface MatchWire<Step extends MatchStep, Match extends GameMatch = GameMatch> {
  /** Reads the whole match. Throws if it can't be shown. */
  read: (id: number) => Promise<Match>
  /** Reads what has happened after a version. Without this function, the whole match is read instead. */
  since?: (id: number, version: number) => Promise<MatchWord<Step, Match>>
  /** Listens to the server's events. Returns a function that stops this. */
  listen: (id: number, receive: (word: MatchWord<Step, Match>) => void) => () => void
}

export interface MatchShow<Step extends MatchStep, Match extends GameMatch = GameMatch> {
  /** Shows the current match, whenever it was read whole. `moved`: another state was shown before, or none. */
  adopt: (match: Match, moved: boolean) => void
  /**
   * Shows one step. The next one waits until this is done. `ahead`: the step belongs to the user's own action, which has already been
   * shown. If this returns `false`, the step doesn't fit what is shown, and the whole match is read.
   */
  play?: (step: Step, ahead: boolean) => unknown
  /** The result arrives only after all earlier steps have been shown. */
  listener: (updates: MatchNews) => void
  /** The match doesn't exist, or can't be reached at the start. The user has been notified, and the screen must open another one. */
  fail: () => void
}

interface FollowOptions<Step extends MatchStep, Match extends GameMatch> {
  wire: MatchWire<Step, Match>
  /** The user only watches, possibly even their own match. */
  watch: boolean
  /** The match, if it is already known. */
  held?: Match | null
  /** How long a step may take before it counts as stuck. */
  longestStep?: number
  /** If more steps than this are waiting, the current state is shown instead of each step. */
  mostWaiting?: number
  /** Steps take no time, and are also shown while the page is hidden. */
  inBackground?: boolean
  /** `away`: doesn't report that the user steps away. `all`: doesn't report their presence at all. */
  quiet?: 'away' | 'all'
}

export interface FollowedMatch<Step extends MatchStep = MatchStep, Match extends GameMatch = GameMatch> {
  /**
   * Performs an action of the user: `act((version) => …)`. Resolves to true if it counts, even if the response was lost. Only one action
   * per version is possible, and none without a seat. `shown`: resolves when the action has been shown, if that starts before the response.
   */
  act: (send: (version: number) => Promise<MatchWord<Step, Match>>, shown?: Promise<unknown>) => Promise<boolean>
  /** Applies an update of the match from elsewhere. Resolves once it has been shown. */
  receive: (word: MatchWord<Step, Match>) => Promise<void>
  /** Applies a match that came with a response. */
  take: (match: Match) => Promise<void>
  /** Reads the whole match. */
  resync: () => Promise<void>
  /** Lets the server play for the user although the page is visible, until they return. `out`: they have left the table. */
  setAway: (away: boolean, out?: boolean) => void
  stop: () => void
}

const NOBODYS: MatchResult = { players: [], void: true }

/** For matches that are reported by `match.events`. */
export const eventWire = <Step extends MatchStep>(read: (id: number) => Promise<GameMatch> = syncMatch): MatchWire<Step> => ({
  read,
  async since(id, version) {
    const { events, deadline_at: deadlineAt, result, version: now } = await matchSince<Step>(id, version)
    return { steps: events, version: now, deadlineAt, result }
  },
  listen: (id, receive) =>
    onMatchEvents((matchId, steps, version, deadlineAt, presence) => {
      if (matchId === id) receive({ steps: steps as unknown as Step[], version, deadlineAt, ...(presence && { presence }) })
    }),
})

/** Reads the update from the response to an action. */
export function answerIn<Step extends MatchStep>(response: unknown): MatchWord<Step> {
  const { match, steps } = stepsIn<Step>(response)
  return { steps, deadlineAt: match.deadline_at, result: match.result }
}

/**
 * Keeps a match on the screen in sync with the server's. Each step is shown once and in order, whatever its source. If one is missing, the
 * whole match is read.
 */
export function followMatch<Step extends MatchStep, Match extends GameMatch = GameMatch>(
  id: number,
  show: MatchShow<Step, Match>,
  options: FollowOptions<Step, Match>,
): FollowedMatch<Step, Match> {
  const { wire, watch, held, inBackground = false, quiet } = options
  const { longestStep = MAX_STEP_MS, mostWaiting = MAX_WAITING } = options
  const channel = matchChannel(id)
  /** The version of the last step or whole match that was shown; −1 before the first. */
  let version = -1
  let game = ''
  /** The user's seat; null for spectators. */
  let seat: number | null = null
  let deadline: number | null = null
  let waiting: Step[] = []
  /** Pending while steps are being shown. */
  let showing: Promise<void> | null = null
  /** Steps were missed, or one got stuck. The screen is out of date until the whole match has been read. */
  let torn = false
  /** The user's last action: its version, and a promise for what is shown of it before the response. */
  let action: { version: number; shown?: Promise<unknown>; answered: boolean } | null = null
  let misses = 0
  /** How many times the whole match has been read. */
  let reads = 0
  /** The last request for the whole match got no answer. It may have been about events that the socket had missed. */
  let unanswered = false
  /** The server no longer returns the match. */
  let gone = false
  let settling: Promise<void> | null = null
  /** The match is over, but its result is still missing. */
  let unsettled = false
  let over = false
  /** The server plays for the user, although the page is visible. */
  let resting = false
  /** The server reports the user as away although they are at the table. */
  let mistaken = false
  let stopped = false
  let stopPresence = () => {}
  let standUp: ReturnType<typeof playAt> = () => {}

  const isAsleep = () => document.hidden && !inBackground

  function receive(word: MatchWord<Step, Match>): void {
    if (stopped) return
    const { steps = [], version: now = 0, match, result, ...updates } = word
    if (updates.deadlineAt !== undefined) deadline = updates.deadlineAt
    if (Object.keys(updates).length) show.listener(updates)
    if (updates.presence) checkOwn(updates.presence)
    if (match) void take(match)
    const known = new Set(waiting.map((step) => step.version))
    waiting.push(...steps.filter((step) => step.version > version && !known.has(step.version)))
    waiting.sort((a, b) => a.version - b.version)
    if (version < 0) return
    if (waiting.length > mostWaiting && !isAsleep()) tear()
    else if (!match && now > (waiting.at(-1)?.version ?? version)) void resync()
    playOn()
    if (result) void settle(result)
  }

  function tear(): void {
    torn = true
    waiting = []
    void resync()
  }

  function playOn(): void {
    if (showing || torn || stopped || !waiting.length || version < 0 || isAsleep()) return
    showing = playWaiting().finally(() => {
      showing = null
      playOn()
    })
  }

  async function playWaiting(): Promise<void> {
    while (waiting.length && !torn && !stopped) {
      const step = waiting.shift()!
      if (step.version <= version) continue
      if (step.version > version + 1) return tear()
      const ahead = action?.version === version
      if (ahead) await action?.shown
      version = step.version
      if (!(await isShown(step, ahead))) return tear()
    }
  }

  async function isShown(step: Step, ahead: boolean): Promise<boolean> {
    try {
      return (await withTimeout(Promise.resolve(show.play?.(step, ahead)), longestStep)) !== false
    } catch (error) {
      if (!stopped) captureError(error)
      return false
    }
  }

  /** Applies the match after the current steps have been shown. These may have led further in the meantime. */
  async function take(match: Match): Promise<void> {
    if (!torn) await action?.shown
    while (showing) await showing
    // A late update about the last step must not restart a match that has ended.
    if (stopped || (!isMatchOver(match) && (over || match.version < version))) return
    const moved = torn || match.version !== version
    const isFirst = version < 0
    const result = match.result ?? (match.state === 'void' ? NOBODYS : null)
    torn = false
    unsettled = isMatchOver(match) && !result
    version = match.version
    deadline = match.deadline_at
    waiting = waiting.filter((step) => step.version > version)
    const presence = presenceOf(match.players)
    if (isFirst) sitDown(match, result !== null)
    else checkOwn(presence)
    show.adopt(match, moved)
    if (!moved) show.listener({ deadlineAt: deadline, presence })
    if (result) end(result)
    playOn()
  }

  function sitDown(match: Match, isLate: boolean): void {
    game = match.game
    seat = ownSeat(match, watch)
    noteOpened(id)
    if (seat !== null && !isLate) standUp = playAt(match)
    if (quiet === 'all' || isLate) return
    stopPresence = sendPresence(id, seat === null)
    tellWhere()
  }

  const isAway = () => document.hidden || resting
  const tellWhere = (out?: boolean) => {
    if (seat === null || quiet || over) return
    const away = isAway()
    void setMatchAway(game, id, away, out).then(() => !stopped && away !== isAway() && tellWhere())
  }

  /** On a slow connection, "away" may arrive after "back". Another phone of the user may also report it. */
  function checkOwn(presence: PresenceBySeat): void {
    const ownPresence = seat === null ? undefined : presence[seat]
    const isMistaken = !isAway() && (ownPresence === 'away' || ownPresence === 'out')
    if (isMistaken && !mistaken) tellWhere()
    mistaken = isMistaken
  }

  function end(result: MatchResult): void {
    if (over) return
    over = true
    stopPresence()
    standUp(true)
    show.listener({ result })
  }

  /**
   * The match is over. Only the whole match contains the winner and the steps that were missed at the end, so it is read until there is a
   * response.
   */
  function settle(result: MatchResult | null): Promise<void> {
    settling ??= readEnd(result).finally(() => {
      settling = null
    })
    return settling
  }
  async function readEnd(result: MatchResult | null): Promise<void> {
    while (showing) await showing
    const enough = reads + MAX_READS_AT_END
    const isRead = () => over || stopped || gone || reads >= enough
    while (!isRead()) {
      await resync()
      if (!isRead()) await sleepUntilReconnect(RETRY_MS)
    }
    if (result && !stopped) end(result)
  }

  let reading: Promise<void> | null = null
  let following: Promise<void> | null = null
  /** One request at a time. A caller during a request may know about something newer, so another request follows. */
  function resync(): Promise<void> {
    if (stopped) return Promise.resolve()
    if (reading) {
      following ??= reading.then(() => {
        following = null
        return resync()
      })
      return following
    }
    reading = readWhole()
      .catch(captureError)
      .finally(() => {
        reading = null
      })
    return reading
  }

  async function readWhole(): Promise<void> {
    let match: Match
    try {
      match = await withTimeout(wire.read(id), MAX_READ_MS)
    } catch (error) {
      gone = isRefusal(error)
      unanswered = !gone
      if (version >= 0 || stopped || !(isRefusal(error) || ++misses === MAX_MISSES)) return
      stop()
      alertNoMatch(error)
      return show.fail()
    }
    gone = false
    unanswered = false
    await take(match)
    reads++
  }

  /** The socket reports nothing, or an expected event is overdue. */
  const isDeaf = () => !isChannelSubscribed(channel) || isSocketSilent() || (deadline !== null && serverNow() > deadline + OVERDUE_MS)

  async function poll(): Promise<void> {
    if (over || document.hidden || showing) return
    if (version < 0 || torn || unanswered || unsettled) return resync()
    if (!isDeaf()) return
    if (!wire.since) return resync()
    const word = await withTimeout(wire.since(id, version), MAX_READ_MS).catch(() => null)
    if (word) receive(word)
  }

  let pollTimer: ReturnType<typeof setTimeout>
  const pollLater = () => {
    const pollMs = useNetQuality.getState().slow ? SLOW_POLL_MS : POLL_MS
    pollTimer = setTimeout(
      async () => {
        await poll()
        if (!stopped) pollLater()
      },
      version < 0 ? RETRY_MS : pollMs,
    )
  }

  async function act(send: (version: number) => Promise<MatchWord<Step, Match>>, shown?: Promise<unknown>): Promise<boolean> {
    if (seat === null || over || stopped || version < 0 || torn || (action?.version === version && !action.answered)) return false
    const ownAction = { version, shown: shown && withTimeout(shown, longestStep).catch(() => {}), answered: false }
    action = ownAction
    try {
      const word = await withTimeout(send(version), ACTION_TIMEOUT_MS)
      ownAction.answered = true
      receive(word)
      // The response contained nothing new, or is already outdated.
      if (!word.steps?.length && (word.match?.version ?? -1) < version) await resync()
      return true
    } catch (error) {
      // The response may have been lost after the server carried out the action. Only the match itself shows this, so further actions have
      // to wait until it has been read.
      for (let known = reads; !stopped && !over && version === ownAction.version; await sleepUntilReconnect(POLL_MS)) {
        await resync()
        if (reads > known) break
      }
      ownAction.answered = true
      return mayHaveSucceeded(error) && version > ownAction.version
    }
  }

  const onVisibility = () => {
    resting = false
    tellWhere()
    if (document.hidden) return
    // Shows at once what has happened in the meantime, without replaying it.
    if (waiting.length) tear()
    else void resync()
  }

  const isThis = (matchId: number) => matchId === id
  const endings = [
    wire.listen(id, receive),
    onMatchPresence((matchId, presence) => isThis(matchId) && receive({ presence })),
    onMatchSettled((matchId, result) => isThis(matchId) && !over && void settle(result)),
    onChannelReady(() => {
      tellWhere()
      void resync()
    }, channel),
    onVisibilityChange(onVisibility),
    () => clearTimeout(pollTimer),
    () => unwatchMatchChannel(id),
    () => stopPresence(),
    () => standUp(),
  ]
  function stop(): void {
    stopped = true
    for (const end of endings) end()
  }
  watchMatchChannel(id)
  if (held) void take(held)
  else void resync()
  pollLater()

  return {
    act,
    async receive(word) {
      receive(word)
      while (showing || reading) await (showing ?? reading)
      await settling
    },
    take,
    resync,
    setAway(away, out) {
      resting = away
      tellWhere(out)
    },
    stop,
  }
}
