import type { Formation } from './formations'
import { impulseToVector } from './impulse'
import { type ShotResult, simulateShot } from './simulateShot'
import { discBodyIndex, type FootballSide, kickoffWorld, type Spot, worldFromPositions, worldPositions } from './world'

type PerSide<T> = Record<FootballSide, T>

/** The state of a match between two turns, in the server's format. */
export interface FootballState {
  /** Version of the physics engine that produced the positions. */
  engine: number
  bodies: Spot[]
  score: PerSide<number>
  /** The side that may shoot; null if the match isn't running. */
  turn: FootballSide | null
  phase: 'aiming' | 'finished'
  /** The side that has kicked off last. */
  kickoff: FootballSide
  turns: number
  timeouts: PerSide<number>
  misses: PerSide<number>
  formations?: PerSide<Formation>
}

/** A player who lets this many turns in a row run out has left the match. */
export const MAX_MISSES = 3

export const otherSide = (side: FootballSide): FootballSide => (side === 'a' ? 'b' : 'a')

export const sideOfSeat = (seat: number): FootballSide => (seat === 0 ? 'a' : 'b')

export const formationsOf = ({ formations }: Pick<FootballState, 'formations'>): [a: Formation, b: Formation] => [
  formations?.a ?? 'classic',
  formations?.b ?? 'classic',
]

const kickoffSpots = (state: Pick<FootballState, 'formations'>): Spot[] => worldPositions(kickoffWorld(...formationsOf(state)))

export function newFootballState(side: FootballSide, formations: PerSide<Formation> = { a: 'classic', b: 'classic' }): FootballState {
  return {
    engine: 1,
    bodies: kickoffSpots({ formations }),
    score: { a: 0, b: 0 },
    turn: side,
    phase: 'aiming',
    kickoff: side,
    turns: 0,
    timeouts: { a: 0, b: 0 },
    misses: { a: 0, b: 0 },
    formations,
  }
}

export interface LocalShotResult {
  state: FootballState
  turn: ShotResult
  goal: FootballSide | null
}

/** Simulates a shot before the server responds. The caller must check whether the side may shoot. */
export function applyShotLocally(state: FootballState, side: FootballSide, disc: number, ix: number, iy: number): LocalShotResult {
  const shot = simulateShot(worldFromPositions(state.bodies), discBodyIndex(side, disc), impulseToVector(ix, iy))
  const { goal } = shot
  const next: FootballState = {
    ...state,
    score: { ...state.score },
    timeouts: { ...state.timeouts },
    misses: { ...state.misses, [side]: 0 },
    turns: state.turns + 1,
  }
  if (goal) {
    next.score[goal]++
    next.bodies = kickoffSpots(state)
    next.kickoff = next.turn = otherSide(goal)
  } else {
    next.bodies = worldPositions(shot.world)
    next.turn = otherSide(side)
  }
  return { state: next, turn: shot, goal }
}
