// Sounds of the interface, the wheel, purchases, and the arrival of an opponent.
import { curve, mix, room } from './dsp.mjs'
import { air, glass, horns, note, skin, touch, wood } from './instruments.mjs'

/**
 * Composes sounds by placing struck and blown instruments on a timeline and, for the longer ones,
 * passing the blend through `room` with one of the two settings here. Each entry of a `mix` holds
 * a sound, its start in seconds and its gain. make.mjs calls the `make` functions listed at the
 * end and scales each result to its `loud`, so the gains inside a mix only balance its parts.
 */
const near = { ring: 0.35, wet: 0.16, dark: 5200 }
const hall = { ring: 1.3, wet: 0.4, dark: 4200 }

/** The wheel's leather pointer on its pegs. Every third peg is fuller. */
const tick = (pitch, seed) => mix(0.09, [[wood(pitch, { ring: 0.075, hard: 0.55, seed })], [touch(2300, 0.006, seed + 8), 0, 0.35]])

function wheelStop() {
  // The last of the four notes enters at 0.05 + 3 * 0.055 = 0.215 s, with a gain of 0.3.
  const chord = [0, 4, 7, 12].map((step, k) => [glass(note(12 + step), { ring: 1.1, bright: 0.45 }), 0.05 + k * 0.055, 0.42 - k * 0.04])
  return room(mix(1.5, [[skin(130.8, { ring: 0.3, slap: 0.25 }), 0, 0.8], [wood(note(0), { ring: 0.35 }), 0, 0.7], ...chord]), hall)
}

function buy() {
  const coin = (pitch) => glass(pitch, { ring: 0.42, bright: 0.95 })
  return room(
    mix(0.75, [
      [wood(note(12), { ring: 0.09 }), 0, 0.6],
      [coin(note(28)), 0.004, 0.5],
      [coin(note(31)), 0.075, 0.6],
      [coin(note(36)), 0.15, 0.34],
    ]),
    near,
  )
}

function fanfare() {
  const steps = [0, 4, 7, 12]
  const bars = steps.map((step, k) => [wood(note(step), { ring: 0.42 + k * 0.1 }), k * 0.095, 0.75])
  const light = steps.map((step, k) => [glass(note(step + 24), { ring: 0.7 }), k * 0.095 + 0.012, 0.12])
  // Counts from the horns' own start: they are fullest at 0.25 + 0.16 = 0.41 s, after the last bar
  // has entered at 0.285 s.
  const breath = curve([0, 0], [0.16, 0.62], [0.4, 0.5], [0.95, 0])
  return room(mix(1.5, [...bars, ...light, [horns([note(0), note(7), note(12)], 1, breath), 0.25, 0.55]]), hall)
}

/** Starts with both players' meeting, follows the two counts one second apart, and opens when the faces move apart. */
function vs() {
  const meet = [
    [skin(82, { ring: 0.9, slap: 0.5 }), 0, 1.1],
    [wood(note(-12), { ring: 0.5 }), 0, 0.8],
    [glass(note(19), { ring: 1.2 }), 0.01, 0.3],
  ]
  const beats = [1, 2].map((at) => [skin(98, { ring: 0.5, slap: 0.3 }), at, 0.55])
  // Ten notes from 0.25 to 2.5 s; the fourth and eighth fall on the beats at 1 and 2 s.
  const pulse = Array.from({ length: 10 }, (_, k) => [
    wood(note([0, 7, 12, 7][k % 4]), { ring: 0.2, seed: k }),
    k * 0.25 + 0.25,
    0.2 + k * 0.018,
  ])
  const rise = air(2.5, curve([0, 320], [2.3, 2600], [2.5, 900]), curve([0, 0], [0.3, 0.12], [2.3, 0.62], [2.5, 0]))
  const open = [0, 7, 12, 16].map((step, k) => [glass(note(step + 12), { ring: 1.3 }), 2.42 + k * 0.03, 0.34])
  const bed = horns([note(-12), note(-5), note(0)], 3.6, curve([0, 0.1], [0.12, 0.55], [1, 0.28], [2.4, 0.66], [2.9, 0.4], [3.6, 0]))
  return room(mix(3.7, [...meet, ...beats, ...pulse, [rise, 0, 0.8], ...open, [bed, 0, 0.6]]), hall)
}

/** A sheet of paper sliding over felt, with a tap of glass when it stops. */
const slide = (from, to, rest, seed) =>
  mix(0.26, [
    [air(0.2, curve([0, from], [0.17, to]), curve([0, 0], [0.07, 1], [0.19, 0]), { q: 0.9, seed }), 0, 1],
    [glass(rest, { ring: 0.16, bright: 0.2 }), 0.075, 0.1],
  ])

/**
 * `start` puts silence before the sound, so everything in `vs` comes 0.153 s later in its file,
 * and `end` keeps 3.62 - 0.153 = 3.467 s of it.
 */
export const ui = {
  'public/sfx/ui/tick-1.mp3': { loud: -34, make: () => tick(note(7), 11) },
  'public/sfx/ui/tick-2.mp3': { loud: -34.5, make: () => tick(note(12), 12) },
  'public/sfx/ui/wheel-stop.mp3': { loud: -29.5, make: wheelStop },
  'public/sfx/ui/buy.mp3': { start: 0.012, loud: -25.5, make: buy },
  'public/sfx/ui/fanfare.mp3': { loud: -20.5, make: fanfare },
  'public/sfx/ui/vs.mp3': { start: 0.153, end: 3.62, loud: -21, make: vs },
  'public/sfx/ui/sheet-open.mp3': { start: 0.003, loud: -30, make: () => slide(520, 1500, note(19), 21) },
  'public/sfx/ui/sheet-close.mp3': { loud: -33, make: () => slide(1400, 480, note(12), 22) },
}
