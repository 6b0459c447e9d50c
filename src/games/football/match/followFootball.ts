import { createStore, type StoreApi } from 'zustand'
import { type FollowedMatch, followMatch, type MatchWire } from '../../platform/match/followMatch'
import type { GameMatch } from '../../platform/match/gameMatch'
import { applyShotLocally, type FootballState, newFootballState, sideOfSeat } from '../rules/footballState'
import type { ShotResult } from '../rules/simulateShot'
import type { FootballSide, Spot } from '../rules/world'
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
  playShot: (shot: ShotResult) => Promise<void>
  /** Shows all bodies at rest, and stops a shot that is playing. */
  showBodies: (bodies: readonly Spot[]) => void
  /** A disc was shot. */
  onKick: (isMine: boolean) => void
  onGoal: (turn: FootballTurn, before: Record<FootballSide, number>) => void
  onTimeout: (turn: FootballTurn) => void
  /** The user's turn begins. */
  onOwnTurn: (afterShot: boolean) => void
  /** `leaver`: the side that has left, or missed too many turns. */
  onEnd: (score: Record<FootballSide, number>, leaver: FootballSide | null) => void
  /** The user's shot wasn't accepted. */
  onStaleShot: () => void
  wait: (ms: number) => Promise<void>
}

export interface FollowedFootball {
  id: number
  store: StoreApi<FootballMatchState>
  /** Starts to follow the match. Returns a function that stops this. */
  startFollowing: () => () => void
  shootDisc: (disc: number, ix: number, iy: number) => Promise<void>
  /** Shows a turn after all earlier ones. */
  enqueueTurn: (turn: FootballTurn, updates: TurnUpdates) => Promise<void>
  resyncMatch: () => Promise<void>
  /** Resigns. Returns false if the server couldn't be reached. The app repeats the request, so the user needn't wait. */
  resignMatch: () => Promise<boolean>
}

const phaseOf = ({ state, result }: GameMatch) => (state === 'done' || state === 'void' || result ? 'over' : 'playing')

const matchStateOf = (match: GameMatch, state: FootballState): Partial<FootballMatchState> => ({
  view: matchViewOf(match),
  bodies: state.bodies,
  timeouts: state.timeouts,
  phase: phaseOf(match),
})

const toStep = (turn: FootballTurn, updates: TurnUpdates): FootballStep => ({ version: turn.version, turn, updates })

const wire: MatchWire<FootballStep> = {
  read: syncFootballMatch,
  async readSince(id, version) {
    const { events, deadline_at: deadlineAt, endsAt, ...rest } = await footballSince(id, version)
    return { ...rest, deadlineAt, steps: events.map((turn) => toStep(turn, { deadlineAt, endsAt })) }
  },
  listen: (id, listener) =>
    onFootballTurn((matchId, turn, updates) => {
      if (matchId === id) listener({ steps: [toStep(turn, updates)], deadlineAt: updates.deadlineAt })
    }),
}

/**
 * Follows a running football match. The user's own shot plays before the server confirms it, because every phone calculates the same
 * result.
 */
