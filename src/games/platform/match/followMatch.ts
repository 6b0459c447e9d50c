import { isRefusal } from '#/core/net/apiClient'
import { serverNow } from '#/core/net/serverClock'
import { pauseUntilBack } from '#/core/net/whenBack'
import { isChannelSubscribed, onChannelReady } from '#/core/realtime/socket'
import { captureError } from '#/lib/crash'
import { onForeground } from '#/lib/foreground'
import { pause, SECOND } from '#/lib/time'
import { noteOpened } from '../hub/rooms'
import { type GameMatch, isMatchOver, type MatchResult, type MatchStep, ownSeat, type PresenceBySeat, presenceOf } from './gameMatch'
import { inTime } from './inTime'
import { LONGEST_DEED_MS, matchSince, setMatchAway, stepsIn, syncMatch } from './matchCalls'
import { onMatchEvents, onMatchPresence, onMatchSettled } from './matchEvents'
import { keepPresent } from './matchPresence'
import { useNetQuality } from './netQuality'
import { playAt } from './playedMatch'
import { sayNoMatch } from './sayOfMatch'
import { isSocketSilent, matchChannel, unwatchMatchChannel, watchMatchChannel } from './transport'

const POLL_MS = 2.5 * SECOND
const SLOW_POLL_MS = 5 * SECOND
/** Before a match that hasn't opened yet is asked for again. */
const RETRY_MS = SECOND
/** A question that takes longer is given up, and asked again. */
const LONGEST_READ_MS = 8 * SECOND
const LONGEST_STEP_MS = 9 * SECOND
/** So many questions may fail before a match counts as out of reach. */
const MOST_MISSES = 5
const MOST_WAITING = 24
/** After a turn's end, until its outcome should have been told. */
const OVERDUE_MS = 3 * SECOND

/** What may change without a step. Only what is told is there. */
export interface MatchNews {
  deadlineAt?: number | null
  presence?: PresenceBySeat
  result?: MatchResult | null
}

/** What is told of a match, whichever way it comes: by an event, in answer to a question or to a deed. */
export interface MatchWord<Step extends MatchStep = MatchStep, Match extends GameMatch = GameMatch> extends MatchNews {
  steps?: readonly Step[]
  /** How far the match is. Where the steps don't lead there, it is read whole. */
  version?: number
  match?: Match
}

/** How a game's matches are read and told. */
export interface MatchWire<Step extends MatchStep, Match extends GameMatch = GameMatch> {
  /** The whole match. It throws for one that can't be shown. */
  read: (id: number) => Promise<Match>
  /** What has happened after a version. Without it the whole match is read instead. */
  since?: (id: number, version: number) => Promise<MatchWord<Step, Match>>
  /** Hears what the server tells by itself, until what it gives is called. */
  listen: (id: number, hear: (word: MatchWord<Step, Match>) => void) => () => void
}

export interface MatchShow<Step extends MatchStep, Match extends GameMatch = GameMatch> {
  /** The match as it stands, whenever it was read whole. `moved`: what is shown was somewhere else, or nowhere yet. */
  adopt: (match: Match, moved: boolean) => void
  /**
   * Shows one step. The next one waits until that is done. `ahead`: the person's own deed that this step answers has been shown already.
   * `false`: it doesn't fit what is shown, and the match is read whole.
   */
  play?: (step: Step, ahead: boolean) => unknown
  /** The result comes once all steps before it were shown. */
  hear: (news: MatchNews) => void
  /** There is no such match, or no way to it at the start: the person was told, and the screen has to lead them elsewhere. */
  fail: () => void
}

interface FollowOptions<Step extends MatchStep, Match extends GameMatch> {
  wire: MatchWire<Step, Match>
  /** The person only looks on, also at a match of their own. */
  watch: boolean
  /** The match where it is known already. */
  held?: Match | null
  /** How long a step may take at most; it counts as stuck after that. */
  longestStep?: number
  /** Who is further behind sees the board as it is, and not how it came to that. */
  mostWaiting?: number
  /** Steps take no time, and are shown also while the page is hidden. */
  inBackground?: boolean
  /** What nobody is told: that players step away, or all that shows who is at the table. */
  quiet?: 'away' | 'all'
}

