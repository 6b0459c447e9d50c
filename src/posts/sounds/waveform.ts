import { loadOnce } from '#/lib/loadOnce'

const BARS = 48
/** Longer sounds have no waveform. */
const MAX_S = 200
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

/** Waveforms that are known without reading the sound, by address. */
const known = new Map<string, number[] | null>()

export const setSoundPeaks = (src: string, peaks: number[] | null): void => void known.set(src, peaks)

const readPeaks = loadOnce(async (src: string): Promise<number[] | null> => {
  const bytes = await (await fetch(src)).arrayBuffer()
  try {
    const sound = await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(bytes)
    return sound.duration > MAX_S ? null : peaksFromSamples(sound.getChannelData(0))
  } catch {
    return null
  }
})

/** Returns null if the sound has no waveform, and rejects if it can't be loaded. Each address is calculated once. */
export const waveformPeaks = async (src: string): Promise<number[] | null> => (known.has(src) ? known.get(src)! : readPeaks(src))
