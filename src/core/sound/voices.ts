/*
 * Builds sounds from oscillators and filtered noise, without any recording. Each player does
 * nothing if there is no mixer. Otherwise it schedules its sources at `t` on the audio clock,
 * either as one voice through `takeVoice` or as several through `playLayers`. The sources get
 * their stop time when they start, and their nodes are disconnected when they end, so callers have
 * nothing to clean up.
 */
import { getPerfMode } from '#/core/device/perfMode'
import { clamp } from '#/lib/clamp'
import { getMixer, type Mixer, type SoundBus, takeVoice } from './engine'
import { connectNodes, randomBetween, startNoise, startTone, type Tone } from './shapes'

/**
 * A function, so that a layer's nodes are created only once it has a voice.
 */
type Layer = (into: AudioNode) => AudioScheduledSourceNode

/** Plays as many layers as there are free voices, all through one low-pass filter. */
function playLayers({ ctx, buses }: Mixer, bus: SoundBus, cutoff: number, Q: number, layers: Layer[]): AudioScheduledSourceNode[] {
  const filter = new BiquadFilterNode(ctx, { type: 'lowpass', frequency: cutoff, Q })
  filter.connect(buses[bus])
  // Layers ask for voices in order, so the first ones are the most likely to sound when few are
  // free.
  const sources = layers.map((layer) => takeVoice(() => layer(filter))).filter((source) => source !== null)
  let sounding = sources.length
  // Without a source, no `ended` event would ever disconnect the filter.
  if (!sounding) filter.disconnect()
  for (const source of sources)
    source.addEventListener('ended', () => {
      // `connectNodes` leaves the last node of its way connected, which is this shared filter. It
      // has to stay until the longest layer has ended.
      sounding--
      if (!sounding) filter.disconnect()
    })
  return sources
}

/** A short sine tone. */
export function playBlip(frequency: number, t: number, length = 0.08, peak = 0.05, bus: SoundBus = 'ui'): void {
  const mixer = getMixer()
  if (!mixer) return
  // The rise of 1.5 ms avoids the click of a sudden start.
  takeVoice(() => startTone(mixer.ctx, mixer.buses[bus], t, { wave: 'sine', from: frequency, peak, rise: 0.0015, length }))
}

export interface Knock {
  gain?: number
  /**
   * The length of the main tone in seconds. The body noise lasts 0.7 times as long, the low sine
   * 1.3 times.
   */
  decay?: number
  bus?: SoundBus
  /**
   * Detunes only the main tone, by hundredths of a semitone.
   */
  cents?: number
}

/** A knock on a small wooden body, the sound that the app's effects have in common. */
export function playKnock(frequency: number, t: number, { gain = 0.05, decay = 0.055, bus = 'game', cents }: Knock = {}): void {
  const mixer = getMixer()
  if (!mixer) return
  const { ctx } = mixer
  // Varies only the noise, so repeated knocks differ slightly but keep their pitch.
  const stray = randomBetween(0.94, 1.06)
  // At 220 Hz, 275 is raised to 320, and the variation then gives about 301 to 339 Hz.
  const body = clamp(frequency * 1.25, 320, 1600) * stray
  playLayers(mixer, bus, 2400, 0.7, [
    (into) => startNoise(mixer, into, t, { from: 1100 * stray, q: 0.9, peak: gain * 0.22, length: 0.004 }),
    (into) => startNoise(mixer, into, t, { from: body, q: 3.5, peak: gain * 0.34, rise: 0.003, length: decay * 0.7 }),
    (into) =>
      startTone(ctx, into, t, {
        wave: 'triangle',
        from: frequency * 1.55,
        to: frequency,
        by: 0.022,
        cents,
        peak: gain,
        rise: 0.002,
        length: decay,
      }),
    (into) => startTone(ctx, into, t, { wave: 'sine', from: frequency / 2, peak: gain * 0.55, rise: 0.004, length: decay * 1.3 }),
  ])
}

interface Impact {
  gain?: number
  /** A factor for all pitches of the hit. */
  scale?: number
  /**
   * Changes the volume of the two highest tones and the starting pitch of the noise.
   */
  bright?: number
}