export interface FollowedMatch<Step extends MatchStep = MatchStep, Match extends GameMatch = GameMatch> {
  /**
   * Does something at the table: `act((version) => …)`. True: it counts, also where its answer was lost. One at a time for each version,
   * and nothing for who has no seat.
   * `shown`: the deed is shown ahead of its answer, until this is done.
   */
  act: (send: (version: number) => Promise<MatchWord<Step, Match>>, shown?: Promise<unknown>) => Promise<boolean>
  /** Takes over what was told of the match elsewhere. Done once it is shown. */
  hear: (word: MatchWord<Step, Match>) => Promise<void>
  /** Takes over a match that came with an answer. */
  take: (match: Match) => Promise<void>
  /** Reads the match whole. */
  resync: () => Promise<void>
  stop: () => void
}

const NOBODYS: MatchResult = { players: [], void: true }

/** Matches that are told by `match.events`. */
export const eventWire = <Step extends MatchStep>(read: (id: number) => Promise<GameMatch> = syncMatch): MatchWire<Step> => ({
  read,
  async since(id, version) {
    const { events, deadline_at: deadlineAt, result, version: now } = await matchSince<Step>(id, version)
    return { steps: events, version: now, deadlineAt, result }
  },
  listen: (id, hear) =>
    onMatchEvents((matchId, steps, version, deadlineAt, presence) => {
      if (matchId === id) hear({ steps: steps as unknown as Step[], version, deadlineAt, ...(presence && { presence }) })
    }),
})

/** What the answer to a deed tells. */
export function answerIn<Step extends MatchStep>(reply: unknown): MatchWord<Step> {
  const { match, steps } = stepsIn<Step>(reply)
  return { steps, deadlineAt: match.deadline_at, result: match.result }
}

/**
 * Keeps a match on the screen in step with the server's: every step once and in its order, whichever way it comes, and the whole
 * match where one is missing.
 */
