import { createStore, type StoreApi } from 'zustand'
import { isRefusal } from '#/core/net/apiClient'
import { captureError } from '#/lib/crash'
import type { GameMatch, MatchResult } from '../../platform/match/gameMatch'
import { applyShotLocally, type FootballState, newFootballState, sideOfSeat } from '../footballState'
import type { ShotResult } from '../simulateShot'
import type { FootballSide, Spot } from '../world'
import { footballShot, footballSince, leaveFootballMatch, syncFootballMatch, type TurnNews } from './footballCalls'
import { type FootballMatchState, type FootballMatchView, footballStateOfMatch, isFinished, matchViewOf, mySideIn } from './footballView'
import type { FootballTurn } from './footballWire'

/** How long a goal is looked at, and how long the new kick-off. */
export const GOAL_MS = 2436
const KICKOFF_MS = 764
/** A shot of ten seconds ends well within it. */
const LONGEST_WAIT_MS = 12_000

/** What a match is shown with. */
export interface FootballShow {
  /** Plays a shot; it is over when the promise is. */
  play: (shot: ShotResult) => Promise<void>
  /** Shows everything at rest, which ends what is being played. */
  still: (bodies: readonly Spot[]) => void
  /** A disc is struck. */
  kick: (mine: boolean) => void
  goal: (turn: FootballTurn, before: Record<FootballSide, number>) => void
  timeout: (turn: FootballTurn) => void
  /** It is the person's turn now. */
  turn: (afterShot: boolean) => void
  end: (score: Record<FootballSide, number>) => void
  /** The person's shot didn't count. */
  stale: () => void
  wait: (ms: number) => Promise<void>
}

export interface FootballSync {
  id: number
  store: StoreApi<FootballMatchState>
  shootDisc: (disc: number, ix: number, iy: number) => Promise<void>
  /** Shows a turn once those before it have been shown. */
  enqueueTurn: (turn: FootballTurn, news: TurnNews) => Promise<void>
  settle: (result: MatchResult | null) => Promise<void>
  resyncMatch: () => Promise<void>
  leave: () => Promise<void>
  patch: (change: Partial<FootballMatchView>) => void
  /** Frees a screen whose shot was never answered. */
  watch: () => void
  start: () => void
  stop: () => void
}

const phaseOf = ({ state, result }: GameMatch) => (state === 'done' || state === 'void' || result ? 'over' : 'playing')

const shownAs = (match: GameMatch, state: FootballState): Partial<FootballMatchState> => ({
  ...{ view: matchViewOf(match), bodies: state.bodies, timeouts: state.timeouts, phase: phaseOf(match) },
})

/**
 * Keeps a football match in step with the server's: turns are shown one by one in their order and each once, the person's own shot
 * at once and before its answer, and the whole match is read where a turn is missing.
 */
