import { isChannelSubscribed, onChannelReady } from '#/core/realtime/socket'
import { captureError } from '#/lib/crash'
import { noteOpened } from '../hub/rooms'
import type { GameMatch, MatchResult, MatchStep, PresenceBySeat } from './gameMatch'
import { matchSince, setMatchAway, stepsIn, syncMatch } from './matchCalls'
import { onMatchEvents, onMatchPresence, onMatchSettled } from './matchEvents'
import { useNetQuality } from './netQuality'
import { keepPresent } from './presence'
import { matchChannel, unwatchMatchChannel, watchMatchChannel } from './transport'

const POLL_MS = 2500
const SLOW_POLL_MS = 5000
/** Who is further behind sees the board as it is, and not how it came to that. */
const MOST_WAITING = 24
const LONGEST_STEP_MS = 9000

/** What may change without a step. Only what is told is there. */
export interface MatchNews {
  deadlineAt?: number | null
  presence?: PresenceBySeat
  result?: MatchResult
}

export interface MatchShow<Step extends MatchStep> {
  /** Shows the match as it stands: at first, and whenever steps were missed. */
  adopt: (match: GameMatch) => void
  /** Shows one step. The next one waits until that is done. */
  play: (step: Step) => unknown
  hear: (news: MatchNews) => void
  /** There is no such match, or no way to it at the start. */
  fail: () => void
}

export interface FollowedMatch {
  /** Does something at the table: `act((version) => ludoRoll(id, version))`. False: it was refused or lost, and the match is read anew. */
  act: (send: (version: number) => Promise<unknown>) => Promise<boolean>
  resync: () => Promise<void>
  stop: () => void
}

/**
 * Keeps a match on the screen in step with the server's: every step once and in its order, whichever way it comes, and the whole
 * match where one is missing. While somebody `watch`es, they neither sit nor leave.
 */
export function followMatch<Step extends MatchStep>(id: number, show: MatchShow<Step>, watch = false): FollowedMatch {
  let version = -1
  let game: string | null = null
  let waiting: Step[] = []
  /** Another number whenever what is shown was replaced: a step that was still being shown then counts no more. */
  let scene = 0
  let playing = false
  /** Steps were missed, or one never ended: what is shown is not the match until that is read whole. */
  let torn = false
  let acting = false
  let syncing: Promise<void> | null = null
  let syncAgain = false
  let over = false
  let stopped = false

  function hear(news: MatchNews): void {
    if (news.result) over = true
    show.hear(news)
  }

  function take(steps: readonly Step[]): void {
    const known = new Set(waiting.map((step) => step.version))
    waiting.push(...steps.filter((step) => step.version > version && !known.has(step.version)))
    waiting.sort((a, b) => a.version - b.version)
    if (version < 0 || document.hidden) return
    if (waiting.length > MOST_WAITING) tear()
    else void playWaiting()
  }

  function tear(): void {
    torn = true
    waiting = []
    void resync()
  }

  async function playWaiting(): Promise<void> {
    if (playing || syncing) return
    playing = true
    const here = scene
    while (waiting.length && here === scene && !stopped) {
      const step = waiting.shift()!
      if (step.version <= version) continue
      const isNext = step.version === version + 1
      if (isNext) version = step.version
      if (isNext && (await shown(step))) continue
      if (here === scene) tear()
      break
    }
    if (here === scene) playing = false
  }

  /** False when it never ended, such as an animation whose page was put to sleep. */
  async function shown(step: Step): Promise<boolean> {
    let timer: ReturnType<typeof setTimeout> | undefined
    const tooLong = new Promise<false>((resolve) => {
      timer = setTimeout(resolve, LONGEST_STEP_MS, false)
    })
    const done = (async () => {
      await show.play(step)
      return true
    })().catch((error) => {
      captureError(error)
      return false
    })
    const ended = await Promise.race([done, tooLong])
    clearTimeout(timer)
    return ended
  }

  /** One at a time. Who asks meanwhile may know of something newer, so another one follows. */
  function resync(): Promise<void> {
    if (syncing) syncAgain = true
    syncing ??= readWhole().finally(() => {
      syncing = null
      if (stopped) return
      if (syncAgain) {
        syncAgain = false
        void resync()
      } else void playWaiting()
    })
    return syncing
  }

  async function readWhole(): Promise<void> {
    let match: GameMatch
    try {
      match = await syncMatch(id)
    } catch {
      if (version < 0 && !stopped) show.fail()
      return
    }
    if (stopped || match.version < version) return
    if (match.version > version || torn) {
      scene++
      playing = false
      torn = false
      version = match.version
      waiting = waiting.filter((step) => step.version > version)
      show.adopt(match)
    }
    hear({ deadlineAt: match.deadline_at, ...(match.result && { result: match.result }) })
    if (!game) {
      game = match.game
      tellWhere()
    }
  }

  const tellWhere = () => {
    if (!watch && game && !over) void setMatchAway(game, id, document.hidden)
  }

  async function poll(): Promise<void> {
    if (stopped || over || document.hidden || playing || syncing || acting || version < 0) return
    if (torn) return resync()
    if (isChannelSubscribed(matchChannel(id))) return
    const changes = await matchSince<Step>(id, version).catch(() => null)
    if (!changes || stopped) return
    hear({ deadlineAt: changes.deadline_at, ...(changes.result && { result: changes.result }) })
    if (changes.events.length) take(changes.events)
    else if (changes.version > version) void resync()
  }

  let pollTimer: ReturnType<typeof setTimeout>
  const pollLater = () => {
    pollTimer = setTimeout(
      async () => {
        await poll()
        if (!stopped) pollLater()
      },
      useNetQuality.getState().slow ? SLOW_POLL_MS : POLL_MS,
    )
  }

  async function act(send: (version: number) => Promise<unknown>): Promise<boolean> {
    if (acting || over || stopped || version < 0) return false
    acting = true
    try {
      const { match, steps } = stepsIn<Step>(await send(version))
      if (stopped) return true
      hear({ deadlineAt: match.deadline_at, ...(match.result && { result: match.result }) })
      take(steps)
      return true
    } catch {
      // Its reply may be lost and its work done: the match itself tells.
      await resync()
      return false
    } finally {
      acting = false
    }
  }

  const onVisibility = () => {
    tellWhere()
    if (!document.hidden) void resync()
  }

  noteOpened(id)
  const isThis = (matchId: number) => matchId === id
  const endings = [
    onMatchEvents((matchId, steps, _, deadlineAt, presence) => {
      if (!isThis(matchId)) return
      hear({ deadlineAt, ...(presence && { presence }) })
      take(steps as unknown as Step[])
    }),
    onMatchPresence((matchId, presence) => isThis(matchId) && hear({ presence })),
    onMatchSettled((matchId, result) => isThis(matchId) && result && hear({ result })),
    onChannelReady(() => void resync(), matchChannel(id)),
    keepPresent(id, watch),
    () => document.removeEventListener('visibilitychange', onVisibility),
    () => clearTimeout(pollTimer),
    () => unwatchMatchChannel(id),
  ]
  document.addEventListener('visibilitychange', onVisibility)
  watchMatchChannel(id)
  void resync()
  pollLater()

  return {
    act,
    resync,
    stop: () => {
      stopped = true
      for (const end of endings) end()
    },
  }
}
