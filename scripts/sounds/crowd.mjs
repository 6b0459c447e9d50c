// Simulates a crowd as individual people, each with their own voice, pitch, timing and place in the stadium.
import { curve, filter, mix, noise, peakOf, RATE, randomFrom, room, samplesIn, times } from './dsp.mjs'

/** Formants of the vowels. */
const VOWELS = {
  a: [760, 1250, 2600, 3500, 4500],
  o: [470, 860, 2500, 3400, 4450],
  u: [330, 760, 2350, 3300, 4400],
  e: [520, 1750, 2550, 3500, 4500],
  i: [310, 2150, 2900, 3600, 4600],
}

/** Voices are simulated at a quarter of the sample rate. Five formants fill that range, and a distant crowd has no higher frequencies. */
const STEP = 4
const RATE_OF_VOICES = RATE / STEP

/**
 * One voice. `pitch` and `strength` are functions of time; `mouth` returns the vowel at a time; `size` above 1 is a smaller head; `effort`
 * goes from 0 (speaking) to 1 (shouting).
 */
function voice(seconds, { pitch, strength, mouth, size = 1, effort = 0.5, random }) {
  const out = new Float64Array(samplesIn(seconds))
  const tilt = 0.45 + 0.5 * effort
  const mouthParts = VOWELS.a.map(() => ({ gain: 0, pull: 0, loss: 0, last: 0, before: 0 }))
  const shake = { depth: 0.004 + random() * 0.01, speed: 4.2 + random() * 2, at: random() * 6 }
  let [phase, soft, drift, formants, last] = [random(), 0, 0, null, 0]
  for (let k = 0; k * STEP < out.length; k++) {
    const t = k / RATE_OF_VOICES
    if (k % 6 === 0) {
      drift = drift * 0.99 + (random() - 0.5) * 0.003
      const target = VOWELS[mouth(t)]
      formants = target.map((value, n) => (formants ? formants[n] + (value * size - formants[n]) * 0.035 : value * size))
      formants.forEach((value, n) => {
        const width = (70 + 40 * n) * (1 + effort)
        const radius = Math.exp((-Math.PI * width) / RATE_OF_VOICES)
        const part = mouthParts[n]
        part.pull = 2 * radius * Math.cos((2 * Math.PI * value) / RATE_OF_VOICES)
        part.loss = radius * radius
        part.gain = 1 - part.pull + part.loss
      })
    }
    const step = (pitch(t) * (1 + drift + shake.depth * Math.sin(2 * Math.PI * shake.speed * t + shake.at))) / RATE_OF_VOICES
    phase += step
    if (phase >= 1) phase -= 1
    // A sawtooth whose jump is smoothed over two samples, to avoid aliasing.
    let saw = 1 - 2 * phase
    if (phase < step) saw -= (1 - phase / step) ** 2
    else if (phase > 1 - step) saw += (1 - (1 - phase) / step) ** 2
    soft += (saw - soft) * tilt
    let value = soft + (random() - 0.5) * (0.12 + 0.14 * effort)
    for (const part of mouthParts) {
      value = part.gain * value + part.pull * part.last - part.loss * part.before
      part.before = part.last
      part.last = value
    }
    value *= strength(t)
    for (let i = 0; i < STEP && k * STEP + i < out.length; i++) out[k * STEP + i] = last + ((value - last) * (i + 1)) / STEP
    last = value
  }
  return out
}

/** Removes the steps of the lower sample rate. */
const smooth = (sound) => filter('low', filter('low', sound, 4800), 5200)

/** Normalises each voice, so that none is much louder than the others. */
const even = (sound) => {
  const power = Math.sqrt(sound.reduce((sum, value) => sum + value * value, 0) / sound.length)
  return power ? times(sound, 1 / power) : sound
}

const STADIUM = { ring: 1.7, wet: 0.75, dark: 3600, early: 0.03, seed: 17 }

/** Adds the stadium's reverberation. In a loop, it continues at the beginning. */
export function stadium(sound, { loop = false, wet = STADIUM.wet } = {}) {
  const heard = room(sound, { ...STADIUM, wet })
  return loop ? mix(sound.length / RATE, [[heard]], { loop }) : heard
}

/** Two of three people have a low voice and a larger head. */
function person(random) {
  const low = random() < 0.68
  return { low, size: (low ? 0.95 : 1.12) + random() * 0.12 }
}

