/*
 * Synthesizes the chess sounds with Web Audio, without audio files. A cue in `CUES` is a list of
 * knocks and tones; `playChessSound` checks that sound may be heard, looks the cue up and
 * schedules its parts against one common start time. Each part builds its own sources, which run
 * through a gain envelope into the shared output and stop by themselves. Between calls, only the
 * noise buffer and the time of the last clock warning are kept.
 */
import { getAudioOut, isSoundOn } from '#/core/sound/engine'
import { useChessStore } from './chessSettingsStore'

/**
 * Reused for later clicks, and generated again only if the context has another sample rate.
 */
let noise: AudioBuffer | null = null

/** Half a second of noise, generated from a fixed seed. */
function chessNoiseBuffer(ctx: AudioContext): AudioBuffer {
  if (noise?.sampleRate === ctx.sampleRate) return noise
  noise = ctx.createBuffer(1, Math.floor(0.5 * ctx.sampleRate), ctx.sampleRate)
  const samples = noise.getChannelData(0)
  let state = 7
  for (let i = 0; i < samples.length; i++) {
    // The state stays between 1 and 2,147,483,646, and the products are small enough to be exact
    // in a double. The first step gives 7 × 16,807 = 117,649, which becomes a sample of about
    // -0.9999.
    state = (state * 16_807) % 2_147_483_647
    samples[i] = (state / 2_147_483_647) * 2 - 1
  }
  return noise
}

/** Times in seconds. Starts and ends slightly above zero, because exponential ramps can't reach it. */
function envelopeGain(ctx: AudioContext, out: AudioNode, peak: number, attack: number, release: number, at: number): GainNode {
  const gain = ctx.createGain()
  gain.gain.setValueAtTime(0.0001, at)
  gain.gain.exponentialRampToValueAtTime(peak, at + attack)
  gain.gain.exponentialRampToValueAtTime(0.0001, at + attack + release)
  gain.connect(out)
  return gain
}

interface Tone {
  /** Seconds after the cue's start. */
  at?: number
  hz: number
  peak: number
  release: number
  wave?: OscillatorType
}

const TONE_ATTACK = 0.01
function playTone(ctx: AudioContext, out: AudioNode, start: number, { at = 0, hz, peak, release, wave = 'sine' }: Tone): void {
  const from = start + at
  const source = ctx.createOscillator()
  source.type = wave
  source.frequency.setValueAtTime(hz, from)
  source.connect(envelopeGain(ctx, out, peak, TONE_ATTACK, release, from))
  source.start(from)
  // Stops 0.05 s after the envelope's end, so that the cut isn't heard. The `low` tone, with a
  // release of 0.05 s, runs for 0.11 s.
  source.stop(from + TONE_ATTACK + release + 0.05)
}

/** A wooden piece on a wooden board: a low tone and a click. */
interface Knock {
  at?: number
  f: number
  peak: number
  len: number
  click: number
  q?: number
}

function playKnock(ctx: AudioContext, out: AudioNode, start: number, { at = 0, f, peak, len, click, q = 1.4 }: Knock): void {
  const from = start + at
  const body = ctx.createOscillator()
  // The pitch falls to `f` within 30 ms: a move's 190 Hz starts at 304 Hz.
  body.frequency.setValueAtTime(f * 1.6, from)
  body.frequency.exponentialRampToValueAtTime(f, from + 0.03)
  body.connect(envelopeGain(ctx, out, peak, 0.002, len, from))
  body.start(from)
  body.stop(from + len + 0.05)

  const tick = ctx.createBufferSource()
  tick.buffer = chessNoiseBuffer(ctx)
  // The random centre from 1800 to 2300 Hz and the random part of the noise make repeated knocks
  // sound slightly different.
  const band = new BiquadFilterNode(ctx, { type: 'bandpass', frequency: 1800 + Math.random() * 500, Q: q })
  tick.connect(band)
  band.connect(envelopeGain(ctx, out, click, 0.001, 0.035, from))
  // Starts less than 0.3 s into the half second of noise, so the 0.06 s that are played never
  // reach its end. The envelope is over after 0.036 s.
  tick.start(from, Math.random() * 0.3, 0.06)
}

