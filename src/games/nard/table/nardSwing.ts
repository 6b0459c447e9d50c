import type { NardSide } from '../rules/nardBoard'
import type { NardSample } from './nardTable'

/** A move is a turning point if it raises the chance of winning by more than this. */
const SWING = 0.08

/** The index of the sample after the player's best move, measured by the gain in chances; null without a turning point. */
export function nardSwing(samples: readonly NardSample[], me: NardSide): number | null {
  let best = SWING
  let at: number | null = null
  for (let k = 1; k < samples.length; k++) {
    const [before, after] = [samples[k - 1]!, samples[k]!]
    const rise = after.p - before.p
    // A new game starts with even chances, which no move has earned.
    if (after.by === me && after.game === before.game && rise > best) {
      best = rise
      at = k
    }
  }
  return at
}
