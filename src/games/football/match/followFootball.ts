import { createStore, type StoreApi } from 'zustand'
import { type FollowedMatch, followMatch, type MatchWire } from '../../platform/match/followMatch'
import type { GameMatch } from '../../platform/match/gameMatch'
import { applyShotLocally, type FootballState, newFootballState, sideOfSeat } from '../footballState'
import type { ShotResult } from '../simulateShot'
import type { FootballSide, Spot } from '../world'
import {
  type FootballStep,
  footballShot,
  footballSince,
  leaveFootballMatch,
  onFootballTurn,
  syncFootballMatch,
  type TurnUpdates,
} from './footballCalls'
import { type FootballMatchState, type FootballMatchView, footballStateOfMatch, isFinished, matchViewOf, mySideIn } from './footballView'
import type { FootballTurn } from './footballWire'

/** How long the goal celebration and the new kick-off are shown, in ms. */
export const GOAL_MS = 2436
const KICKOFF_MS = 764
/** Long enough for a shot of ten seconds, a goal and the kick-off. */
const MAX_TURN_MS = 15_000
/** Replaying more shots than this takes minutes, so older ones are skipped. */
const MAX_WAITING = 3

/** The callbacks that show a match. */
export interface FootballShow {
  /** Plays a shot. The promise resolves at its end. */
  play: (shot: ShotResult) => Promise<void>
  /** Shows all bodies at rest, and stops a shot that is playing. */
  still: (bodies: readonly Spot[]) => void
  /** A disc was shot. */
  kick: (isMine: boolean) => void
  goal: (turn: FootballTurn, before: Record<FootballSide, number>) => void
  timeout: (turn: FootballTurn) => void
  /** The user's turn begins. */
  turn: (afterShot: boolean) => void
  /** `leaver`: the side that has left, or missed too many turns. */
  end: (score: Record<FootballSide, number>, leaver: FootballSide | null) => void
  /** The user's shot wasn't accepted. */
  stale: () => void
  wait: (ms: number) => Promise<void>
}

export interface FollowedFootball {
  id: number
  store: StoreApi<FootballMatchState>
  /** Starts to follow the match. Returns a function that stops this. */
  start: () => () => void
  shootDisc: (disc: number, ix: number, iy: number) => Promise<void>
  /** Shows a turn after all earlier ones. */
  enqueueTurn: (turn: FootballTurn, updates: TurnUpdates) => Promise<void>
  resyncMatch: () => Promise<void>
  /** Resigns. Returns false if the server couldn't be reached. The app repeats the request, so the user needn't wait. */
  leave: () => Promise<boolean>
}

const phaseOf = ({ state, result }: GameMatch) => (state === 'done' || state === 'void' || result ? 'over' : 'playing')

const shownAs = (match: GameMatch, state: FootballState): Partial<FootballMatchState> => ({
  view: matchViewOf(match),
  bodies: state.bodies,
  timeouts: state.timeouts,
  phase: phaseOf(match),
})

const stepOf = (turn: FootballTurn, updates: TurnUpdates): FootballStep => ({ version: turn.version, turn, updates })

const wire: MatchWire<FootballStep> = {
  read: syncFootballMatch,
  async since(id, version) {
    const { events, deadline_at: deadlineAt, endsAt, ...rest } = await footballSince(id, version)
    return { ...rest, deadlineAt, steps: events.map((turn) => stepOf(turn, { deadlineAt, endsAt })) }
  },
  listen: (id, listener) =>
    onFootballTurn((matchId, turn, updates) => {
      if (matchId === id) listener({ steps: [stepOf(turn, updates)], deadlineAt: updates.deadlineAt })
    }),
}

/**
 * Follows a running football match. The user's own shot plays before the server confirms it, because every phone calculates the same
 * result.
 */
