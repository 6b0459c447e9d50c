import { whenIdle } from '#/lib/whenIdle'
import { simulateShot } from './simulateShot'
import { kickoffWorld } from './world'

/** Growing, so that none takes long. */
const SPEEDS = [0.02, 0.02, 0.02, 0.05, 0.1, 0.3, 1, 2.6, 2.6]

/**
 * Plays some shots unseen, one in each pause. A browser is slow at what it runs for the first time: without them the first
 * shot of a match holds its picture up. Gives what calls it off.
 */
export function rehearseShots(): () => void {
  let callOff = () => {}
  const play = (k: number) => {
    const speed = SPEEDS[k]
    if (speed === undefined) return
    callOff = whenIdle(() => {
      // Each another disc, in another direction: boards, discs and the ball are all hit.
      simulateShot(kickoffWorld(), k, { x: speed * Math.cos(k * 2.4), y: speed * Math.sin(k * 2.4) })
      play(k + 1)
    })
  }
  play(0)
  return () => callOff()
}
