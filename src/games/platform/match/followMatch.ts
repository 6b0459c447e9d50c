import { serverNow } from '#/core/clock/serverClock'
import { captureError } from '#/core/crash'
import { sleepUntilReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { isRefusal } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { mayHaveSucceeded } from '#/core/net/request/failure'
import { isChannelSubscribed, onChannelReady } from '#/core/realtime/socket'
import { onVisibilityChange } from '#/lib/foreground'
import { rethrowBug } from '#/lib/rethrowBug'
import { pause, SECOND } from '#/lib/time'
import { noteOpened } from '../lobby/waitedMatches'
import { type GameMatch, isMatchOver, type MatchResult, type MatchStep, ownSeat, presenceOf, resultOf } from './gameMatch'
import { alertNoMatch } from './matchAlerts'
import { onMatchPresence, onMatchSettled } from './matchEvents'
import { type OwnPresence, reportOwnPresence } from './matchPresence'
import type { FollowOptions, MatchShow, MatchUpdate } from './matchWire'
import { useNetQuality } from './netQuality'
import { markMatchPlaying } from './playedMatch'
import { StepPlayer } from './StepPlayer'
import { isSocketSilent, matchChannel, unwatchMatchChannel, watchMatchChannel } from './transport'
import { withTimeout } from './withTimeout'

const POLL_MS = 2.5 * SECOND
const SLOW_POLL_MS = 5 * SECOND
/** Delay before a match that hasn't opened yet is requested again. */
const RETRY_MS = SECOND
/** Timeout of a read request. It is sent again after that. On a slow connection, a response may take eight seconds. */
const MAX_READ_MS = 10 * SECOND
const MAX_STEP_MS = 9 * SECOND
/** After this many failed requests at the start, the match counts as unreachable. */
const MAX_FAILURES = 5
const MAX_WAITING = 24
/** A match that is reported as over may still be running in this many responses. */
const MAX_READS_AT_END = 3
/** How long after the end of a turn its outcome should have arrived. */
const OVERDUE_MS = 3 * SECOND

// So that a game needs no other import to follow its matches.
export { createEventWire, type MatchShow, type MatchUpdate, type MatchWire, parseActionResponse } from './matchWire'

export interface FollowedMatch<Step extends MatchStep = MatchStep, Match extends GameMatch = GameMatch> {
  /**
   * Performs an action of the user: `performAction((version) => …)`. Resolves to true if it counts, even if the response was lost. Only one
   * action per version is possible, and none without a seat. `shown`: resolves when the action has been shown, if that starts before the
   * response.
   */
  performAction: (send: (version: number) => Promise<MatchUpdate<Step, Match>>, shown?: Promise<unknown>) => Promise<boolean>
  /** Applies an update of the match from elsewhere. Resolves once it has been shown. */
  applyUpdate: (word: MatchUpdate<Step, Match>) => Promise<void>
  /** Applies a match that came with a response. */
  applyMatch: (match: Match) => Promise<void>
  /** Reads the whole match. */
  resync: () => Promise<void>
  /** Applies the response to the user's resignation. Resolves to false if that has failed, unless the match was over before. */
  resign: (response: Promise<Match>) => Promise<boolean>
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
  const { wire, watch, knownMatch, inBackground = false, quiet } = options
  const { maxStepMs = MAX_STEP_MS, maxWaitingSteps = MAX_WAITING } = options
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
  let leaveOwnSeat: ReturnType<typeof markMatchPlaying> = () => {}

  const isRunning = () => status !== 'over' && status !== 'stopped'
  const isPaused = () => document.hidden && !inBackground
  const steps = new StepPlayer<Step>({ show: showStep, canPlay: () => status === 'current' && !isPaused(), onGap: markOutdated })

  function applyUpdate({ steps: added = [], version = 0, match, result, ...news }: MatchUpdate<Step, Match>): void {
    if (status === 'stopped') return
    if (news.deadlineAt !== undefined) deadline = news.deadlineAt
    if (Object.keys(news).length) show.onUpdate(news)
    if (news.presence) presence?.correct(news.presence)
    if (match) void applyMatch(match)
    steps.add(added)
    if (status === 'opening') return
    if (steps.waitingCount > maxWaitingSteps && !isPaused()) markOutdated()
    else if (!match && version > steps.latestVersion) void readMatch()
    steps.play()
    if (result) void showEnd(result)
  }

  async function showStep(step: Step): Promise<boolean> {
    const isOwn = action?.version === step.version - 1
    if (isOwn) await action?.shown
    try {
      return (await withTimeout(Promise.resolve(show.showStep?.(step, isOwn)), maxStepMs)) !== false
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
  async function applyMatch(match: Match): Promise<void> {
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
    if (isFirst) takeOwnSeat(match, result !== null)
    else presence?.correct(everyone)
    show.showMatch(match, moved)
    if (!moved) show.onUpdate({ deadlineAt: deadline, presence: everyone })
    if (result) showResult(result)
    steps.play()
  }

  function takeOwnSeat(match: Match, isLate: boolean): void {
    seat = ownSeat(match, watch)
    noteOpened(id)
    if (isLate) return
    if (seat !== null) leaveOwnSeat = markMatchPlaying(match)
    presence = reportOwnPresence(match, seat, quiet)
  }

  function showResult(result: MatchResult): void {
    if (status === 'over') return
    status = 'over'
    presence?.stop()
    leaveOwnSeat(true)
    show.onUpdate({ result })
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
    request.runAgain().catch((error: unknown): ReadOutcome => {
      captureError(error)
      return 'failed'
    })

  async function requestMatch(): Promise<ReadOutcome> {
    if (status === 'stopped') return 'failed'
    let match: Match
    try {
      match = await withTimeout(wire.read(id), MAX_READ_MS)
    } catch (error) {
      rethrowBug(error)
      const isRefused = isRefusal(error)
      isReadDue = !isRefused
      if (status === 'opening' && (isRefused || ++failures === MAX_FAILURES)) {
        stop()
        alertNoMatch(error)
        show.onUnavailable()
      }
      return isRefused ? 'refused' : 'failed'
    }
    isReadDue = false
    await applyMatch(match)
    return 'read'
  }

  /** The socket reports nothing, or the outcome of a turn is overdue. */
  const isMissingEvents = () =>
    !isChannelSubscribed(channel) || isSocketSilent() || (deadline !== null && serverNow() > deadline + OVERDUE_MS)

  /** Asks for what the socket hasn't reported. */
  async function fetchMissedSteps(): Promise<void> {
    if (status === 'over' || status === 'stopped' || document.hidden || steps.isPlaying) return
    if (status !== 'current' || isReadDue) return void (await readMatch())
    if (!isMissingEvents()) return
    if (!wire.readSince) return void (await readMatch())
    const update = await withTimeout(wire.readSince(id, steps.version), MAX_READ_MS).catch(() => null)
    if (update) applyUpdate(update)
  }

  async function pollMissedSteps(): Promise<void> {
    while (status !== 'stopped') {
      await pause(status === 'opening' ? RETRY_MS : useNetQuality.getState().slow ? SLOW_POLL_MS : POLL_MS)
      await fetchMissedSteps().catch(captureError)
    }
  }

  async function performAction(send: (version: number) => Promise<MatchUpdate<Step, Match>>, shown?: Promise<unknown>): Promise<boolean> {
    const { version } = steps
    if (seat === null || status !== 'current' || (action?.version === version && action.isPending)) return false
    const ownAction = { version, shown: shown && withTimeout(shown, maxStepMs).catch(() => {}), isPending: true }
    action = ownAction
    try {
      // The request has its own timeout. Until then, the server may still carry it out.
      const update = await send(version)
      ownAction.isPending = false
      applyUpdate(update)
      // The response contained nothing new, or is already outdated.
      if (!update.steps?.length && (update.match?.version ?? -1) < steps.version) await readMatch()
      return true
    } catch (error) {
      rethrowBug(error)
      // The server may have carried out the action although the response was lost. Only the match itself shows this, so further actions have
      // to wait until it has been read.
      while (isRunning() && steps.version === version && (await readMatch()) === 'failed') await sleepUntilReconnect(POLL_MS)
      ownAction.isPending = false
      return mayHaveSucceeded(error) && steps.version > version
    }
  }

  async function resign(response: Promise<Match>): Promise<boolean> {
    try {
      await applyMatch(await response)
      return true
    } catch (error) {
      rethrowBug(error)
      // The match may just have ended, and then shows its result.
      if (isRefusal(error)) await readMatch()
      return status === 'over'
    }
  }

  function handleVisibilityChange(): void {
    presence?.setAway(false)
    if (document.hidden) return
    // Shows at once what has happened in the meantime, without replaying it.
    if (steps.waitingCount && status === 'current') markOutdated()
    else void readMatch()
  }

  const cleanups = [
    wire.listen(id, applyUpdate),
    onMatchPresence((matchId, everyone) => matchId === id && applyUpdate({ presence: everyone })),
    onMatchSettled((matchId, result) => matchId === id && isRunning() && void showEnd(result)),
    onChannelReady(() => {
      presence?.report()
      void readMatch()
    }, channel),
    onVisibilityChange(handleVisibilityChange),
    () => unwatchMatchChannel(id),
    () => presence?.stop(),
    () => leaveOwnSeat(),
  ]
  function stop(): void {
    status = 'stopped'
    for (const cleanUp of cleanups) cleanUp()
  }
  watchMatchChannel(id)
  if (knownMatch) void applyMatch(knownMatch)
  else void readMatch()
  void pollMissedSteps()

  return {
    performAction,
    async applyUpdate(update) {
      applyUpdate(update)
      await steps.whenIdle()
      if (status === 'outdated') await readMatch()
    },
    applyMatch,
    resync: async () => void (await readMatch()),
    resign,
    setAway: (away, out) => presence?.setAway(away, out),
    stop,
  }
}