export function followFootball(
  id: number,
  direct: (store: StoreApi<FootballMatchState>) => FootballShow,
  held: GameMatch | null = null,
  watching = false,
): FollowedFootball {
  /** The position for the next shot. Only the server's data changes it. */
  let state = held ? footballStateOfMatch(held) : newFootballState('a')
  let followed: FollowedMatch<FootballStep> | null = null
  let shooting = false
  let stopped = false

  const store = createStore<FootballMatchState>(() => ({
    phase: 'booting',
    view: matchViewOf(null),
    watching,
    busy: false,
    bodies: state.bodies,
    shots: { a: 0, b: 0 },
    timeouts: state.timeouts,
    ...(held && shownAs(held, state)),
  }))
  const { getState: get, setState: set } = store
  const show = direct(store)
  const patch = (change: Partial<FootballMatchView>) => set(({ view }) => ({ view: { ...view, ...change } }))
  const mySide = () => mySideIn(get())
  const begin = () => set({ busy: true })
  const release = () => get().busy && set({ busy: false })

  function adoptMatch(match: GameMatch, moved: boolean): void {
    // A shot in progress still needs the old position.
    if (shooting && !moved) return
    state = footballStateOfMatch(match)
    release()
    show.still(state.bodies)
    set(shownAs(match, state))
  }

  /** Counts the shots of turns that weren't played here, for the end screen's statistics. */
  async function countShots(): Promise<void> {
    const { shots, timeouts } = get()
    if (shots.a + shots.b + timeouts.a + timeouts.b >= state.turns) return
    const changes = await footballSince(id, 0).catch(() => null)
    const sides = changes?.events.filter(({ kind }) => kind === 'shot').map(({ seat }) => sideOfSeat(seat))
    const countOf = (side: FootballSide) => sides!.filter((one) => one === side).length
    if (sides) set({ shots: { a: countOf('a'), b: countOf('b') } })
  }

  async function playTurn({ turn, updates }: FootballStep, ahead: boolean): Promise<void> {
    const { after, goal, kind, seat, version } = turn
    const side = sideOfSeat(seat)
    await showShot(turn, ahead)
    if (stopped) return
    if (kind === 'shot') set(({ shots }) => ({ shots: { ...shots, [side]: shots[side] + 1 } }))
    state = { ...state, ...after }
    if (goal) {
      show.goal(turn, get().view.score)
      patch({ score: after.score })
      await show.wait(GOAL_MS)
    }
    if (stopped) return
    show.still(after.bodies)
    set({ bodies: after.bodies, timeouts: after.timeouts })
    if (goal) await show.wait(KICKOFF_MS)
    if (stopped) return
    if (kind === 'timeout') show.timeout(turn)
    const isOver = after.phase === 'finished'
    const ownSide = mySide()
    if (ownSide && after.turn === ownSide && !isOver && !(kind === 'shot' && side === ownSide)) show.turn(kind === 'shot')
    patch({
      version,
      score: after.score,
      turn: isOver ? null : after.turn,
      deadline: updates.deadlineAt,
      ...(typeof updates.endsAt === 'number' && { endsAt: updates.endsAt }),
      ...(updates.presence && { presence: updates.presence }),
    })
    if (isOver || kind === 'end' || kind === 'forfeit') show.end(after.score, kind === 'forfeit' ? side : null)
    release()
  }

  async function showShot({ kind, seat, disc, ix, iy }: FootballTurn, ahead: boolean): Promise<void> {
    const side = sideOfSeat(seat)
    if (kind !== 'shot' || disc === null || ix === null || iy === null || state.turn !== side) return
    if (ahead && side === mySide()) return
    begin()
    if (side !== mySide()) show.kick(false)
    await show.play(applyShotLocally(state, side, disc, ix, iy).turn)
  }

  async function shootDisc(disc: number, ix: number, iy: number): Promise<void> {
    const side = mySide()
    if (!followed || !side || get().busy || isFinished(get()) || state.turn !== side) return
    const before = state
    const { turn: shot } = applyShotLocally(state, side, disc, ix, iy)
    show.kick(true)
    begin()
    shooting = true
    const confirmed = await followed.act((version) => footballShot(id, disc, ix, iy, version), show.play(shot))
    shooting = false
    // A shot whose response was lost is refused when it is sent again. The match itself shows whether it counts.
    const isMissed = state.timeouts[side] > before.timeouts[side]
    if (stopped || (!isMissed && (confirmed || state.turns > before.turns))) return
    show.still(state.bodies)
    release()
    show.stale()
  }

  function start(): () => void {
    stopped = false
    followed = followMatch<FootballStep>(
      id,
      {
        adopt: adoptMatch,
        play: playTurn,
        listener({ presence, result }) {
          if (presence) patch({ presence })
          if (!result) return
          patch({ result, state: result.void ? 'void' : 'done', turn: null })
          set({ phase: 'over' })
          void countShots()
        },
        fail: () => set({ phase: 'gone' }),
      },
      { wire, watch: watching, held, longestStep: MAX_TURN_MS, mostWaiting: MAX_WAITING },
    )
    const { stop } = followed
    return () => {
      stopped = true
      stop()
    }
  }

  return {
    id,
    store,
    start,
    shootDisc,
    enqueueTurn: async (turn, updates) => followed?.receive({ steps: [stepOf(turn, updates)] }),
    resyncMatch: async () => followed?.resync(),
    async leave() {
      const match = await leaveFootballMatch(id).catch(() => null)
      if (match) await followed?.take(match)
      return match !== null
    },
  }
}
