/*
 * Plays a stadium crowd: an endless murmur, a chant with drums, a swell during shots and a drum
 * roll. The murmur is a chain of overlapping grains from one recording, where the end of a grain
 * schedules another as long as its bed is the current one. Stopping fades the output and forgets
 * the bed or chant at once, so a new one can start while the old one fades. Chants and swells need
 * a crowd that was started and not stopped. Times are in seconds on the audio context's clock.
 */
import { getPerfMode } from '#/core/device/perfMode'
import { fadeOut, getMixer, isCrowdOn, isSoundOn, keepAwakeWhile, type Mixer, onCrowdStop } from './engine'
import { getSample, loadSample, onSampleReady } from './samples'
import { connectNodes, randomBetween, startNoise, startTone } from './shapes'
import { type SampleName, SOUND_SAMPLES } from './soundSamples'

/** The drum rhythm of a stand. */
export type TerraceStyle = 'home' | 'big' | 'clap' | 'horns'

interface Drum {
  /** The volume of each of the four beats. */
  bar: [number, number, number, number]
  /** In Hz. */
  from: number
  to: number
  decay: number
  /**
   * The pitch of the noise in the stroke. Above 1000 it also makes the noise louder and longer, as
   * for `clap`.
   */
  slap: number
  slapQ: number
  gain: number
  brass?: boolean
}

const DRUMS: Record<TerraceStyle, Drum> = {
  home: { bar: [1, 0.3, 1, 0.3], from: 150, to: 78, decay: 0.42, slap: 420, slapQ: 0.9, gain: 0.17 },
  big: { bar: [1, 0, 0.55, 0], from: 116, to: 54, decay: 0.72, slap: 260, slapQ: 0.7, gain: 0.26 },
  clap: { bar: [0.25, 1, 0.25, 1], from: 320, to: 260, decay: 0.09, slap: 1500, slapQ: 0.55, gain: 0.27 },
  horns: { bar: [1, 0, 0.7, 0], from: 233, to: 233, decay: 0.5, slap: 900, slapQ: 1.4, gain: 0.23, brass: true },
}

/** In seconds. The chant was sung at this tempo. */
const BEAT = 0.4075

let terrace: TerraceStyle = 'home'
export function setTerraceStyle(style: TerraceStyle): void {
  terrace = style
}
export const getTerraceStyle = (): TerraceStyle => terrace

/**
 * Returns the started sources, so that a caller can stop strokes that are still to come.
 */
function hitDrum(
  mixer: Mixer,
  into: AudioNode,
  t: number,
  style: TerraceStyle,
  level: number,
  accented: boolean,
): AudioScheduledSourceNode[] {
  const { from, to, decay, slap, slapQ, gain, brass } = DRUMS[style]
  const peak = gain * level
  // Silent beats, such as the second one of `big` with a volume of 0, create no nodes.
  if (peak <= 0.0005) return []
  let skin = into
  if (brass) {
    skin = new BiquadFilterNode(mixer.ctx, { type: 'lowpass', frequency: 1400, Q: 0.6 })
    skin.connect(into)
  }
  // Starts one tone at a multiple of the drum's pitch. For `home`, the second one falls from 300
  // to 156 Hz at 0.36 of the peak; an accented stroke lasts 0.42 and others 0.21.
  const startPartial = (times: number, share: number) =>
    startTone(mixer.ctx, skin, t, {
      wave: brass ? 'sawtooth' : 'sine',
      from: from * times,
      to: to * times,
      by: 0.08,
      peak: peak * share,
      rise: brass ? 0.035 : 0.004,
      length: accented ? decay : decay / 2,
    })
  const tones = [startPartial(1, 1), startPartial(2, 0.36)]
  // Both tones start together and have the same length, so the end of the first one is enough to
  // release the shared filter.
  if (skin !== into) tones[0]!.addEventListener('ended', () => skin.disconnect())
  const [share, length] = slap > 1000 ? [1.5, 0.09] : [0.5, 0.055]
  const slapped = startNoise(mixer, into, t, { from: slap, q: slapQ, peak: peak * share, length, offset: 0 })
  return [...tones, slapped]
}

/**
 * The beat number gives the time, the volume within the bar of four, and the accent on even beats.
 * Beat 6 falls at t + 2.445 s, takes bar[2] and is accented.
 */
function playDrums(mixer: Mixer, into: AudioNode, t: number, style: TerraceStyle, beats: number[], level = 1): AudioScheduledSourceNode[] {
  return beats.flatMap((beat) => hitDrum(mixer, into, t + BEAT * beat, style, level * DRUMS[style].bar[beat % 4]!, beat % 2 === 0))
}

