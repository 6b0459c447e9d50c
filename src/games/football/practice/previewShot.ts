import { applyShotLocally, type FootballState } from '../footballState'
import { FRAME_SIZE } from '../simulateShot'
import type { AimPreview } from '../stage/aim'
import { BALL, type Spot, worldPositions } from '../world'
import { type Drill, drillWon, shotHint } from './drills'

/** What letting go now would do. */
export interface ShotPreview extends AimPreview {
  /** The ball's way. */
  path: Spot[]
  /** It would do what the drill asks. */
  ok: boolean
  verdict: 'release' | 'harder' | 'aim'
}

/** A point for so many frames draws a smooth line. */
const FRAMES_A_POINT = 3

/** Plays the whole shot, which a cheap phone can do in each frame. */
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
