/*
 * Counts events per side without changing earlier stats: a bump copies the object and replaces the
 * pair of one counter.
 */
import type { NardPair, NardSide } from './nardBoard'

/** Counts per side. */
export interface NardStats {
  hits: NardPair
  doubles: NardPair
  turns: NardPair
}

export const noNardStats = (): NardStats => ({ hits: [0, 0], doubles: [0, 0], turns: [0, 0] })

export function bumpNardStat(stats: NardStats, counter: keyof NardStats, side: NardSide, by = 1): NardStats {
  const [light, dark] = stats[counter]
  return { ...stats, [counter]: side === 0 ? [light + by, dark] : [light, dark + by] }
}
