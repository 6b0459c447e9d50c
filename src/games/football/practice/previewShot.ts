import { applyShotLocally, type FootballState } from '../rules/footballState'
import { FRAME_SIZE } from '../rules/simulateShot'
import { BALL, type Spot, worldPositions } from '../rules/world'
import type { AimPreview } from '../stage/aim'
import { type Drill, drillWon, shotHint } from './drills'

/** The shot that a release would make now. */
export interface ShotPreview extends AimPreview {
  /** The ball's path. */
  path: Spot[]
  /** The shot would complete the drill. */
  ok: boolean
  verdict: 'release' | 'harder' | 'aim'
}

/** One point for this number of frames is enough for a smooth line. */
const FRAMES_A_POINT = 3

/** Simulates the whole shot. This is fast enough to run in every frame, even on a cheap phone. */
export function previewShot(drill: Drill, state: FootballState, aim: AimPreview): ShotPreview {
  const { turn, goal } = applyShotLocally(state, 'a', aim.disc, aim.ix, aim.iy)
  const { frames } = turn
  const path: Spot[] = []
  for (let at = 2 * BALL; at < frames.length; at += FRAMES_A_POINT * FRAME_SIZE) path.push([frames[at]!, frames[at + 1]!])
  const after = worldPositions(turn.world)
  const ok = drillWon(drill, after, goal)
  const short = !ok && !goal && shotHint(drill, state.bodies, after, aim) === 'short'
  return { ...aim, path, ok, verdict: ok ? 'release' : short ? 'harder' : 'aim' }
}