/** A shout by all, each slightly early or late. `bend` changes the pitch, `swell` the volume. */
export function shout(seconds, { people, bend, swell, vowels, effort = 0.8, spread = 0.12, seed }) {
  const random = randomFrom(seed)
  const parts = Array.from({ length: people }, () => {
    const { low, size } = person(random)
    const base = (low ? 175 : 290) * 2 ** ((random() - 0.5) * 0.9)
    const late = random() ** 1.5 * spread
    const stretch = 0.85 + random() * 0.3
    const near = 0.35 + random() ** 3 * 0.9
    const sound = voice(seconds - late, {
      pitch: (t) => base * bend(t / stretch),
      strength: (t) => swell(t / stretch) * (1 + 0.15 * Math.sin(t * (5 + near * 4) + base)),
      mouth: (t) => vowels(t / stretch),
      size,
      effort: effort * (0.75 + random() * 0.35),
      random,
    })
    return [even(sound), late, near]
  })
  return smooth(mix(seconds, parts))
}

/** One pair of hands, cupped or flat. */
function clap(random) {
  const body = 750 + random() * 1500
  const hit = times(noise(0.035, random), (t) => Math.min(1, t / 0.0012) * Math.exp(-t / 0.006))
  return filter('band', hit, body, 1.6 + random())
}

/** People clap at their own pace, 3 to 5 times per second. */
export function clapping(seconds, { people, swell, seed, loop = false }) {
  const random = randomFrom(seed)
  const parts = []
  for (let k = 0; k < people; k++) {
    const hands = clap(random)
    const pace = 0.2 + random() * 0.12
    const near = 0.25 + random() ** 3
    for (let t = random() * pace; t < seconds; t += pace * (0.94 + random() * 0.12)) parts.push([hands, t, near * swell(t)])
  }
  return mix(seconds, parts, { loop })
}

/** Everybody claps once, nearly together. */
export function clapTogether(people, seed) {
  const random = randomFrom(seed)
  return mix(
    0.12,
    Array.from({ length: people }, () => [clap(random), (random() + random()) * 0.02, 0.3 + random()]),
  )
}

/** People talking at the same time: words of two to six syllables, pauses, and occasional calls. */
export function murmur(seconds, { people, seed }) {
  const random = randomFrom(seed)
  const parts = []
  for (let k = 0; k < people; k++) {
    const { low, size } = person(random)
    const base = (low ? 118 : 205) * 2 ** ((random() - 0.5) * 0.6)
    const near = 0.15 + 1.5 * random() ** 6
    let t = random() * 2
    while (t < seconds) {
      const called = random() < 0.07
      const syllables = Array.from({ length: called ? 1 : 2 + Math.floor(random() * 5) }, () => 'aoueiaoe'[Math.floor(random() * 8)])
      const pace = called ? 0.5 + random() * 0.4 : 0.13 + random() * 0.09
      const length = syllables.length * pace
      const high = called ? 1.7 : 1 + random() * 0.25
      const sound = voice(length, {
        pitch: (at) => base * high * (1.08 - (0.2 * at) / length),
        strength: (at) => Math.sin(Math.PI * Math.min(1, at / length)) ** 0.5 * (0.25 + 0.75 * Math.sin((Math.PI * (at % pace)) / pace)),
        mouth: (at) => syllables[Math.min(syllables.length - 1, Math.floor(at / pace))],
        size,
        effort: called ? 0.8 : 0.35,
        random,
      })
      parts.push([even(sound), t, near * (called ? 0.8 : 1)])
      t += length + random() ** 2 * 1.6
    }
  }
  return smooth(mix(seconds, parts, { loop: true }))
}

/** A singing crowd: `tune` is a list of `[beat, beats, pitch, vowel]`. Each person sings in their octave and slightly out of tune. */
export function choir(seconds, { people, tune, beat, seed }) {
  const random = randomFrom(seed)
  const parts = []
  for (let k = 0; k < people; k++) {
    const { low, size } = person(random)
    const octave = low ? 0.5 : 1
    const off = 2 ** (((random() + random() - 1) * 0.7) / 12)
    const late = random() * 0.05
    const near = 0.3 + random() ** 3
    for (const [at, beats, pitch, vowel] of tune) {
      const length = beats * beat * (0.9 + random() * 0.08)
      const sound = voice(length + 0.06, {
        pitch: curve([0, pitch * octave * off * 0.94], [0.07, pitch * octave * off], [length, pitch * octave * off * 0.985]),
        strength: curve([0, 0], [0.05, 1], [length * 0.7, 0.85], [length + 0.05, 0]),
        mouth: () => vowel,
        size,
        effort: 0.65,
        random,
      })
      parts.push([times(sound, 1 / (peakOf(sound) || 1)), at * beat + late + random() * 0.02, near])
    }
  }
  return smooth(mix(seconds, parts, { loop: true }))
}