/** The drums after a goal, with or without a crowd. */
export function terraceRoll(style: TerraceStyle, t: number): void {
  const mixer = getMixer()
  // Goes straight to the game bus and keeps no sources, so stopping the crowd doesn't cut it off.
  if (mixer) playDrums(mixer, mixer.buses.game, t, style, [0, 1, 2, 3, 4, 5], 1.35)
}

const lowPass = (ctx: AudioContext, name: SampleName, Q = 0.5) =>
  new BiquadFilterNode(ctx, { type: 'lowpass', frequency: SOUND_SAMPLES[name].lp, Q })

const isCrowdAudible = () => isSoundOn('game') && isCrowdOn()

interface Bed {
  out: GainNode
  head: AudioNode
  grains: Set<AudioBufferSourceNode>
  buffer: AudioBuffer
  /** The start time of the next grain. */
  next: number
}

/** The time in which one grain fades into the next. The fades have equal power, so that the crowd's volume stays constant. */
const CROSSFADE = 0.9
/**
 * A quarter of a sine wave from 0 to 1. Reversed it is the cosine, so the squares of both fades
 * add up to 1 at each of the 32 points.
 */
const rising = Float32Array.from({ length: 32 }, (_, k) => Math.sin(((k / 31) * Math.PI) / 2))
const falling = rising.toReversed()

/**
 * Remembers the request while the recording is still loading, when there is no bed yet.
 */
let wanted = false
let bed: Bed | null = null

/** A few seconds from a random position in the recording. When a grain ends, it adds the next but one, so two are always scheduled. */
function addGrain(to: Bed, ctx: AudioContext): void {
  const length = randomBetween(2.6, 4.2)
  const rate = randomBetween(0.96, 1.04)
  // If the previous grain's end was reported late, `next` may already have passed, so the start is
  // moved to just after now.
  const start = Math.max(to.next, ctx.currentTime + 0.02)
  const source = new AudioBufferSourceNode(ctx, { buffer: to.buffer, playbackRate: rate })
  const level = new GainNode(ctx, { gain: 0 })
  level.gain.setValueCurveAtTime(rising, start, CROSSFADE)
  // The two curves mustn't overlap, or the browser throws. The shortest grain, 2.6 s, leaves room
  // for both fades of 0.9 s.
  level.gain.setValueCurveAtTime(falling, start + length - CROSSFADE, CROSSFADE)
  connectNodes(source, level, to.head)
  // At a higher rate a grain uses more of the recording: 4.2 s at 1.04 takes 4.368 s. The latest
  // offset leaves room for that, and is 0 if the recording is too short.
  source.start(start, randomBetween(0, Math.max(0, to.buffer.duration - length * rate - 0.05)))
  source.stop(start + length + 0.02)
  // A grain that starts at 10 and lasts 3 s puts the next one at 12.1.
  to.next = start + length - CROSSFADE
  to.grains.add(source)
  source.addEventListener('ended', () => {
    to.grains.delete(source)
    // After a stop, `bed` is null or a newer one, so the old chain ends here, and its last grain
    // disconnects the output.
    if (to === bed) addGrain(to, ctx)
    else if (!to.grains.size) to.out.disconnect()
  })
}

function openBed(fade: number): void {
  const mixer = getMixer()
  const buffer = mixer && getSample('fb-crowd')
  // Both startCrowdBed and the loading callback come here, so an existing bed is left as it is.
  if (!buffer || bed) return
  const { ctx, buses } = mixer
  const now = ctx.currentTime
  const out = new GainNode(ctx)
  out.gain.setValueAtTime(0, now)
  out.gain.linearRampToValueAtTime(SOUND_SAMPLES['fb-crowd'].gain, now + fade)
  const head = lowPass(ctx, 'fb-crowd')
  head.connect(out).connect(buses.game)
  bed = { out, head, grains: new Set(), buffer, next: now }
  // The first call moves `next`, so the second grain follows the first with the usual overlap.
  addGrain(bed, ctx)
  addGrain(bed, ctx)
}

/** Plays the murmur of the crowd until it is stopped. If its recording loads later, it starts then. */
export function startCrowdBed(fade = 3): void {
  // Returns before `wanted` is set, so a recording that loads later can't start a crowd that was
  // off.
  if (!isCrowdAudible()) return
  wanted = true
  openBed(fade)
  void loadSample('fb-crowd')
  if (getPerfMode() !== 'lite') void loadSample('fb-chant')
}

onSampleReady((name) => {
  if (name === 'fb-crowd' && wanted) openBed(1.5)
})

/** Fades the volume out, then stops the sources. */
function fadeAway(out: GainNode, sources: Iterable<AudioScheduledSourceNode>, fade: number): void {
  fadeOut(out, fade)
  // This replaces the stop time set earlier. A drum stroke that would start after the new time
  // never sounds.
  for (const source of sources) source.stop(out.context.currentTime + fade + 0.05)
}

