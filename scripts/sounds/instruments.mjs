// The instruments of all sounds: wood, glass, skin, metal and air, each struck or blown softly.
import { fadeEnd, fill, filter, mix, noise, randomFrom, silence, struck, times } from './dsp.mjs'

/** Pitch of a note in semitones above middle C. All sounds of the app use C major without F and B. */
export const note = (semitones) => 261.63 * 2 ** (semitones / 12)

/** The attack of a touch: a short noise around a pitch. */
export function touch(pitch, seconds, seed = 1) {
  const grain = filter('band', noise(seconds * 4, randomFrom(seed)), pitch, 1.1)
  return fadeEnd(
    times(grain, (t) => Math.min(1, t / 0.0015) * Math.exp(-t / seconds)),
    0.004,
  )
}

/** A wooden bar over a resonator. */
export function wood(pitch, { ring = 0.22, hard = 0.3, seed = 1 } = {}) {
  const bar = struck(
    [
      [pitch, 1, ring],
      [pitch * 2.003, 0.12, ring * 0.5],
      [pitch * 3.93, 0.2 + 0.2 * hard, ring * 0.3],
      [pitch * 9.2, 0.1 * hard, ring * 0.12],
    ],
    { soft: 0.002 - hard * 0.0012, bend: 0.03 },
  )
  return mix(Math.max(ring, 0.05) * 1.1, [[bar], [touch(Math.min(4200, pitch * 3), 0.004, seed), 0, 0.3 + hard]])
}

/** A glass tapped with a fingertip: two close pitches that beat against each other. */
export function glass(pitch, { ring = 0.7, bright = 0.5 } = {}) {
  return struck(
    [
      [pitch, 0.62, ring],
      [pitch * 1.0018, 0.38, ring * 0.9],
      [pitch * 2.005, 0.16 * bright, ring * 0.55],
      [pitch * 2.76, 0.2 * bright, ring * 0.32],
      [pitch * 5.4, 0.1 * bright, ring * 0.14],
    ],
    { soft: 0.004 },
  )
}

/** A drum with a soft mallet. */
export function skin(pitch, { ring = 0.4, slap = 0.3, seed = 3 } = {}) {
  const head = struck(
    [
      [pitch, 1, ring],
      [pitch * 1.59, 0.42, ring * 0.55],
      [pitch * 2.14, 0.26, ring * 0.4],
      [pitch * 2.65, 0.18, ring * 0.3],
      [pitch * 3.5, 0.1, ring * 0.2],
    ],
    { soft: 0.003, bend: 0.35 },
  )
  return mix(ring * 1.1, [[head], [touch(pitch * 7, 0.014, seed), 0, slap * 1.6]])
}

/** Moving air: filtered noise whose pitch and volume follow curves. */
export function air(seconds, pitch, strength, { q = 1.4, seed = 5 } = {}) {
  const wind = filter('band', noise(seconds, randomFrom(seed)), pitch, q)
  return fadeEnd(times(filter('band', wind, pitch, q * 0.6), strength), 0.012)
}

/** Distant horns: harmonics that follow the breath. */
export function horns(pitches, seconds, breath) {
  const out = silence(seconds)
  pitches.forEach((pitch, k) => {
    for (const [detune, seed] of [
      [0.9985, 1],
      [1.0012, 2],
      [1, 3],
    ]) {
      const tone = fill(seconds, (t) => {
        const open = breath(t)
        const phase = 2 * Math.PI * pitch * detune * t + 0.35 * Math.sin(2 * Math.PI * 4.8 * t + seed + k) * Math.min(1, t * 2)
        let value = 0
        for (let n = 1; n <= 9 && n * pitch < 5200; n++) value += (Math.sin(n * phase + seed * n) * open ** (0.6 + n * 0.42)) / n ** 0.9
        return value
      })
      for (let i = 0; i < out.length; i++) out[i] += tone[i] / pitches.length / 3
    }
  })
  return fadeEnd(out, 0.02)
}
