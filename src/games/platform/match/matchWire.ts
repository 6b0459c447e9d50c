import type { GameMatch, MatchResult, MatchStep, PresenceBySeat } from './gameMatch'
import { matchSince, stepsIn, syncMatch } from './matchCalls'
import { onMatchEvents } from './matchEvents'

// What a game provides so that its matches can be followed.

/** Changes that can arrive without a step. Only reported fields are set. */
export interface MatchNews {
  deadlineAt?: number | null
  presence?: PresenceBySeat
  result?: MatchResult | null
}

/** An update of a match from any source: an event, or the response to a request or action. */
export interface MatchUpdate<Step extends MatchStep = MatchStep, Match extends GameMatch = GameMatch> extends MatchNews {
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
  readSince?: (id: number, version: number) => Promise<MatchUpdate<Step, Match>>
  /** Listens to the server's events. Returns a function that stops this. */
  listen: (id: number, receive: (word: MatchUpdate<Step, Match>) => void) => () => void
}

export interface MatchShow<Step extends MatchStep, Match extends GameMatch = GameMatch> {
  /** Shows the current match, whenever it was read whole. `moved`: another state was shown before, or none. */
  showMatch: (match: Match, moved: boolean) => void
  /**
   * Shows one step. The next one waits until this is done. `ahead`: the step belongs to the user's own action, which has already been
   * shown. If this returns `false`, the step doesn't fit what is shown, and the whole match is read.
   */
  showStep?: (step: Step, ahead: boolean) => unknown
  /** The result arrives only after all earlier steps have been shown. */
  onUpdate: (updates: MatchNews) => void
  /** The match doesn't exist, or can't be reached at the start. The user has been notified, and the screen must open another one. */
  onUnavailable: () => void
}

export interface FollowOptions<Step extends MatchStep, Match extends GameMatch> {
  wire: MatchWire<Step, Match>
  /** The user only watches, possibly even their own match. */
  watch: boolean
  /** The match, if it is already known. */
  knownMatch?: Match | null
  /** How long a step may take before it counts as stuck. */
  maxStepMs?: number
  /** If more steps than this are waiting, the current state is shown instead of each step. */
  maxWaitingSteps?: number
  /** Steps take no time, and are also shown while the page is hidden. */
  inBackground?: boolean
  /** `away`: doesn't report that the user steps away. `all`: doesn't report their presence at all. */
  quiet?: 'away' | 'all'
}

/** For matches that are reported by `match.events`. */
export const createEventWire = <Step extends MatchStep>(read: (id: number) => Promise<GameMatch> = syncMatch): MatchWire<Step> => ({
  read,
  async readSince(id, version) {
    const { events, deadline_at: deadlineAt, result, version: now } = await matchSince<Step>(id, version)
    return { steps: events, version: now, deadlineAt, result }
  },
  listen: (id, receive) =>
    onMatchEvents((matchId, steps, version, deadlineAt, presence) => {
      if (matchId === id) receive({ steps: steps as unknown as Step[], version, deadlineAt, ...(presence && { presence }) })
    }),
})

/** Reads the update from the response to an action. */
export function parseActionResponse<Step extends MatchStep>(response: unknown): MatchUpdate<Step> {
  const { match, steps } = stepsIn<Step>(response)
  return { steps, deadlineAt: match.deadline_at, result: match.result }
}