export function stopCrowdBed(fade = 0.8): void {
  // Cleared even without a bed, so that a recording still loading doesn't start the murmur.
  wanted = false
  stopChant(Math.min(fade, 0.5))
  if (!bed) return
  fadeAway(bed.out, bed.grains, fade)
  // This tells the grains that are still fading not to add new ones.
  bed = null
}
onCrowdStop(stopCrowdBed)

let chant: { out: GainNode; sources: AudioScheduledSourceNode[] } | null = null
keepAwakeWhile(() => Boolean(bed ?? chant))

/** The crowd sings for `seconds`, accompanied by the drums of its stand. */
export function playChant(seconds = 16): void {
  const mixer = getMixer()
  if (!mixer || !isCrowdAudible() || getPerfMode() === 'lite' || chant || !wanted) return
  const buffer = getSample('fb-chant')
  // This chant is skipped, not delayed: once loaded, the recording serves a later call.
  if (!buffer) {
    void loadSample('fb-chant')
    return
  }
  const { ctx, buses } = mixer
  const { gain } = SOUND_SAMPLES['fb-chant']
  const start = ctx.currentTime + 0.05
  const out = new GainNode(ctx)
  out.connect(buses.game)

  const voices = new AudioBufferSourceNode(ctx, { buffer, loop: true })
  const level = new GainNode(ctx, { gain: 0 })
  level.gain.setValueAtTime(0, start)
  level.gain.linearRampToValueAtTime(gain, start + 2.4)
  // With 16 s, the singing is at full volume from 2.4 to 12.8 s and silent at 16. `seconds` must
  // exceed 5.6, or the fades would get out of order.
  level.gain.setValueAtTime(gain, start + seconds - 3.2)
  level.gain.linearRampToValueAtTime(0, start + seconds)
  connectNodes(voices, lowPass(ctx, 'fb-chant'), level, out)
  // Begins at the start or 12 beats in, which is 4.89 s. Either is a whole number of four-beat
  // bars, so the drums stay in step.
  voices.start(start, Math.random() < 0.5 ? 0 : 12 * BEAT)
  voices.stop(start + seconds + 0.05)

  // For 16 s, 12.8 / 0.4075 gives 31 beats, numbered 0 to 30. The first two are dropped while the
  // voices come in, and the last falls at about 12.2 s, before they fade.
  const beats = Array.from({ length: Math.floor((seconds - 3.2) / BEAT) }, (_, beat) => beat).slice(2)
  // The drums bypass `level`, so the singers' fades don't touch them; fading `out` silences both.
  const singing = { out, sources: [voices, ...playDrums(mixer, out, start, terrace, beats)] }
  chant = singing
  voices.addEventListener('ended', () => {
    out.disconnect()
    // A stopped chant ends only after its fade, when another may already be playing and mustn't be
    // cleared.
    if (chant === singing) chant = null
  })
}

export function stopChant(fade = 0.5): void {
  if (!chant) return
  fadeAway(chant.out, chant.sources, fade)
  chant = null
}

/** The crowd gets louder while a shot flies. */
export function crowdSwell(seconds: number): void {
  const mixer = getMixer()
  const buffer = mixer && getSample('fb-crowd')
  if (!buffer || !isCrowdAudible() || !wanted || seconds < 0.25) return
  const { ctx, buses } = mixer
  const start = ctx.currentTime + 0.01
  const end = start + seconds
  const source = new AudioBufferSourceNode(ctx, { buffer })
  source.playbackRate.setValueAtTime(0.97, start)
  source.playbackRate.linearRampToValueAtTime(1.08, end)
  const filter = lowPass(ctx, 'fb-crowd', 0.7)
  filter.frequency.setValueAtTime(600, start)
  filter.frequency.exponentialRampToValueAtTime(3200, end)
  const level = new GainNode(ctx, { gain: 0 })
  // An exponential ramp can't start from 0, so it begins at a tiny value.
  level.gain.setValueAtTime(0.0001, start)
  level.gain.exponentialRampToValueAtTime(3.5 * SOUND_SAMPLES['fb-crowd'].gain, end)
  // Falls with a time constant of 0.1 s, so the volume is close to nothing when the source stops
  // about 0.7 s later.
  level.gain.setTargetAtTime(0.0001, end + 0.02, 0.1)
  connectNodes(source, filter, level, buses.game)
  // Leaves room for the rising rate and the tail after the shot. For 1 s, the offset stays at
  // least 2.1 s before the recording's end, if it is that long.
  source.start(start, randomBetween(0, Math.max(0, buffer.duration - 1.1 * seconds - 1)))
  source.stop(end + 0.7)
}
