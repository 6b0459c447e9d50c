import { clamp } from '#/lib/clamp'

/** A separate context, because the one for the app's sounds is suspended while they are off. It is suspended between recordings. */
let context: AudioContext | null = null

export interface LevelMeter {
  /** The current smoothed volume, from 0 to 1. */
  read: () => number
  close: () => void
}

/** Measures a microphone without playing it. */
export function openLevelMeter(stream: MediaStream): LevelMeter {
  if (!context || context.state === 'closed') context = new AudioContext()
  const audioContext = context
  audioContext.resume().catch(() => {})
  const source = audioContext.createMediaStreamSource(stream)
  const analyser = new AnalyserNode(audioContext, { fftSize: 256 })
  source.connect(analyser)
  const samples = new Float32Array(analyser.fftSize)
  let level = 0
  return {
    read: () => {
      analyser.getFloatTimeDomainData(samples)
      const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length
      const decibels = 20 * Math.log10(Math.sqrt(power) + 1e-7)
      level = 0.72 * level + 0.28 * clamp((decibels + 60) / 45, 0, 1)
      return level
    },
    close: () => {
      source.disconnect()
      audioContext.suspend().catch(() => {})
    },
  }
}