/** A heavy hit. */
export function playImpact(t: number, { gain = 0.05, scale = 1, bright = 1 }: Impact = {}): void {
  const mixer = getMixer()
  if (!mixer) return
  // `fall` is the factor that the pitch reaches at the end of the tone: 40 Hz with 0.72 ends at
  // 28.8 Hz. Without it, the pitch stays.
  const tones: [wave: OscillatorType, frequency: number, length: number, level: number, fall?: number][] = [
    ['sine', 40, 0.2, 0.95, 0.72],
    ['square', 60, 0.11, 0.6],
    ['sawtooth', 120, 0.09, 0.45, 0.8],
    ['sawtooth', 800, 0.05, 0.26 * bright, 0.6],
    ['square', 1200, 0.028, 0.16 * bright],
  ]
  playLayers(mixer, 'stinger', 5000, 0.7, [
    ...tones.map(([wave, frequency, length, level, fall]): Layer => {
      const from = frequency * scale
      const tone: Tone = { wave, from, to: fall && from * fall, by: length, peak: gain * level, rise: 0.002, length }
      return (into) => startTone(mixer.ctx, into, t, tone)
    }),
    (into) => startNoise(mixer, into, t, { from: 1800 * bright, to: 500, by: 0.09, q: 0.9, peak: gain * 0.5, length: 0.09 }),
  ])
}

/** A rush of air that moves from one pitch to another. */
export function playNoiseSweep(t: number, length: number, from: number, to: number, peak = 0.03, bus: SoundBus = 'game'): void {
  const mixer = getMixer()
  if (!mixer) return
  // In lite mode the pitch stands still at the middle, so 400 to 2000 Hz becomes 1200. Otherwise
  // the target is at least 60 Hz, because an exponential ramp can't reach 0.
  const pitch = getPerfMode() === 'lite' ? { from: (from + to) / 2 } : { from, to: Math.max(60, to), by: length }
  // From 0.04 s on, the rise is 12 ms. Shorter sweeps use 30% of their length, so that the peak
  // comes before the end.
  const rise = Math.min(0.012, 0.3 * length)
  takeVoice(() => startNoise(mixer, mixer.buses[bus], t, { ...pitch, q: 1.2, peak, rise, length, offset: 0 }))
}

export function playGlide(from: number, to: number, t: number, length: number, peak = 0.035): void {
  const mixer = getMixer()
  if (!mixer) return
  // With a length of 0.2 s, the volume peaks at 0.14 s, the pitch arrives at 0.2 s and the sound
  // ends at 0.26 s.
  const tone: Tone = { wave: 'triangle', from, to, by: length, peak, rise: 0.7 * length, length: length + 0.06 }
  takeVoice(() => startTone(mixer.ctx, mixer.buses.stinger, t, tone))
}

/** The referee's whistle. */
export function playWhistle(t: number, length: number, peak: number): void {
  const mixer = getMixer()
  if (!mixer) return
  const { ctx } = mixer
  // Moves the pitch of the tones up and down 38 times a second, by 55 Hz each way: 2950 Hz swings
  // between 2895 and 3005.
  const pea = new OscillatorNode(ctx, { frequency: 38 })
  const depth = new GainNode(ctx, { gain: 55 })
  const tones: [wave: OscillatorType, frequency: number, level: number][] = [
    ['square', 2950, 1],
    ['square', 2965, 0.7],
    ['triangle', 1475, 0.25],
  ]
  const sources = playLayers(
    mixer,
    'stinger',
    5200,
    0.8,
    tones.map(([wave, from, level]) => (into) => {
      // The peak lasts until 0.04 s before `length`, so `length` must be more than 0.06 s for the
      // rise to end first.
      const source = startTone(ctx, into, t, { wave, from, peak: peak * level, rise: 0.02, hold: length - 0.04, length: length + 0.05 })
      depth.connect(source.frequency)
      return source
    }),
  )
  if (!sources.length) return
  connectNodes(pea, depth)
  pea.start(t)
  // The tones stop at `length` + 0.07 s, so the trill lasts until they have ended.
  pea.stop(t + length + 0.1)
}

/** The roar of a crowd, used if its recording is missing. */
export function playSwell(t: number, length: number, peak: number): void {
  const mixer = getMixer()
  if (!mixer) return
  // In a swell of 2 s, the volume peaks from 0.6 to 1.1 s, while the pitch is highest at 0.7 s and
  // then sinks to 700 Hz.
  const pitch = { from: 600, to: 1400, by: 0.35 * length, last: 700, q: 0.6 }
  takeVoice(() => startNoise(mixer, mixer.buses.game, t, { ...pitch, peak, rise: 0.3 * length, hold: 0.55 * length, length }))
}
