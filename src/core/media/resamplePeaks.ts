const LOWEST = 0.08

/** Converts a list of volumes to a number of bars, the loudest of which is 1. */
export function resamplePeaks(trace: readonly number[], bars: number): number[] {
  const averages = Array.from({ length: bars }, (_, k) => {
    const from = Math.floor((k * trace.length) / bars)
    const part = trace.slice(from, Math.max(from + 1, Math.floor(((k + 1) * trace.length) / bars)))
    return part.reduce((sum, level) => sum + level, 0) / (part.length || 1)
  })
  const loudest = Math.max(...averages)
  return averages.map((level) => Math.max(LOWEST, loudest > 0 ? level / loudest : 0))
}
