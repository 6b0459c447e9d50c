import { serverNow } from '#/core/clock/serverClock'
import { captureError } from '#/core/crash'
import { isRefusal } from '#/core/net/apiClient'
import { dedupe } from '#/core/net/dedupe'
import { mayHaveSucceeded } from '#/core/net/failure'
import { sleepUntilReconnect } from '#/core/net/onReturnOrReconnect'
import { isChannelSubscribed, onChannelReady } from '#/core/realtime/socket'
import { onVisibilityChange } from '#/lib/foreground'
import { pause, SECOND } from '#/lib/time'
import { noteOpened } from '../hub/rooms'
import { type GameMatch, isMatchOver, type MatchResult, type MatchStep, ownSeat, presenceOf, resultOf } from './gameMatch'
import { alertNoMatch } from './matchAlerts'
import { ACTION_TIMEOUT_MS } from './matchCalls'
import { onMatchPresence, onMatchSettled } from './matchEvents'
import { type OwnPresence, reportOwnPresence } from './matchPresence'
import type { FollowOptions, MatchShow, MatchWord } from './matchWire'
import { useNetQuality } from './netQuality'
import { playAt } from './playedMatch'
import { StepPlayer } from './StepPlayer'
import { isSocketSilent, matchChannel, unwatchMatchChannel, watchMatchChannel } from './transport'
import { withTimeout } from './withTimeout'

const POLL_MS = 2.5 * SECOND
const SLOW_POLL_MS = 5 * SECOND
/** Delay before a match that hasn't opened yet is requested again. */
const RETRY_MS = SECOND
/** Timeout of a read request. It is sent again after that. */
const MAX_READ_MS = 8 * SECOND
const MAX_STEP_MS = 9 * SECOND
/** After this many failed requests at the start, the match counts as unreachable. */
const MAX_FAILURES = 5
const MAX_WAITING = 24
/** A match that is reported as over may still be running in this many responses. */
const MAX_READS_AT_END = 3
/** How long after the end of a turn its outcome should have arrived. */
const OVERDUE_MS = 3 * SECOND

// So that a game needs no other import to follow its matches.
export { answerIn, eventWire, type MatchShow, type MatchWire, type MatchWord } from './matchWire'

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

/**
 * What the screen shows:
 *
 *     opening ──▶ current ──a step is missing──▶ outdated ──the whole match was read──▶ current
 *                    └───────────── result ─────────────▶ over
 *
 * Only a `current` match shows steps and accepts the user's actions. `stopped`: the screen has closed.
 */
type Status = 'opening' | 'current' | 'outdated' | 'over' | 'stopped'