interface Cue {
  knocks?: readonly Knock[]
  tones?: readonly Tone[]
}

/** A sequence of equal notes. */
const noteSequence = (wave: OscillatorType, gap: number, peak: number, release: number, hz: readonly number[], from = 0): Tone[] =>
  hz.map((note, i) => ({ at: from + i * gap, hz: note, peak, release, wave }))

/**
 * `satisfies` checks the entries but keeps their names, from which `ChessCue` is derived.
 */
const CUES = {
  move: { knocks: [{ f: 190, peak: 0.32, len: 0.09, click: 0.16 }] },
  select: { knocks: [{ f: 260, peak: 0.08, len: 0.04, click: 0.05 }] },
  capture: {
    knocks: [
      { f: 210, peak: 0.34, len: 0.08, click: 0.26, q: 2 },
      { at: 0.055, f: 170, peak: 0.22, len: 0.1, click: 0.14 },
    ],
  },
  castle: {
    knocks: [
      { f: 190, peak: 0.3, len: 0.08, click: 0.15 },
      { at: 0.11, f: 175, peak: 0.28, len: 0.09, click: 0.14 },
    ],
  },
  promote: {
    knocks: [{ f: 190, peak: 0.3, len: 0.08, click: 0.15 }],
    tones: [
      { at: 0.06, hz: 784, peak: 0.07, release: 0.25 },
      { at: 0.12, hz: 1175, peak: 0.06, release: 0.35 },
    ],
  },
  check: {
    knocks: [{ f: 200, peak: 0.3, len: 0.08, click: 0.16 }],
    tones: [
      { at: 0.04, hz: 988, peak: 0.09, release: 0.14, wave: 'triangle' },
      { at: 0.16, hz: 1319, peak: 0.08, release: 0.2, wave: 'triangle' },
    ],
  },
  mate: {
    knocks: [{ f: 120, peak: 0.4, len: 0.3, click: 0.2 }],
    tones: noteSequence('triangle', 0.07, 0.07, 1.6, [220, 277.2, 329.6, 440], 0.35),
  },
  win: { tones: noteSequence('triangle', 0.09, 0.06, 0.9, [523.3, 659.3, 784, 1046.5]) },
  lose: { tones: noteSequence('sine', 0.14, 0.06, 0.8, [392, 311.1, 261.6]) },
  draw: { tones: noteSequence('sine', 0.12, 0.06, 0.8, [392, 493.9]) },
  start: {
    tones: [
      { hz: 523.3, peak: 0.05, release: 0.4, wave: 'triangle' },
      { at: 0.1, hz: 784, peak: 0.05, release: 0.5, wave: 'triangle' },
    ],
  },
  low: { tones: [{ hz: 1568, peak: 0.05, release: 0.05, wave: 'square' }] },
  illegal: { tones: [{ hz: 160, peak: 0.06, release: 0.12 }] },
} satisfies Record<string, Cue>

type ChessCue = keyof typeof CUES

/** Minimum time in ms between two warnings, because two screens may show the same clock. */
const LOW_GAP = 850
let lastLowCueAt = 0

export function playChessSound(name: ChessCue): void {
  // Sounds of a hidden page would all be heard when the user returns.
  if (!useChessStore.getState().sound || !isSoundOn('game') || document.hidden) return
  const audio = getAudioOut()
  if (!audio) return
  if (name === 'low') {
    const now = performance.now()
    // Only a warning that gets past this check moves the mark. With calls at 5000, 5600 and 5900
    // ms, the second is dropped and the third plays, 900 ms after the first.
    if (now - lastLowCueAt < LOW_GAP) return
    lastLowCueAt = now
  }
  const { ctx, out } = audio
  // Slightly ahead of the audio clock, so that the first envelope values aren't already in the
  // past.
  const start = ctx.currentTime + 0.005
  const { knocks = [], tones = [] }: Cue = CUES[name]
  for (const knock of knocks) playKnock(ctx, out, start, knock)
  for (const tone of tones) playTone(ctx, out, start, tone)
}
