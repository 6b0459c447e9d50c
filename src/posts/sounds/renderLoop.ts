import { clamp } from '#/lib/clamp'
import { type LoopRecipe, type LoopVoice, loopSeconds } from './loops'

export const RATE = 32_000
/** How long the last notes fade out. */
const TAIL_S = 0.7
const SILENCE = 0.0001

/** The frequency of a scale degree, in Hz. Degrees outside the scale continue in the neighbouring octaves. */
export function scaleFrequency(root: number, scale: readonly number[], degree: number): number {
  const octave = Math.floor(degree / scale.length)
  return root * 2 ** ((scale[degree - octave * scale.length]! + 12 * octave) / 12)
}

/** Mixes what sounds after the end into the beginning, so that the loop repeats seamlessly. */
export function loopSeamless(rendered: Float32Array, length: number): Float32Array<ArrayBuffer> {
  const loop = new Float32Array(length)
  loop.set(rendered.subarray(0, length))
  const tail = rendered.subarray(length, 2 * length)
  for (let k = 0; k < tail.length; k++) loop[k]! += tail[k]! * 0.9
  return loop
}

type Strike = (at: number, gain: number, place: number) => void

/** The instruments, all connected to the same filter. */
function createInstruments(context: OfflineAudioContext, { root, scale }: LoopRecipe, { degrees = [], tone = 100, octave = 0 }: LoopVoice) {
  const room = new BiquadFilterNode(context, { type: 'lowpass', frequency: 7200, Q: 0.4 })
  room.connect(new GainNode(context, { gain: 0.85 })).connect(context.destination)

  function connectWithEnvelope(source: AudioNode, at: number, peak: number, decay: number, attack = 0.004): void {
    const level = new GainNode(context, { gain: SILENCE })
    level.gain.setValueAtTime(SILENCE, at)
    level.gain.exponentialRampToValueAtTime(Math.max(0.0002, peak), at + attack)
    level.gain.exponentialRampToValueAtTime(SILENCE, at + attack + decay)
    source.connect(level).connect(room)
  }
  function playSource(source: AudioScheduledSourceNode, at: number, seconds: number): void {
    source.start(at)
    source.stop(at + seconds)
  }
  function playNoise(at: number, peak: number, decay: number, type: BiquadFilterType, frequency: number, Q: number): void {
    const source = new AudioBufferSourceNode(context, { buffer: noiseBuffer(), loop: true })
    connectWithEnvelope(source.connect(new BiquadFilterNode(context, { type, frequency, Q })), at, peak, decay)
    playSource(source, at, decay + 0.05)
  }
  /** A drum whose pitch falls. */
  function playDrum(at: number, from: number, to: number, fall: number, peak: number, decay: number, seconds: number): void {
    const source = new OscillatorNode(context, { frequency: from })
    source.frequency.setValueAtTime(from, at)
    source.frequency.exponentialRampToValueAtTime(to, at + fall)
    connectWithEnvelope(source, at, peak, decay, 0.002)
    playSource(source, at, seconds)
  }
  function playString(at: number, options: OscillatorOptions, peak: number, decay: number, attack: number, seconds: number): void {
    const source = new OscillatorNode(context, options)
    connectWithEnvelope(source, at, peak, decay, attack)
    playSource(source, at, seconds)
  }
  const degreeAt = (place: number) => degrees[place % degrees.length] ?? 0

  const strikes: Record<Exclude<LoopVoice['kind'], 'pad'>, Strike> = {
    kick: (at, gain) => playDrum(at, 120, 38, 0.11, 0.9 * gain, 0.3, 0.42),
    hat: (at, gain) => playNoise(at, 0.11 * gain, 0.045, 'highpass', 7800, 0.7),
    clap: (at, gain) => {
      playNoise(at, 0.22 * gain, 0.02, 'bandpass', 1500, 1.2)
      playNoise(at + 0.012, 0.2 * gain, 0.03, 'bandpass', 1900, 1.2)
      playNoise(at + 0.026, 0.3 * gain, 0.12, 'bandpass', 1350, 0.9)
    },
    tom: (at, gain) => {
      playDrum(at, 1.6 * tone, tone, 0.08, 0.6 * gain, 0.22, 0.32)
      playNoise(at, 0.1 * gain, 0.06, 'bandpass', 6 * tone, 0.8)
    },
    bass: (at, gain, place) => {
      const frequency = scaleFrequency(root / 2, scale, degreeAt(place))
      playString(at, { type: 'triangle', frequency }, 0.42 * gain, 0.34, 0.01, 0.46)
    },
    pluck: (at, gain, place) => {
      const frequency = scaleFrequency(root, scale, degreeAt(place)) * 2 ** octave
      playString(at, { type: 'triangle', frequency, detune: -6 }, 0.3 * gain, 0.5, 0.006, 0.62)
      playString(at, { type: 'sine', frequency, detune: 7 }, 0.22 * gain, 0.5, 0.006, 0.62)
    },
  }

  /** Fades in and out over the whole loop. */
  function pad(gain: number, length: number): void {
    for (const degree of degrees) {
      const frequency = scaleFrequency(root / 2, scale, degree)
      const source = new OscillatorNode(context, { type: 'sawtooth', frequency, detune: Math.random() * 14 - 7 })
      const level = new GainNode(context, { gain: SILENCE })
      level.gain.setValueAtTime(SILENCE, 0)
      level.gain.exponentialRampToValueAtTime(0.09 * gain, 1.4)
      level.gain.setValueAtTime(0.09 * gain, Math.max(1.5, length - 0.8))
      level.gain.exponentialRampToValueAtTime(SILENCE, length + 0.4)
      source
        .connect(new BiquadFilterNode(context, { type: 'lowpass', frequency: 900, Q: 3 }))
        .connect(level)
        .connect(room)
      playSource(source, 0, length + 0.5)
    }
  }
  return { strikes, pad }
}