/** `refused`: the server no longer returns the match. `failed`: there was no response. */
type ReadOutcome = 'read' | 'refused' | 'failed'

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
  let status = 'opening' as Status
  /** The last request for the whole match has failed, or the result of a match that is over is still missing. */
  let isReadDue = false
  /** Failed requests while the match is opening. */
  let failures = 0
  /** An event has reported the end, and the match is being read until it contains the result. */
  let isEnding = false
  /** When the current turn ends. */
  let deadline: number | null = null
  /** The user's seat; null for spectators. */
  let seat: number | null = null
  /** The user's last action: the version that it was meant for, and a promise for what is shown of it before the response. */
  let action: { version: number; shown?: Promise<unknown>; isPending: boolean } | null = null
  let presence: OwnPresence | undefined
  let standUp: ReturnType<typeof playAt> = () => {}

  const isRunning = () => status !== 'over' && status !== 'stopped'
  const isAsleep = () => document.hidden && !inBackground
  const steps = new StepPlayer<Step>({ show: showStep, canPlay: () => status === 'current' && !isAsleep(), onGap: markOutdated })

  function receive({ steps: added = [], version = 0, match, result, ...news }: MatchWord<Step, Match>): void {
    if (status === 'stopped') return
    if (news.deadlineAt !== undefined) deadline = news.deadlineAt
    if (Object.keys(news).length) show.listener(news)
    if (news.presence) presence?.correct(news.presence)
    if (match) void take(match)
    steps.add(added)
    if (status === 'opening') return
    if (steps.waitingCount > mostWaiting && !isAsleep()) markOutdated()
    else if (!match && version > steps.latestVersion) void readMatch()
    steps.play()
    if (result) void showEnd(result)
  }

  async function showStep(step: Step): Promise<boolean> {
    const isOwn = action?.version === step.version - 1
    if (isOwn) await action?.shown
    try {
      return (await withTimeout(Promise.resolve(show.play?.(step, isOwn)), longestStep)) !== false
    } catch (error) {
      if (status !== 'stopped') captureError(error)
      return false
    }
  }

  function markOutdated(): void {
    if (status !== 'current') return
    status = 'outdated'
    steps.clear()
    void readMatch()
  }

  /** Shows a whole match, after the current steps. These may have led further in the meantime. */
  async function take(match: Match): Promise<void> {
    if (status !== 'outdated') await action?.shown
    await steps.whenIdle()
    const isOver = isMatchOver(match)
    // A late response must neither restart a match that has ended nor take back a step.
    if (status === 'stopped' || (!isOver && (status === 'over' || match.version < steps.version))) return
    const isFirst = status === 'opening'
    const moved = status === 'outdated' || match.version !== steps.version
    const result = resultOf(match)
    if (status !== 'over') status = 'current'
    isReadDue = isOver && !result
    deadline = match.deadline_at
    steps.skipTo(match.version)
    const everyone = presenceOf(match.players)
    if (isFirst) sitDown(match, result !== null)
    else presence?.correct(everyone)
    show.adopt(match, moved)
    if (!moved) show.listener({ deadlineAt: deadline, presence: everyone })
    if (result) showResult(result)
    steps.play()
  }

  function sitDown(match: Match, isLate: boolean): void {
    seat = ownSeat(match, watch)
    noteOpened(id)
    if (isLate) return
    if (seat !== null) standUp = playAt(match)
    presence = reportOwnPresence(match, seat, quiet)
  }

  function showResult(result: MatchResult): void {
    if (status === 'over') return
    status = 'over'
    presence?.stop()
    standUp(true)
    show.listener({ result })
  }

  /** Only the whole match contains the winner and the last steps, so it is read before a reported result is shown. */
  async function showEnd(result: MatchResult | null): Promise<void> {
    if (isEnding) return
    isEnding = true
    await steps.whenIdle()
    for (let reads = 0; reads < MAX_READS_AT_END && isRunning(); await sleepUntilReconnect(RETRY_MS)) {
      const outcome = await readMatch()
      if (outcome === 'refused') break
      if (outcome === 'read') reads++
    }
    isEnding = false
    if (result && status !== 'stopped') showResult(result)
  }

  const request = dedupe(requestMatch)
  /** Reads the whole match. A request that is already running may miss the latest changes, so another one follows it. */
  const readMatch = () =>
    request.afresh().catch((error: unknown): ReadOutcome => {
      captureError(error)
      return 'failed'
    })

  async function requestMatch(): Promise<ReadOutcome> {
    if (status === 'stopped') return 'failed'
    let match: Match
    try {
      match = await withTimeout(wire.read(id), MAX_READ_MS)
    } catch (error) {
      const isRefused = isRefusal(error)
      isReadDue = !isRefused
      if (status === 'opening' && (isRefused || ++failures === MAX_FAILURES)) {
        stop()
        alertNoMatch(error)
        show.fail()
      }
      return isRefused ? 'refused' : 'failed'
    }
    isReadDue = false
    await take(match)
    return 'read'
  }

  /** The socket reports nothing, or the outcome of a turn is overdue. */
  const isDeaf = () => !isChannelSubscribed(channel) || isSocketSilent() || (deadline !== null && serverNow() > deadline + OVERDUE_MS)

  /** Asks for what the socket hasn't reported. */
  async function catchUp(): Promise<void> {
    if (status === 'over' || status === 'stopped' || document.hidden || steps.isPlaying) return
    if (status !== 'current' || isReadDue) return void (await readMatch())
    if (!isDeaf()) return
    if (!wire.since) return void (await readMatch())
    const update = await withTimeout(wire.since(id, steps.version), MAX_READ_MS).catch(() => null)
    if (update) receive(update)
  }

  async function keepCatchingUp(): Promise<void> {
    while (status !== 'stopped') {
      await pause(status === 'opening' ? RETRY_MS : useNetQuality.getState().slow ? SLOW_POLL_MS : POLL_MS)
      await catchUp().catch(captureError)
    }
  }

  async function act(send: (version: number) => Promise<MatchWord<Step, Match>>, shown?: Promise<unknown>): Promise<boolean> {
    const { version } = steps
    if (seat === null || status !== 'current' || (action?.version === version && action.isPending)) return false
    const ownAction = { version, shown: shown && withTimeout(shown, longestStep).catch(() => {}), isPending: true }
    action = ownAction
    try {
      const update = await withTimeout(send(version), ACTION_TIMEOUT_MS)
      ownAction.isPending = false
      receive(update)
      // The response contained nothing new, or is already outdated.
      if (!update.steps?.length && (update.match?.version ?? -1) < steps.version) await readMatch()
      return true
    } catch (error) {
      // The server may have carried out the action although the response was lost. Only the match itself shows this, so further actions have
      // to wait until it has been read.
      while (isRunning() && steps.version === version && (await readMatch()) === 'failed') await sleepUntilReconnect(POLL_MS)
      ownAction.isPending = false
      return mayHaveSucceeded(error) && steps.version > version
    }
  }

  function followVisibility(): void {
    presence?.setAway(false)
    if (document.hidden) return
    // Shows at once what has happened in the meantime, without replaying it.
    if (steps.waitingCount && status === 'current') markOutdated()
    else void readMatch()
  }

  const endings = [
    wire.listen(id, receive),
    onMatchPresence((matchId, everyone) => matchId === id && receive({ presence: everyone })),
    onMatchSettled((matchId, result) => matchId === id && isRunning() && void showEnd(result)),
    onChannelReady(() => {
      presence?.report()
      void readMatch()
    }, channel),
    onVisibilityChange(followVisibility),
    () => unwatchMatchChannel(id),
    () => presence?.stop(),
    () => standUp(),
  ]
  function stop(): void {
    status = 'stopped'
    for (const end of endings) end()
  }
  watchMatchChannel(id)
  if (held) void take(held)
  else void readMatch()
  void keepCatchingUp()

  return {
    act,
    async receive(update) {
      receive(update)
      await steps.whenIdle()
      if (status === 'outdated') await readMatch()
    },
    take,
    resync: async () => void (await readMatch()),
    setAway: (away, out) => presence?.setAway(away, out),
    stop,
  }
}
