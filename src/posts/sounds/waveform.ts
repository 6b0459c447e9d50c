const BARS = 48
/** Longer sounds have no waveform. */
const LONGEST_S = 200
const QUIETEST = 0.06

/** The loudness of each part of a sound, relative to the loudest part. */
export function peaksFromSamples(samples: Float32Array, bars = BARS): number[] {
  const size = Math.max(1, Math.floor(samples.length / bars))
  const levels = Array.from({ length: bars }, (_, bar) => {
    let sum = 0
    let count = 0
    for (let k = bar * size; k < Math.min(samples.length, (bar + 1) * size); k += 16) {
      sum += samples[k]! ** 2
      count++
    }
    return count ? Math.sqrt(sum / count) : 0
  })
  const most = Math.max(...levels)
  return levels.map((level) => (most ? Math.max(QUIETEST, level / most) : QUIETEST))
}

/** Waveforms by address, including those that are still being calculated. */
const known = new Map<string, Promise<number[] | null>>()

export const setSoundPeaks = (src: string, peaks: number[] | null): void => void known.set(src, Promise.resolve(peaks))

async function read(src: string): Promise<number[] | null> {
  try {
    const bytes = await (await fetch(src)).arrayBuffer()
    const sound = await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(bytes)
    return sound.duration > LONGEST_S ? null : peaksFromSamples(sound.getChannelData(0))
  } catch {
    return null
  }
}

/** Returns null if there is no waveform, also on later calls. Each address is calculated once. */
export function waveformPeaks(src: string): Promise<number[] | null> {
  const peaks = known.get(src) ?? read(src)
  known.set(src, peaks)
  return peaks
}
