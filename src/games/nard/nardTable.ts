import { createStore } from 'zustand'
import { haptic } from '#/core/device/haptics'
import type { ApiUser } from '#/people/person'
import type { TextKey } from '#/ui/i18n/translate'
import { NARD_OFF, type NardSide } from './nardBoard'
import { nardWinChance } from './nardEvaluate'
import { playNardSound } from './nardFlags'
import { applyLayoutStep, type NardLayout, nardLayoutOf } from './nardLayout'
import type { NardState } from './nardMatch'
import { expandDice, type NardStep, removeDie } from './nardMoves'
import { type NardStats, noNardStats } from './nardStats'

export interface NardDice {
  /** Whose they are. */
  side: NardSide
  /** The two that were thrown. */
  values: number[]
  /** What is still to be played; a double counts four times. */
  left: number[]
}

/** A moment in the story of a match. */
export interface NardSample {
  game: number
  /** The player's chance to win the game. */
  p: number
  /** Who had just moved. */
  by: NardSide
  hit: boolean
}

/** Everything that changes at a table while a match is played at it. */
export interface NardTable {
  /** There is a match to show. */
  ready: boolean
  /** There will be none. */
  gone: boolean
  /** By the rules; `layout` runs ahead of it while a move is made. */
  state: NardState
  layout: NardLayout
  /** Whose side lies near: the player's, or the first one's for who looks on. */
  me: NardSide
  /** Who sits opposite, where that is a person. */
  opponent: ApiUser | null
  /** The person has no seat here, and `near` sits where they would. */
  watching: boolean
  near: ApiUser | null
  dice: NardDice | null
  rolling: boolean
  /** Goes up with every throw. */
  diceTurn: number
  /** The player's move as far as it is made. */
  played: NardStep[]
  /** Something is going on that the player watches. */
  busy: boolean
  /** Told for a moment. What speaks of a player has their `{name}`: the opponent's, unless it is `about` the other side. */
  say: TextKey | null
  about: NardSide | null
  samples: NardSample[]
  stats: NardStats
  /** When the turn ends, by the server's clock. */
  deadline: number | null
  /** Checkers jump to their places and don't glide. */
  snap: boolean
  /** Why the last call failed. */
  error: string | null
}

/** What the player does. Each is ignored where it makes no sense. */
export interface NardActions {
  roll: () => void
  /** Makes one step of the move, which can be taken back until `commit`. */
  step: (step: NardStep) => void
  undo: () => void
  commit: () => void
  double: () => void
  take: () => void
  drop: () => void
  resign: () => void
  /** On to the next game, or to a new match. */
  next: () => void
}

const SNAP_MS = 60
const SAY_MS = 2600

/** What hands do at a table: throw, move, take back. Who does it, and when, is the match's business. */
export function nardHands(state: NardState) {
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
    snap: false,
    error: null,
  }))
  const { getState: now, setState: set } = table
  const timers = new Set<ReturnType<typeof setTimeout>>()
  /** The layout before each step of `played`. */
  let before: NardLayout[] = []
  let saying = 0

  function later(ms: number, run: () => void): void {
    const timer = setTimeout(() => {
      timers.delete(timer)
      run()
    }, ms)
    timers.add(timer)
  }

  /** A while in which people look. Once the table is left, nothing comes after it. */
  const pause = (ms: number) => new Promise<void>((resolve) => later(ms, resolve))

  function leave(): void {
    for (const timer of timers) clearTimeout(timer)
    timers.clear()
  }

  function say(key: TextKey, about: NardSide | null = null): void {
    const word = ++saying
    set({ say: key, about })
    later(SAY_MS, () => word === saying && set({ say: null }))
  }

  /** Lays checkers and dice as a state has them. */
  function lay(next: NardState, more?: Partial<NardTable>): void {
    before = []
    const dice = next.phase === 'move' ? { side: next.turn, values: next.dice, left: expandDice(next.dice) } : null
    set({ state: next, layout: nardLayoutOf(next.board), dice, rolling: false, played: [], snap: true, ...more })
    later(SNAP_MS, () => set({ snap: false }))
  }

  async function throwDice(side: NardSide, values: readonly number[], ms: number): Promise<void> {
    const dice = { side, values: [...values], left: expandDice(values) }
    set(({ diceTurn }) => ({ dice, diceTurn: diceTurn + 1, rolling: true }))
    playNardSound('dice-roll')
    await pause(ms)
    set({ rolling: false })
    playNardSound('dice-land')
  }

  const move = (side: NardSide, step: NardStep) =>
    set(({ layout, dice }) => ({
      layout: applyLayoutStep(layout, side, step),
      dice: dice && { ...dice, left: removeDie(dice.left, step.die) },
    }))

  /** Moves a checker of a move that the player watches. */
  function show(side: NardSide, step: NardStep): void {
    move(side, step)
    const mine = side === now().me
    if (step.hit) haptic(mine ? 'success' : 'warning')
    playNardSound(step.hit ? (mine ? 'kill' : 'killed') : 'pawn-land')
  }

  /** Makes a step of the player's own move. */
  function step(made: NardStep): void {
    const { layout, me, played } = now()
    before.push(layout)
    move(me, made)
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

  /** Gives the move that was made. It can't be taken back any more. */
  function handOver(): NardStep[] {
    const { played } = now()
    before = []
    set({ played: [] })
    return played
  }

  /** One more moment in the match's story. */
  function note(by: NardSide, hit: boolean): void {
    const { me, samples, state } = now()
    if (state.phase === 'gameover' || state.phase === 'over') return
    const p = nardWinChance(state.board, me, state.turn)
    set({ samples: [...samples, { game: state.match.game, p, by, hit }] })
  }

  /** A game has ended. */
  function ring(winner: NardSide): void {
    const won = now().watching || winner === now().me
    playNardSound(won ? 'win-match' : 'lose')
    haptic(won ? 'success' : 'warning')
  }

  return { table, pause, leave, say, lay, throwDice, show, step, undo, handOver, note, ring }
}
