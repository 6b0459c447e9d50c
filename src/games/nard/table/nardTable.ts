import { createStore } from 'zustand'
import { haptic } from '#/core/device/haptics'
import type { TextKey } from '#/core/i18n/translate'
import type { MatchPrize } from '#/games/platform/match/matchPrize'
import type { ApiUser } from '#/people/person'
import { nardWinChance } from '../bot/nardEvaluate'
import { NARD_OFF, type NardSide } from '../rules/nardBoard'
import type { NardState } from '../rules/nardMatch'
import { expandDice, type NardStep, removeDie } from '../rules/nardMoves'
import { type NardStats, noNardStats } from '../rules/nardStats'
import { playNardSound } from './nardFlags'
import { applyLayoutStep, type NardLayout, nardLayoutOf } from './nardLayout'

export interface NardDice {
  /** The side that has rolled them. */
  side: NardSide
  /** The two values rolled. */
  values: number[]
  /** The values still to be played. A double counts four times. */
  left: number[]
}

/** The situation after a turn, for the chart of the match. */
export interface NardSample {
  game: number
  /** The player's chance to win the game. */
  p: number
  /** The side that has just moved. */
  by: NardSide
  hit: boolean
}

/** The state of a table during a match. */
export interface NardTable {
  /** A match has been loaded. */
  ready: boolean
  /** The match couldn't be loaded, or was called off. The user has been told. */
  gone: boolean
  /** The state according to the rules. `layout` is ahead of it during a move. */
  state: NardState
  layout: NardLayout
  /** The side at the bottom: the user's own, or side 0 for spectators. */
  me: NardSide
  /** The other player; null for the bot. */
  opponent: ApiUser | null
  /** The user is a spectator, and `near` is the player at the bottom. */
  watching: boolean
  near: ApiUser | null
  dice: NardDice | null
  rolling: boolean
  /** Increases with every roll. */
  diceTurn: number
  /** The steps of the user's move so far. */
  played: NardStep[]
  /** The user has to wait for an animation or a request. */
  busy: boolean
  /** A message shown for a moment. Its `{name}` is the opponent's, or that of side `about`. */
  say: TextKey | null
  about: NardSide | null
  samples: NardSample[]
  stats: NardStats
  /** When the turn ends, in server time. */
  deadline: number | null
  /** The user's reward, once the server has paid it. */
  prize: MatchPrize | null
  /** Checkers change places without animation. */
  snap: boolean
  /** Why the last call has failed. */
  error: TextKey | null
}

/** The user's actions. Each is ignored if it isn't possible at the moment. */
export interface NardActions {
  roll: () => void
  /** Makes one step of the move. It can be undone until `commit`. */
  step: (step: NardStep) => void
  undo: () => void
  commit: () => void
  double: () => void
  take: () => void
  drop: () => void
  resign: () => void
  /** Starts the next game or a new match. */
  next: () => void
}

const SNAP_MS = 60
const SAY_MS = 2600

/** The basic actions at a table: roll, move, undo. The match decides who does them and when. */
export function createNardControls(state: NardState) {
  const table = createStore<NardTable>()(() => ({
    ready: false,
    gone: false,
    state,
    layout: nardLayoutOf(state.board),
    me: 0,
    opponent: null,
    watching: false,
    near: null,
    dice: null,
    rolling: false,
    diceTurn: 0,
    played: [],
    busy: false,
    say: null,
    about: null,
    samples: [],
    stats: noNardStats(),
    deadline: null,
    prize: null,
    snap: false,
    error: null,
  }))
  const { getState: now, setState: set } = table
  const timers = new Set<ReturnType<typeof setTimeout>>()
  /** The layout before each step of `played`. */
  let before: NardLayout[] = []
  let saying = 0

  function runAfter(ms: number, run: () => void): void {
    const timer = setTimeout(() => {
      timers.delete(timer)
      run()
    }, ms)
    timers.add(timer)
  }

  /** Waits while the user watches. Never resolves once the table has been left, so nothing after it runs. */
  const pause = (ms: number) => new Promise<void>((resolve) => runAfter(ms, resolve))

  function clearTimers(): void {
    for (const timer of timers) clearTimeout(timer)
    timers.clear()
  }

  function showMessage(key: TextKey, about: NardSide | null = null): void {
    const word = ++saying
    set({ say: key, about })
    runAfter(SAY_MS, () => word === saying && set({ say: null }))
  }

  /** Sets checkers and dice to a state, without animation. */
  function resetBoard(next: NardState, more?: Partial<NardTable>): void {
    before = []
    const dice = next.phase === 'move' ? { side: next.turn, values: next.dice, left: expandDice(next.dice) } : null
    set({ state: next, layout: nardLayoutOf(next.board), dice, rolling: false, played: [], snap: true, ...more })
    runAfter(SNAP_MS, () => set({ snap: false }))
  }

  async function throwDice(side: NardSide, values: readonly number[], ms: number): Promise<void> {
    const dice = { side, values: [...values], left: expandDice(values) }
    set(({ diceTurn }) => ({ dice, diceTurn: diceTurn + 1, rolling: true }))
    playNardSound('dice-roll')
    await pause(ms)
    set({ rolling: false })
    playNardSound('dice-land')
  }

  const moveChecker = (side: NardSide, step: NardStep) =>
    set(({ layout, dice }) => ({
      layout: applyLayoutStep(layout, side, step),
      dice: dice && { ...dice, left: removeDie(dice.left, step.die) },
    }))

  /** Shows a step of a move that the user only watches. */
  function showStep(side: NardSide, step: NardStep): void {
    moveChecker(side, step)
    const isMine = side === now().me
    if (step.hit) haptic(isMine ? 'success' : 'warning')
    playNardSound(step.hit ? (isMine ? 'kill' : 'killed') : 'pawn-land')
  }

  /** Makes a step of the user's own move. */
  function step(made: NardStep): void {
    const { layout, me, played } = now()
    before.push(layout)
    moveChecker(me, made)
    set({ played: [...played, made] })
    if (made.hit) haptic('success')
    playNardSound(made.hit ? 'kill' : made.to === NARD_OFF ? 'home' : 'pawn-land')
  }

  function undo(): void {
    const { played, dice } = now()
    const last = played.at(-1)
    const layout = before.pop()
    if (!last || !layout) return
    set({ layout, played: played.slice(0, -1), dice: dice && { ...dice, left: [...dice.left, last.die] } })
    haptic('select')
  }

  /** Returns the finished move. It can't be undone any more. */
  function takePlayedSteps(): NardStep[] {
    const { played } = now()
    before = []
    set({ played: [] })
    return played
  }

  /** Adds a sample to the chart of the match. */
  function addSample(by: NardSide, hit: boolean): void {
    const { me, samples, state } = now()
    if (state.phase === 'gameover' || state.phase === 'over') return
    const p = nardWinChance(state.board, me, state.turn)
    set({ samples: [...samples, { game: state.match.game, p, by, hit }] })
  }

  /** Plays sound and haptics at the end of a game. */
  function playGameEnd(winner: NardSide): void {
    const won = now().watching || winner === now().me
    playNardSound(won ? 'win-match' : 'lose')
    haptic(won ? 'success' : 'warning')
  }

  return { table, pause, clearTimers, showMessage, resetBoard, throwDice, showStep, step, undo, takePlayedSteps, addSample, playGameEnd }
}