export function syncFootball(
  id: number,
  direct: (store: StoreApi<FootballMatchState>) => FootballShow,
  held: GameMatch | null = null,
  watching = false,
): FootballSync {
  /** The position that the next shot starts from. Only the server's word changes it. */
  let state = held ? footballStateOfMatch(held) : newFootballState('a')
  let version = held?.version ?? 0
  /** The person's own shot until it is confirmed: the version that its turn will have, and its end on the screen. */
  let own: { version: number; playing: Promise<void> } | null = null
  let busySince = 0
  let stopped = false

  const store = createStore<FootballMatchState>(() => ({
    ...{ phase: 'booting', view: matchViewOf(null), watching, busy: false, bodies: state.bodies },
    ...{ shots: { a: 0, b: 0 }, timeouts: state.timeouts, unheard: false },
    ...(held && shownAs(held, state)),
  }))
  const { getState: get, setState: set } = store
  const show = direct(store)
  const patch = (change: Partial<FootballMatchView>) => set(({ view }) => ({ view: { ...view, ...change } }))
  const mySide = () => mySideIn(get())

  function begin(): void {
    busySince = Date.now()
    set({ busy: true })
  }
  function release(): void {
    busySince = 0
    own = null
    if (get().busy) set({ busy: false })
  }
  const idle = () =>
    new Promise<void>((resolve) => {
      if (!get().busy) return resolve()
      const end = store.subscribe(({ busy }) => {
        if (busy) return
        end()
        resolve()
      })
    })

  function adoptMatch(match: GameMatch): void {
    state = footballStateOfMatch(match)
    version = match.version
    release()
    show.still(state.bodies)
    set(shownAs(match, state))
    if (get().phase === 'over') void countShots()
  }

  /** The shots of turns that weren't seen here, for what is told at the end. */
  async function countShots(): Promise<void> {
    const { shots, timeouts } = get()
    if (shots.a + shots.b + timeouts.a + timeouts.b >= state.turns) return
    const changes = await footballSince(id, 0).catch(() => null)
    const sides = changes?.events.filter(({ kind }) => kind === 'shot').map(({ seat }) => sideOfSeat(seat))
    const countOf = (side: FootballSide) => sides!.filter((one) => one === side).length
    if (sides) set({ shots: { a: countOf('a'), b: countOf('b') } })
  }

  /** What is being shown is shown to its end, and a match that was read before it ended is read again. */
  async function readWhole(): Promise<void> {
    try {
      while (!stopped) {
        await idle()
        const match = await syncFootballMatch(id)
        if (stopped || match.version < version) return
        if (!get().busy) return adoptMatch(match)
        if (match.version === version) return
      }
    } catch {
      if (!stopped && get().phase === 'booting') set({ phase: 'gone' })
    }
  }
  let syncing: Promise<void> | null = null
  function resyncMatch(): Promise<void> {
    syncing ??= readWhole().finally(() => {
      syncing = null
    })
    return syncing
  }

  let queue: Promise<void> = Promise.resolve()
  /** One thing after the other, each to its end. A fault in one doesn't hold up the next. */
  function inTurn(run: () => Promise<unknown>): Promise<void> {
    queue = queue
      .then(() => (stopped ? undefined : run()))
      .then(
        () => {},
        (error) => {
          captureError(error)
          release()
        },
      )
    return queue
  }

  const enqueueTurn = (turn: FootballTurn, news: TurnNews) =>
    inTurn(async () => {
      if (turn.version <= version) return
      if (turn.version > version + 1) return catchUp()
      await showShot(turn)
      // Somebody may have read the whole match meanwhile.
      if (stopped || turn.version <= version) return
      await applyTurn(turn, news)
      release()
    })

  async function applyTurn(turn: FootballTurn, news: TurnNews): Promise<void> {
    version = turn.version
    const { after, goal, kind, seat } = turn
    const side = sideOfSeat(seat)
    if (kind === 'shot') set(({ shots }) => ({ shots: { ...shots, [side]: shots[side] + 1 } }))
    state = { ...state, ...after }
    if (goal) {
      show.goal(turn, get().view.score)
      patch({ score: after.score })
      // The wait begins anew: a long shot and its goal take more than one.
      if (get().busy) busySince = Date.now()
      await show.wait(GOAL_MS)
    }
    if (stopped || version !== turn.version) return
    show.still(after.bodies)
    set({ bodies: after.bodies, timeouts: after.timeouts })
    if (goal) await show.wait(KICKOFF_MS)
    if (stopped || version !== turn.version) return
    if (kind === 'timeout') show.timeout(turn)
    const isOver = after.phase === 'finished'
    const mine = mySide()
    if (mine && after.turn === mine && !isOver && !(kind === 'shot' && side === mine)) show.turn(kind === 'shot')
    patch({
      ...{ version, score: after.score, turn: isOver ? null : after.turn, deadline: news.deadlineAt },
      ...(typeof news.endsAt === 'number' && { endsAt: news.endsAt }),
      ...(news.presence && { presence: news.presence }),
    })
    if (isOver || kind === 'end' || kind === 'forfeit') show.end(after.score)
  }

  /** A turn is missing: the match itself holds it and all after it. */
  async function catchUp(): Promise<void> {
    await own?.playing
    release()
    await resyncMatch()
  }

  async function showShot({ kind, seat, disc, ix, iy, version: next }: FootballTurn): Promise<void> {
    const side = sideOfSeat(seat)
    if (kind !== 'shot' || disc === null || ix === null || iy === null || state.turn !== side) return
    if (own?.version === next) return own.playing
    begin()
    if (side !== mySide()) show.kick(false)
    await show.play(applyShotLocally(state, side, disc, ix, iy).turn)
  }

  async function shootDisc(disc: number, ix: number, iy: number): Promise<void> {
    const side = mySide()
    if (!side || get().busy || isFinished(get()) || state.turn !== side) return
    const seen = version
    const { turn: shot } = applyShotLocally(state, side, disc, ix, iy)
    show.kick(true)
    begin()
    const playing = show.play(shot)
    const sent = { version: seen + 1, playing }
    own = sent
    try {
      const { turn, match } = await footballShot(id, disc, ix, iy, seen)
      if (turn) void enqueueTurn(turn, { deadlineAt: match.deadline_at, endsAt: matchViewOf(match).endsAt })
      if (match.result) void settle(match.result)
    } catch (error) {
      await playing
      // Its answer may be lost and its turn have come by the other way.
      if (stopped || own !== sent) return
      release()
      const isRefused = isRefusal(error)
      if (isRefused) show.stale()
      await resyncMatch()
      if (!isRefused && version === seen) show.stale()
    }
  }

  const settle = (result: MatchResult | null) =>
    inTurn(async () => {
      if (get().view.result) return
      await own?.playing
      // The last turn was never told: without it the score is an old one.
      if (state.phase !== 'finished') await catchUp()
      if (stopped || !result) return
      patch({ result, state: result.void ? 'void' : 'done', turn: null })
      set({ phase: 'over' })
      void countShots()
    })

  return {
    ...{ id, store, shootDisc, enqueueTurn, settle, resyncMatch, patch },
    async leave() {
      const match = await leaveFootballMatch(id).catch(() => null)
      if (match && !stopped && match.version >= version) adoptMatch(match)
    },
    watch() {
      if (!busySince || Date.now() - busySince <= LONGEST_WAIT_MS) return
      release()
      void resyncMatch()
    },
    start() {
      stopped = false
    },
    stop() {
      stopped = true
    },
  }
}