let hissing: AudioBuffer | null = null
/** One second of white noise. */
function noiseBuffer(): AudioBuffer {
  if (hissing) return hissing
  hissing = new AudioBuffer({ length: RATE, sampleRate: RATE })
  const samples = hissing.getChannelData(0)
  for (let k = 0; k < RATE; k++) samples[k] = Math.random() * 2 - 1
  return hissing
}

/** Renders the samples of exactly one loop, faster than real time. */
export async function renderLoop(recipe: LoopRecipe): Promise<Float32Array<ArrayBuffer>> {
  const length = loopSeconds(recipe)
  const context = new OfflineAudioContext(1, Math.ceil((length + TAIL_S) * RATE), RATE)
  for (const voice of recipe.voices) {
    const { strikes, pad } = createInstruments(context, recipe, voice)
    const { kind, on = [], gain = 1 } = voice
    if (kind === 'pad') pad(gain, length)
    else for (const [place, step] of on.entries()) strikes[kind]((step * length) / recipe.steps, gain, place)
  }
  return loopSeamless((await context.startRendering()).getChannelData(0), Math.floor(length * RATE))
}

/** Encodes mono audio with 16 bits per sample. */
export function encodeWav(samples: Float32Array, rate = RATE): Blob {
  const view = new DataView(new ArrayBuffer(44 + 2 * samples.length))
  const writeText = (at: number, text: string) => {
    for (let k = 0; k < text.length; k++) view.setUint8(at + k, text.charCodeAt(k))
  }
  writeText(0, 'RIFF')
  view.setUint32(4, 36 + 2 * samples.length, true)
  writeText(8, 'WAVEfmt ')
  view.setUint32(16, 16, true)
  view.setUint16(20, 1, true)
  view.setUint16(22, 1, true)
  view.setUint32(24, rate, true)
  view.setUint32(28, rate * 2, true)
  view.setUint16(32, 2, true)
  view.setUint16(34, 16, true)
  writeText(36, 'data')
  view.setUint32(40, 2 * samples.length, true)
  samples.forEach((sample, k) => {
    const clamped = clamp(sample, -1, 1)
    view.setInt16(44 + 2 * k, clamped * (clamped < 0 ? 32_768 : 32_767), true)
  })
  return new Blob([view], { type: 'audio/wav' })
}
