import type { NardSide } from './nardBoard'
import type { NardSample } from './nardTable'

/** A move that has turned so much of a game is worth a mark. */
const SWING = 0.08

/** The player's move that has raised their chances most, by its place among the samples. */
export function nardSwing(samples: readonly NardSample[], me: NardSide): number | null {
  let best = SWING
  let at: number | null = null
  for (let k = 1; k < samples.length; k++) {
    const rise = samples[k]!.p - samples[k - 1]!.p
    if (samples[k]!.by === me && rise > best) {
      best = rise
      at = k
    }
  }
  return at
}
