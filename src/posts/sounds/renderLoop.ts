import { type LoopRecipe, type LoopVoice, loopSeconds } from './loops'

const RATE = 32_000
/** The last notes ring on for so long. */
const TAIL_S = 0.7
const SILENCE = 0.0001

/** A degree of a scale in Hz. The scale goes on in both directions. */
export function scaleFrequency(root: number, scale: readonly number[], degree: number): number {
  const octave = Math.floor(degree / scale.length)
  const offset = scale[degree - octave * scale.length]!
  return root * 2 ** ((offset + 12 * octave) / 12)
}

interface Envelope {
  peak: number
  decay: number
  attack?: number
}

/** The instruments of a loop, all in one room. */
function band(context: OfflineAudioContext) {
  const room = new BiquadFilterNode(context, { type: 'lowpass', frequency: 7200, Q: 0.4 })
  room.connect(new GainNode(context, { gain: 0.85 })).connect(context.destination)
  const noise = new AudioBuffer({ length: RATE, sampleRate: RATE })
  noise.copyToChannel(
    Float32Array.from({ length: RATE }, () => Math.random() * 2 - 1),
    0,
  )

  function shape(source: AudioNode, t: number, { peak, decay, attack = 0.004 }: Envelope): void {
    const { gain } = source.connect(new GainNode(context, { gain: 0 })) as GainNode
    gain.setValueAtTime(SILENCE, t)
    gain.exponentialRampToValueAtTime(Math.max(0.0002, peak), t + attack)
    gain.exponentialRampToValueAtTime(SILENCE, t + attack + decay)
    ;(source as AudioNode & { end?: AudioNode }).end = undefined
  }

  return { room, noise, shape }
}

export { RATE, TAIL_S, type LoopVoice, type LoopRecipe, loopSeconds, band }
