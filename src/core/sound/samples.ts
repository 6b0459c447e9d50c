import { getPerfMode } from '#/core/device/perfMode'
import { whenIdle } from '#/lib/whenIdle'
import { whenUserIdle } from '#/lib/whenUserIdle'
import { getAudioContext, getMixer, isCrowdOn, onMixer, type SoundBus, takeVoice } from './engine'
import { connectNodes } from './shapes'
import { type SampleGroup, type SampleName, SOUND_SAMPLES } from './soundSamples'

/** Files are stored here until there is an audio context that can decode them. Failed ones aren't loaded again before the next start. */
const samples = new Map<SampleName, 'loading' | 'failed' | ArrayBuffer | AudioBuffer>()

export function getSample(name: SampleName): AudioBuffer | null {
  const sample = samples.get(name)
  return sample instanceof AudioBuffer ? sample : null
}

const readyListeners = new Set<(name: SampleName) => void>()
export const onSampleReady = (listener: (name: SampleName) => void) => readyListeners.add(listener)

async function decodeSample(name: SampleName): Promise<void> {
  const ctx = getAudioContext()
  const bytes = samples.get(name)
  if (!ctx || !(bytes instanceof ArrayBuffer)) return
  samples.set(name, 'loading')
  samples.set(name, await ctx.decodeAudioData(bytes))
  for (const listener of readyListeners) listener(name)
}

export async function loadSample(name: SampleName): Promise<void> {
  try {
    if (!samples.has(name)) {
      samples.set(name, 'loading')
      const reply = await fetch(SOUND_SAMPLES[name].file)
      if (!reply.ok) throw new Error(`${name}: ${reply.status}`)
      samples.set(name, await reply.arrayBuffer())
    }
    await decodeSample(name)
  } catch {
    samples.set(name, 'failed')
  }
}

onMixer(() => {
  for (const name of samples.keys()) void loadSample(name)
})

/** Without the crowd, its recordings aren't needed, and weak phones play no chant. */
const selectSamples = (groups: SampleGroup[]): SampleName[] =>
  (Object.keys(SOUND_SAMPLES) as SampleName[]).filter((name) => {
    const { group, bed } = SOUND_SAMPLES[name]
    return groups.includes(group) && (!bed || isCrowdOn()) && (name !== 'fb-chant' || getPerfMode() !== 'lite')
  })

export function preloadSoundGroups(groups: SampleGroup[]): void {
  for (const name of selectSamples(groups)) void loadSample(name)
  if (!hasWaves) whenUserIdle(prepareWaves)
}

let hasWaves = false
/** The first use of a waveform takes some 20 ms on a weak phone. These waveforms would first be used for a hit, while things move. */
function prepareWaves(): void {
  const ctx = getAudioContext()
  if (!ctx || hasWaves) return
  hasWaves = true
  for (const type of ['square', 'sawtooth'] as const) whenIdle(() => new OscillatorNode(ctx, { type }))
}

/**
 * The loading progress of the sounds, for a loading screen. Files that can't be decoded because there is no audio context count as ready,
 * for example while sound is off.
 */
export function soundPreloadProgress(groups: SampleGroup[]): { ready: number; total: number } {
  const names = selectSamples(groups)
  return { ready: names.filter((name) => samples.has(name) && samples.get(name) !== 'loading').length, total: names.length }
}

interface SampleOptions {
  /** The playback speed, which also changes the pitch. */
  rate?: number
  gain?: number
  bus?: SoundBus
}

/** Returns false if the recording isn't ready yet, so that the caller plays a replacement. */
export function playSample(name: SampleName, t: number, { rate = 1, gain = 1, bus = 'game' }: SampleOptions = {}): boolean {
  const mixer = getMixer()
  const buffer = mixer && getSample(name)
  if (!buffer) {
    void loadSample(name)
    return false
  }
  takeVoice(() => {
    const { ctx, buses } = mixer
    const sample = SOUND_SAMPLES[name]
    const { trim = 0, stop = buffer.duration, fade, lp } = sample
    const source = new AudioBufferSourceNode(ctx, { buffer, playbackRate: rate })
    const level = new GainNode(ctx, { gain: gain * sample.gain })
    const length = stop - trim
    if (fade) {
      level.gain.setValueAtTime(gain * sample.gain, t + length - fade)
      level.gain.linearRampToValueAtTime(0, t + length)
    }
    const filters = lp ? [new BiquadFilterNode(ctx, { type: 'lowpass', frequency: lp, Q: 0.5 })] : []
    connectNodes(source, level, ...filters, buses[bus])
    source.start(t, trim, length)
    return source
  })
  return true
}
