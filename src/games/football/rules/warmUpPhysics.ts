import { whenIdle } from '#/lib/whenIdle'
import { simulateShot } from './simulateShot'
import { kickoffWorld } from './world'

/** Increasing, so that no single shot takes long. */
const SPEEDS = [0.02, 0.02, 0.02, 0.05, 0.1, 0.3, 1, 2.6, 2.6]

/**
 * Simulates some shots without showing them, one per idle period. JavaScript runs slowly at first, so without this warm-up the first shot
 * of a match would stutter. Returns a function that cancels it.
 */
export function warmUpPhysics(): () => void {
  let cancel = () => {}
  const simulateNextShot = (k: number) => {
    const speed = SPEEDS[k]
    if (speed === undefined) return
    cancel = whenIdle(() => {
      // Different discs and directions, so that the boards, other discs and the ball are all hit.
      simulateShot(kickoffWorld(), k, { x: speed * Math.cos(k * 2.4), y: speed * Math.sin(k * 2.4) })
      simulateNextShot(k + 1)
    })
  }
  simulateNextShot(0)
  return () => cancel()
}
