// Signal processing for all sounds. A sound is a Float64Array of samples at RATE; times are in seconds, pitches in Hz.
export const RATE = 48_000

export const samplesIn = (seconds) => Math.round(seconds * RATE)
export const silence = (seconds) => new Float64Array(samplesIn(seconds))
export const fill = (seconds, at) => silence(seconds).map((_, k) => at(k / RATE))

/** Seeded random numbers from 0 to 1. */
export function randomFrom(seed) {
  let state = seed >>> 0
  return () => {
    state = (state + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** Mixes sounds: `[sound, at, gain]`. Anything after the end is cut off, or continues at the start of a loop. */
export function mix(seconds, parts, { loop = false } = {}) {
  const out = silence(seconds)
  for (const [sound, at = 0, gain = 1] of parts) {
    const start = samplesIn(at)
    const end = loop ? sound.length : Math.min(sound.length, out.length - start)
    for (let k = 0; k < end; k++) out[(start + k) % out.length] += sound[k] * gain
  }
  return out
}

export const times = (sound, gain) => sound.map((value, k) => value * (typeof gain === 'function' ? gain(k / RATE) : gain))

/** A smooth curve through points `[time, value]`. */
export function curve(...points) {
  return (t) => {
    const next = points.findIndex(([time]) => time > t)
    if (next < 0) return points.at(-1)[1]
    if (next === 0) return points[0][1]
    const [[from, a], [to, b]] = [points[next - 1], points[next]]
    return a + (b - a) * (0.5 - 0.5 * Math.cos((Math.PI * (t - from)) / (to - from)))
  }
}

/** A filter with a variable cut-off frequency: `low`, `high` or `band` (with gain 1 at its centre). */
export function filter(kind, sound, cutoff, q = 0.7) {
  const out = new Float64Array(sound.length)
  const moving = typeof cutoff === 'function'
  let g = Math.tan((Math.PI * (moving ? cutoff(0) : cutoff)) / RATE)
  let a = 0
  let b = 0
  for (let k = 0; k < sound.length; k++) {
    if (moving && k % 16 === 0) g = Math.tan((Math.PI * Math.min(cutoff(k / RATE), RATE * 0.45)) / RATE)
    const high = (sound[k] - (g + 1 / q) * a - b) / (1 + g * (g + 1 / q))
    const band = g * high + a
    const low = g * band + b
    a = g * high + band
    b = g * band + low
    out[k] = kind === 'low' ? low : kind === 'high' ? high : band / q
  }
  return out
}

export function noise(seconds, random) {
  return silence(seconds).map(() => random() * 2 - 1)
}

/** A struck object: tones `[pitch, level, ring]` that decay by 60 dB within `ring`. `soft` is the attack time. */
export function struck(tones, { soft = 0.0015, bend = 0 } = {}) {
  const seconds = Math.max(...tones.map(([, , ring]) => ring)) * 1.1
  const out = silence(seconds)
  for (const [pitch, level, ring] of tones) {
    let phase = 0
    for (let k = 0; k < samplesIn(ring * 1.1); k++) {
      const t = k / RATE
      phase += (2 * Math.PI * pitch * (1 + bend * Math.exp(-t / 0.012))) / RATE
      out[k] += level * Math.sin(phase) * 10 ** ((-3 * t) / ring)
    }
  }
  const touch = samplesIn(soft)
  for (let k = 0; k < touch; k++) out[k] *= 0.5 - 0.5 * Math.cos((Math.PI * k) / touch)
  return fadeEnd(out, 0.01)
}

export function fadeEnd(sound, seconds) {
  const length = Math.min(samplesIn(seconds), sound.length)
  return sound.map((value, k) => {
    const left = sound.length - 1 - k
    return left < length ? value * (0.5 - 0.5 * Math.cos((Math.PI * left) / length)) : value
  })
}

/** Works in place. The length of `re` and `im` is a power of two. */
function fourier(re, im, inverse) {
  const size = re.length
  for (let k = 1, j = 0; k < size; k++) {
    let bit = size >> 1
    for (; j & bit; bit >>= 1) j ^= bit
    j ^= bit
    if (k < j) {
      ;[re[k], re[j]] = [re[j], re[k]]
      ;[im[k], im[j]] = [im[j], im[k]]
    }
  }
  for (let span = 2; span <= size; span *= 2) {
    const turn = ((inverse ? 2 : -2) * Math.PI) / span
    for (let k = 0; k < span / 2; k++) {
      const cos = Math.cos(turn * k)
      const sin = Math.sin(turn * k)
      for (let from = k; from < size; from += span) {
        const to = from + span / 2
        const x = re[to] * cos - im[to] * sin
        const y = re[to] * sin + im[to] * cos
        re[to] = re[from] - x
        im[to] = im[from] - y
        re[from] += x
        im[from] += y
      }
    }
  }
}

function convolve(sound, answer) {
  const length = sound.length + answer.length - 1
  const size = 2 ** Math.ceil(Math.log2(length))
  const [a, b] = [sound, answer].map((signal) => {
    const re = new Float64Array(size)
    const im = new Float64Array(size)
    re.set(signal)
    fourier(re, im, false)
    return { re, im }
  })
  for (let k = 0; k < size; k++) {
    const re = a.re[k] * b.re[k] - a.im[k] * b.im[k]
    a.im[k] = a.re[k] * b.im[k] + a.im[k] * b.re[k]
    a.re[k] = re
  }
  fourier(a.re, a.im, true)
  return a.re.subarray(0, length).map((value) => value / size)
}

/** Adds reverberation: `ring` is its length, `wet` its volume, and `dark` its highest frequency. */
export function room(sound, { ring, wet, dark = 4000, early = 0.012, seed = 7 }) {
  const random = randomFrom(seed)
  const answer = noise(ring * 1.1 + early, random).map((value, k) => {
    const t = k / RATE - early
    return t < 0 ? 0 : value * 10 ** ((-3 * t) / ring) * Math.min(1, t / 0.006)
  })
  const warm = filter('high', filter('low', answer, dark, 0.6), 160, 0.6)
  const energy = Math.sqrt(warm.reduce((sum, value) => sum + value * value, 0))
  const far = convolve(sound, warm)
  return far.map((value, k) => (sound[k] ?? 0) + (value * wet) / energy)
}

/** Soft clipping. `drive` above 1 makes the sound denser. */
export const dense = (sound, drive = 1) => {
  const peak = peakOf(sound)
  return sound.map((value) => Math.tanh((value / peak) * drive) / Math.tanh(drive))
}

/** Compresses the dynamics of a loop; `amount` goes from 0 to 1. */
export function level(loop, amount) {
  const floor = loop.reduce((sum, value) => sum + value * value, 0) / loop.length / 100
  let power = 0
  const follow = (value) => {
    power += (value * value - power) / samplesIn(0.15)
    return value / (power + floor) ** (amount / 2)
  }
  loop.forEach(follow) // runs through the loop once first, so that the end matches the beginning
  return loop.map(follow)
}

export const peakOf = (sound) => sound.reduce((most, value) => Math.max(most, Math.abs(value)), 0)

/** The loudest fifth of a second in dB, weighted like a phone's small speaker: little below 200 Hz, most in the range of speech. */
export function loudness(sound) {
  const heard = filter('high', sound, 200)
  const clear = filter('high', sound, 1500)
  const span = samplesIn(0.2)
  let power = 0
  let most = 0
  const powers = heard.map((value, k) => (value + 0.6 * clear[k]) ** 2)
  for (let k = 0; k < powers.length; k++) {
    power += powers[k] - (powers[k - span] ?? 0)
    most = Math.max(most, power)
  }
  return 10 * Math.log10(most / span)
}

/** Removes the inaudible end. */
export function trimEnd(sound) {
  const floor = peakOf(sound) * 0.003
  return fadeEnd(sound.slice(0, sound.findLastIndex((value) => Math.abs(value) > floor) + 1), 0.03)
}
