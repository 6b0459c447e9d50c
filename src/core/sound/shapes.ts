import type { Mixer } from './engine'

export const randomBetween = (low: number, high: number): number => low + Math.random() * (high - low)

/** The volume of a sound over time. Times are in seconds from its start. */
interface Level {
  peak: number
  /** The end of the linear rise from silence. Without it, the sound starts at its peak. */
  rise?: number
  /** How long the peak lasts before the sound fades. */
  hold?: number
  length: number
}

/** A pitch in Hz, or a glide from one pitch to another within `by` seconds. */
interface Pitch {
  from: number
  to?: number
  by?: number
  /** The pitch to which it then glides until the end of the sound. */
  last?: number
}

export interface Tone extends Pitch, Level {
  wave: OscillatorType
  cents?: number
}

export interface Noise extends Pitch, Level {
  /** How narrow the frequency band around the pitch is. */
  q: number
  /** The start position in the shared noise, in seconds. By default, it is random. */
  offset?: number
}

function shapeLevel(ctx: BaseAudioContext, t: number, { peak, rise = 0, hold, length }: Level): GainNode {
  const level = new GainNode(ctx, { gain: 0 })
  level.gain.setValueAtTime(rise ? 0 : peak, t)
  if (rise) level.gain.linearRampToValueAtTime(peak, t + rise)
  if (hold) level.gain.setValueAtTime(peak, t + hold)
  level.gain.exponentialRampToValueAtTime(0.0001, t + length)
  return level
}

function shapePitch(frequency: AudioParam, t: number, { from, to, by = 0, last, length }: Pitch & Level): void {
  frequency.setValueAtTime(from, t)
  if (to) frequency.exponentialRampToValueAtTime(to, t + by)
  if (last) frequency.exponentialRampToValueAtTime(last, t + length)
}

/** Connects the source through the nodes, and disconnects them when it ends. */
export function connectNodes(source: AudioScheduledSourceNode, ...way: AudioNode[]): void {
  const nodes = [source, ...way]
  way.forEach((node, k) => {
    nodes[k]!.connect(node)
  })
  source.addEventListener('ended', () => {
    for (const node of nodes.slice(0, -1)) node.disconnect()
  })
}

export function startTone(ctx: BaseAudioContext, into: AudioNode, t: number, tone: Tone): OscillatorNode {
  const source = new OscillatorNode(ctx, { type: tone.wave, detune: tone.cents ?? 0 })
  shapePitch(source.frequency, t, tone)
  connectNodes(source, shapeLevel(ctx, t, tone), into)
  source.start(t)
  source.stop(t + tone.length + 0.02)
  return source
}

export function startNoise({ ctx, noise }: Mixer, into: AudioNode, t: number, shape: Noise): AudioBufferSourceNode {
  // Looped, because a voice that starts late in the noise would otherwise end early, with a click.
  const source = new AudioBufferSourceNode(ctx, { buffer: noise, loop: true })
  const band = new BiquadFilterNode(ctx, { type: 'bandpass', Q: shape.q })
  shapePitch(band.frequency, t, shape)
  connectNodes(source, band, shapeLevel(ctx, t, shape), into)
  source.start(t, shape.offset ?? randomBetween(0, 0.3))
  source.stop(t + shape.length + 0.02)
  return source
}