export function followFootball(
  id: number,
  createShow: (store: StoreApi<FootballMatchState>) => FootballShow,
  knownMatch: GameMatch | null = null,
  watching = false,
): FollowedFootball {
  /** The position for the next shot. Only the server's data changes it. */
  let state = knownMatch ? footballStateOfMatch(knownMatch) : newFootballState('a')
  let followed: FollowedMatch<FootballStep> | null = null
  let shooting = false
  /** The turn that is being shown. One that got stuck is given up, so that it can't replace newer data when it ends after all. */
  let shownTurn: FootballTurn | null = null

  const store = createStore<FootballMatchState>(() => ({
    phase: 'booting',
    view: matchViewOf(null),
    watching,
    busy: false,
    bodies: state.bodies,
    shots: { a: 0, b: 0 },
    timeouts: state.timeouts,
    ...(knownMatch && matchStateOf(knownMatch, state)),
  }))
  const { getState: get, setState: set } = store
  const show = createShow(store)
  const patchView = (change: Partial<FootballMatchView>) => set(({ view }) => ({ view: { ...view, ...change } }))
  const mySide = () => mySideIn(get())
  const setBusy = () => set({ busy: true })
  const clearBusy = () => get().busy && set({ busy: false })

  function adoptMatch(match: GameMatch, moved: boolean): void {
    // A shot in progress still needs the old position.
    if (shooting && !moved) return
    shownTurn = null
    state = footballStateOfMatch(match)
    clearBusy()
    show.showBodies(state.bodies)
    set(matchStateOf(match, state))
  }

  /** Counts the shots of turns that weren't played here, for the end screen's statistics. */
  async function countShots(): Promise<void> {
    const { shots, timeouts } = get()
    if (shots.a + shots.b + timeouts.a + timeouts.b >= state.turns) return
    const changes = await footballSince(id, 0).catch(() => null)
    const sides = changes?.events.filter(({ kind }) => kind === 'shot').map(({ seat }) => sideOfSeat(seat))
    const countShotsOf = (side: FootballSide) => sides!.filter((shooter) => shooter === side).length
    if (sides) set({ shots: { a: countShotsOf('a'), b: countShotsOf('b') } })
  }

  async function playTurn({ turn, updates }: FootballStep, ahead: boolean): Promise<void> {
    const { after, goal, kind, seat, version } = turn
    const side = sideOfSeat(seat)
    shownTurn = turn
    await showShot(turn, ahead)
    if (shownTurn !== turn) return
    if (kind === 'shot') set(({ shots }) => ({ shots: { ...shots, [side]: shots[side] + 1 } }))
    state = { ...state, ...after }
    if (goal) {
      show.onGoal(turn, get().view.score)
      patchView({ score: after.score })
      await show.wait(GOAL_MS)
    }
    if (shownTurn !== turn) return
    show.showBodies(after.bodies)
    set({ bodies: after.bodies, timeouts: after.timeouts })
    if (goal) await show.wait(KICKOFF_MS)
    if (shownTurn !== turn) return
    if (kind === 'timeout') show.onTimeout(turn)
    const isOver = after.phase === 'finished'
    const ownSide = mySide()
    if (ownSide && after.turn === ownSide && !isOver && !(kind === 'shot' && side === ownSide)) show.onOwnTurn(kind === 'shot')
    patchView({
      version,
      score: after.score,
      turn: isOver ? null : after.turn,
      deadline: updates.deadlineAt,
      ...(typeof updates.endsAt === 'number' && { endsAt: updates.endsAt }),
      ...(updates.presence && { presence: updates.presence }),
    })
    if (isOver || kind === 'end' || kind === 'forfeit') show.onEnd(after.score, kind === 'forfeit' ? side : null)
    clearBusy()
  }

  async function showShot({ kind, seat, disc, ix, iy }: FootballTurn, ahead: boolean): Promise<void> {
    const side = sideOfSeat(seat)
    if (kind !== 'shot' || disc === null || ix === null || iy === null || state.turn !== side) return
    if (ahead && side === mySide()) return
    setBusy()
    if (side !== mySide()) show.onKick(false)
    await show.playShot(applyShotLocally(state, side, disc, ix, iy).turn)
  }

  async function shootDisc(disc: number, ix: number, iy: number): Promise<void> {
    const side = mySide()
    if (!followed || !side || get().busy || isFinished(get()) || state.turn !== side) return
    const before = state
    const { turn: shot } = applyShotLocally(state, side, disc, ix, iy)
    show.onKick(true)
    setBusy()
    shooting = true
    const confirmed = await followed.performAction((version) => footballShot(id, disc, ix, iy, version), show.playShot(shot))
    shooting = false
    // A shot whose response was lost is refused when it is sent again. The match itself shows whether it counts.
    const isMissed = state.timeouts[side] > before.timeouts[side]
    if (!isMissed && (confirmed || state.turns > before.turns)) return
    show.showBodies(state.bodies)
    clearBusy()
    show.onStaleShot()
  }

  function startFollowing(): () => void {
    followed = followMatch<FootballStep>(
      id,
      {
        showMatch: adoptMatch,
        showStep: playTurn,
        onUpdate({ presence, result }) {
          if (presence) patchView({ presence })
          if (!result) return
          patchView({ result, state: result.void ? 'void' : 'done', turn: null })
          set({ phase: 'over' })
          void countShots()
        },
        onUnavailable: () => set({ phase: 'gone' }),
      },
      { wire, watch: watching, knownMatch, maxStepMs: MAX_TURN_MS, maxWaitingSteps: MAX_WAITING },
    )
    const { stop } = followed
    return () => {
      shownTurn = null
      stop()
    }
  }

  return {
    id,
    store,
    startFollowing,
    shootDisc,
    enqueueTurn: async (turn, updates) => followed?.applyUpdate({ steps: [toStep(turn, updates)] }),
    resyncMatch: async () => followed?.resync(),
    resignMatch: async () => followed?.resign(leaveFootballMatch(id)) ?? false,
  }
}