export function followMatch<Step extends MatchStep, Match extends GameMatch = GameMatch>(
  id: number,
  show: MatchShow<Step, Match>,
  options: FollowOptions<Step, Match>,
): FollowedMatch<Step, Match> {
  const { wire, watch, held, inBackground = false, quiet } = options
  const { longestStep = LONGEST_STEP_MS, mostWaiting = MOST_WAITING } = options
  const channel = matchChannel(id)
  /** Of the last step or whole match that is shown; −1 before the first. */
  let version = -1
  let game = ''
  let seated = false
  let deadline: number | null = null
  let waiting: Step[] = []
  /** While steps are shown. */
  let showing: Promise<void> | null = null
  /** Steps were missed, or one never ended: what is shown is not the match until that is read whole. */
  let torn = false
  /** The person's last deed: at which version, and what is shown of it ahead of its answer. */
  let deed: { version: number; shown?: Promise<unknown>; answered: boolean } | null = null
  let misses = 0
  /** So many times the match was read whole. */
  let reads = 0
  let settling: Promise<void> | null = null
  let over = false
  let stopped = false
  let stopPresence = () => {}
  let standUp = () => {}

  const isAsleep = () => document.hidden && !inBackground

  function hear(word: MatchWord<Step, Match>): void {
    if (stopped) return
    const { steps = [], version: now = 0, match, result, ...news } = word
    if (news.deadlineAt !== undefined) deadline = news.deadlineAt
    if (Object.keys(news).length) show.hear(news)
    if (match) void take(match)
    const known = new Set(waiting.map((step) => step.version))
    waiting.push(...steps.filter((step) => step.version > version && !known.has(step.version)))
    waiting.sort((a, b) => a.version - b.version)
    if (version < 0) return
    if (waiting.length > mostWaiting && !isAsleep()) tear()
    else if (!match && now > (waiting.at(-1)?.version ?? version)) void resync()
    playOn()
    if (result && !over) settling ??= settle(result)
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
      const ahead = deed?.version === version
      if (ahead) await deed?.shown
      version = step.version
      if (!(await isShown(step, ahead))) return tear()
    }
  }

  async function isShown(step: Step, ahead: boolean): Promise<boolean> {
    try {
      return (await inTime(Promise.resolve(show.play?.(step, ahead)), longestStep)) !== false
    } catch (error) {
      if (!stopped) captureError(error)
      return false
    }
  }

  /** Takes the match over once what is being shown has come to its end. That may have led further meanwhile. */
  async function take(match: Match): Promise<void> {
    if (!torn) await deed?.shown
    while (showing) await showing
    // What is told late of the last step doesn't begin an ended match anew.
    if (stopped || (!isMatchOver(match) && (over || match.version < version))) return
    const moved = torn || match.version !== version
    const isFirst = version < 0
    const result = match.result ?? (match.state === 'void' ? NOBODYS : null)
    torn = false
    version = match.version
    deadline = match.deadline_at
    waiting = waiting.filter((step) => step.version > version)
    show.adopt(match, moved)
    if (!moved) show.hear({ deadlineAt: deadline, presence: presenceOf(match.players) })
    if (isFirst) sitDown(match, result !== null)
    if (result) end(result)
    playOn()
  }

  function sitDown(match: Match, isLate: boolean): void {
    game = match.game
    seated = ownSeat(match, watch) !== null
    noteOpened(id)
    if (seated && !isLate) standUp = playAt(id)
    if (quiet === 'all' || isLate) return
    stopPresence = keepPresent(id, !seated)
    tellWhere()
  }

  const tellWhere = () => {
    if (seated && !quiet && !over) void setMatchAway(game, id, document.hidden)
  }

  function end(result: MatchResult): void {
    if (over) return
    over = true
    stopPresence()
    standUp()
    show.hear({ result })
  }

  /** The match is over. Read whole, it tells how, and what was missed of its last moments. */
  async function settle(result: MatchResult): Promise<void> {
    while (showing) await showing
    for (let tries = 0; tries < 3 && !over && !stopped; tries++) {
      if (tries) await pause(RETRY_MS)
      await resync()
    }
    if (!stopped) end(result)
  }

  let reading: Promise<void> | null = null
  let following: Promise<void> | null = null
  /** One at a time. Who asks meanwhile may know of something newer, so another one follows. */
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
      match = await inTime(wire.read(id), LONGEST_READ_MS)
    } catch (error) {
      if (version >= 0 || stopped || !(isRefusal(error) || ++misses === MOST_MISSES)) return
      stop()
      sayNoMatch(error)
      return show.fail()
    }
    await take(match)
    reads++
  }

  /** Nobody tells anything over the socket, or not what should long have come. */
  const isDeaf = () => !isChannelSubscribed(channel) || isSocketSilent() || (deadline !== null && serverNow() > deadline + OVERDUE_MS)

  async function poll(): Promise<void> {
    if (over || document.hidden || showing) return
    if (version < 0 || torn) return resync()
    if (!isDeaf()) return
    if (!wire.since) return resync()
    const word = await inTime(wire.since(id, version), LONGEST_READ_MS).catch(() => null)
    if (word) hear(word)
  }

  let pollTimer: ReturnType<typeof setTimeout>
  const pollLater = () => {
    const usual = useNetQuality.getState().slow ? SLOW_POLL_MS : POLL_MS
    pollTimer = setTimeout(
      async () => {
        await poll()
        if (!stopped) pollLater()
      },
      version < 0 ? RETRY_MS : usual,
    )
  }

  async function act(send: (version: number) => Promise<MatchWord<Step, Match>>, shown?: Promise<unknown>): Promise<boolean> {
    if (!seated || over || stopped || version < 0 || torn || (deed?.version === version && !deed.answered)) return false
    const mine = { version, shown: shown && inTime(shown, longestStep).catch(() => {}), answered: false }
    deed = mine
    try {
      const word = await inTime(send(version), LONGEST_DEED_MS)
      mine.answered = true
      hear(word)
      // It told nothing, or what has been overtaken meanwhile.
      if (!word.steps?.length && (word.match?.version ?? -1) < version) await resync()
      return true
    } catch (error) {
      // Its answer may be lost and its work done: only the match itself tells. Nothing else is done until that was read.
      for (let known = reads; !stopped && !over && version === mine.version; await pauseUntilBack(POLL_MS)) {
        await resync()
        if (reads > known) break
      }
      mine.answered = true
      return !isRefusal(error) && version > mine.version
    }
  }

  const onVisibility = () => {
    tellWhere()
    if (document.hidden) return
    // What has happened meanwhile is there at once.
    if (waiting.length) tear()
    else void resync()
  }

  const isThis = (matchId: number) => matchId === id
  const endings = [
    wire.listen(id, hear),
    onMatchPresence((matchId, presence) => isThis(matchId) && hear({ presence })),
    // Where the result isn't told along, the match has it.
    onMatchSettled((matchId, result) => isThis(matchId) && (result ? hear({ result }) : void resync())),
    onChannelReady(() => {
      tellWhere()
      void resync()
    }, channel),
    onForeground(onVisibility),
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
    async hear(word) {
      hear(word)
      while (showing || reading) await (showing ?? reading)
      await settling
    },
    take,
    resync,
    stop,
  }
}
