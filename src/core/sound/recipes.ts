/*
 * Defines how each sound effect is played, as a table from its name to a recipe. A `play` function
 * gets a start time on the audio clock and schedules everything relative to it, so the parts stay
 * in step however long their creation takes. Many recipes try a recording first and fall back to
 * synthesized voices when `playSample` returns nothing truthy. Important effects first lower the
 * game bus with `duckGameBus` and then play on the stinger bus, which isn't lowered.
 */
import { clamp } from '#/lib/clamp'
import { getTerraceStyle, type TerraceStyle, terraceRoll } from './crowd'
import { duckGameBus, getAudioContext, type SoundBus, type SoundCategory } from './engine'
import { playSample } from './samples'
import { randomBetween } from './shapes'
import { type Knock, playBlip, playGlide, playImpact, playKnock, playNoiseSweep, playSwell, playWhistle } from './voices'

/**
 * Recipes read only the fields they need. A missing seat counts as seat 0, and a missing speed as
 * 1.
 */
export interface SfxOptions {
  /** The seat at a board. Each seat has its own pitch. */
  seat?: number
  /** How hard a disc or a board was hit, as a speed in the units of the physics. */
  i?: number
  /** The stand whose drums celebrate a goal. By default, it is the current one. */
  terrace?: TerraceStyle
}

/**
 * `category` and `spacing` are plain data. The `play` functions don't check them.
 */
interface Recipe {
  /** `game` by default. If there are several, all of them must be on. */
  category?: SoundCategory | SoundCategory[]
  /** The time in ms during which the effect isn't played again. */
  spacing?: number
  /** `t`: the start time, in seconds on the audio clock. */
  play?: (t: number, options: SfxOptions) => void
}

/**
 * `after` and `length` are in seconds, and `after` counts from the start of the effect. Without a
 * peak, `playBlip` uses its default.
 */
type Blip = [frequency: number, after: number, length: number, peak?: number]

/**
 * Tunes that name no bus go to the `ui` bus, so `duckGameBus` doesn't lower them.
 */
function playBlips(t: number, blips: Blip[], bus: SoundBus = 'ui'): void {
  for (const [frequency, after, length, peak] of blips) playBlip(frequency, t + after, length, peak, bus)
}

/** In a series of knocks, how long each one is created before it is heard. In seconds. */
const AHEAD = 0.08

/**
 * Creating five knocks at once takes a weak phone longer than a frame. Each one is therefore created shortly before it is heard, and
 * skipped if it would be late.
 */
function playKnockAfter(after: number, t: number, frequency: number, knock: Knock): void {
  // The time is fixed before the timer starts, so an inexact timer doesn't shift the rhythm. It
  // can be up to 80 ms late before the knock is dropped.
  const at = t + after
  // The audio clock stands still while the page is hidden. A sound created then would be heard when the user returns.
  const isInTime = () => !document.hidden && (getAudioContext()?.currentTime ?? 0) < at
  // A knock at 0.05 s is created at once. One at 0.23 s waits 150 ms, which leaves 80 ms until it
  // is heard.
  if (after <= AHEAD) playKnock(frequency, at, knock)
  else setTimeout(() => isInTime() && playKnock(frequency, at, knock), (after - AHEAD) * 1000)
}

/** C4, D4, E4 and G4. */
const SEATS = [261.63, 293.66, 329.63, 392]
/** The note of a seat, moved by a number of semitones. */
const seatFrequency = (seat = 0, semitones = 0): number => SEATS[seat & 3]! * 2 ** (semitones / 12)

/**
 * Also stands in for the recordings of `buy` and `wheel-stop`. Each note begins shortly before the
 * previous one ends, so the tune has no gaps.
 */
const playUnlockTune = (t: number) =>
  playBlips(t, [
    [523, 0, 0.09],
    [659, 0.07, 0.09],
    [1046, 0.15, 0.2, 0.042],
  ])
/**
 * Also stands in for the recordings of `vs` and `vs-football`.
 */
const playMatchTune = (t: number) =>
  playBlips(t, [
    [659, 0, 0.1],
    [831, 0.08, 0.1],
    [988, 0.16, 0.18, 0.045],
  ])

/**
 * A speed of 1.5 gives 0.5, and 3 or more gives 1. Weak hits count as 0.2, so they stay audible,
 * and an unknown speed gives a third.
 */
const hitStrength = (speed = 1): number => clamp(speed / 3, 0.2, 1)

/**
 * Counts wheel ticks for as long as the page lives, so the pattern of samples continues from one
 * spin to the next.
 */
let ticks = 0

const recipes = {
  tap: { category: 'ui', spacing: 40, play: (t) => playKnock(880, t, { gain: 0.03, decay: 0.028, bus: 'ui' }) },
  swipe: { category: 'ui', play: (t) => playNoiseSweep(t, 0.11, 500, 2200, 0.022, 'ui') },
  unlock: { category: 'ui', play: playUnlockTune },
  buy: { category: 'ui', play: (t) => playSample('buy', t, { bus: 'ui' }) || playUnlockTune(t) },
  'sheet-open': { category: 'ui', spacing: 150, play: (t) => playSample('slide-up', t, { bus: 'ui' }) },
  'sheet-close': { category: 'ui', spacing: 150, play: (t) => playSample('slide-down', t, { bus: 'ui' }) },

  match: { category: 'social', spacing: 300, play: playMatchTune },
  /** Others' reactions and phrases at a table. */
  message: {
    category: ['social', 'game'],
    play: (t) =>
      playBlips(t, [
        [1046, 0, 0.05, 0.032],
        [1318, 0.05, 0.06, 0.028],
      ]),
  },

  correct: {
    play: (t) => {
      // The knock gives the attack, and the blips form a chord above it. The last, very quiet one
      // is an octave above the third.
      playKnock(523, t, { gain: 0.03, decay: 0.03 })
      const notes: Blip[] = [
        [1046.5, 0, 0.09, 0.045],
        [1318.5, 0.055, 0.1, 0.045],
        [1568, 0.11, 0.26, 0.05],
        [3136, 0.13, 0.2, 0.012],
      ]
      playBlips(t, notes, 'game')
    },
  },
  wrong: {
    play: (t) =>
      playBlips(t, [
        [415, 0, 0.1],
        [392, 0.07, 0.13],
      ]),
  },
  win: {
    play: (t) =>
      playBlips(t, [
        [587, 0, 0.1],
        [784, 0.09, 0.1],
        [1175, 0.18, 0.14],
        [1568, 0.27, 0.22, 0.04],
      ]),
  },
  lose: {
    play: (t) =>
      playBlips(t, [
        [392, 0, 0.14],
        [311, 0.12, 0.2],
      ]),
  },
  coin: {
    // Four blips, each 110 Hz higher than the one before. They start every 45 ms and last 50 ms,
    // so they run into each other.
    play: (t) =>
      playBlips(
        t,
        [1318, 1428, 1538, 1648].map((frequency, k) => [frequency, 0.045 * k, 0.05, 0.026]),
      ),
  },
  reward: {
    play: (t) => {
      // The game bus reaches half its level at 0.04 s, stays there until 0.34 s and is back at
      // 0.74 s.
      duckGameBus(t, 0.5, 0.3, 0.4)
      playKnock(196, t, { gain: 0.06, decay: 0.12, bus: 'stinger' })
      // The glide arrives at 1046.5 Hz at 0.22 s, just after the first blip has started on the
      // same note.
      playGlide(523, 1046.5, t, 0.22, 0.03)
      const notes: Blip[] = [
        [1046.5, 0.2, 0.28, 0.05],
        [1318.5, 0.23, 0.3, 0.05],
        [1568, 0.26, 0.42, 0.055],
        [1760, 0.29, 0.5, 0.05],
        [3136, 0.32, 0.6, 0.014],
      ]
      playBlips(t, notes, 'stinger')
    },
  },
  vs: { play: (t) => playSample('vs', t) || playMatchTune(t) },

  'dice-shake': {
    spacing: 200,
    play: (t) => {
      // The random delay of up to 30 ms is shorter than the step of 62 ms, so the knocks keep
      // their order.
      for (let k = 0; k < 5; k++)
        playKnockAfter(0.062 * k + randomBetween(0, 0.03), t, randomBetween(330, 450), {
          gain: 0.014,
          decay: 0.035,
          cents: k % 2 ? 30 : -30,
        })
    },
  },
  'dice-roll': {
    play: (t) => {
      playNoiseSweep(t, 0.07, 1400, 500, 0.012)
      // The gaps shrink by a fifth each time: the knocks fall at 0.03, 0.16, 0.264, 0.347 and
      // 0.414 s. Their pitch drops from 300 to 196 Hz, which is the pitch of `dice-land`.
      for (let k = 0, after = 0.03, gap = 0.13; k < 5; k++, after += gap, gap *= 0.8)
        playKnockAfter(after, t, 300 - 26 * k, { gain: 0.03 - 0.004 * k, decay: 0.05 + 0.012 * k, cents: k % 2 ? 18 : -18 })
    },
  },
  'dice-land': { play: (t) => playKnock(196, t, { gain: 0.05, decay: 0.12 }) },
  'wheel-tick': {
    spacing: 28,
    play: (t) => {
      // One `tick-1` is followed by two `tick-2`. With the random rate below, a fast series
      // doesn't sound mechanical.
      const name = ticks++ % 3 ? 'tick-2' : 'tick-1'
      if (!playSample(name, t, { rate: randomBetween(0.96, 1.04) })) playKnock(240, t, { gain: 0.028, decay: 0.03 })
    },
  },
  'wheel-stop': { play: (t) => playSample('wheel-stop', t) || playUnlockTune(t) },

  'pawn-step': {
    spacing: 120,
    play: (t) => {
      playBlip(900, t, 0.05, 0.022, 'game')
      playBlip(1100, t + 0.02, 0.05, 0.018, 'game')
    },
  },
  'pawn-land': { play: (t) => playBlip(620, t, 0.085, 0.02, 'game') },
  'pawn-spawn': {
    play: (t, { seat }) => {
      playNoiseSweep(t, 0.12, 700, 2600, 0.02)
      // Starts in the middle of the sweep. The pitch of the seat is heard only in the synthesized
      // version.
      if (!playSample('step-3', t + 0.06, { gain: 0.9 })) playKnock(seatFrequency(seat), t + 0.06, { gain: 0.05, decay: 0.16 })
    },
  },
  // Events that games report but that have no sound.
  safe: {},
  turn: {},
  burn: {},
  bounty: {
    play: (t) => {
      for (let k = 0; k < 5; k++) {
        // The random part is shorter than the step of 36 ms, so the sparkles can't overtake each
        // other. The last starts at 0.31 s at the latest.
        const at = t + 0.14 + 0.036 * k + randomBetween(0, 0.026)
        const frequency = 1850 * randomBetween(0.84, 1.3)
        // Falls from 0.03 for the first sparkle to 0.0156 for the fifth.
        const level = 0.03 * (1 - 0.12 * k)
        // The upper two tones aren't whole multiples of the first, which makes the sound metallic.
        // They are also quieter and shorter.
        const sparkle: Blip[] = [
          [frequency, 0, 0.05, level],
          [1.62 * frequency, 0, 0.034, level / 2],
          [2.31 * frequency, 0, 0.022, 0.26 * level],
        ]
        playBlips(at, sparkle, 'stinger')
      }
    },
  },
  kill: {
    spacing: 300,
    play: (t) => {
      duckGameBus(t)
      // Beside the recording, the impact is only an accent: quieter and 30 ms later. Without it,
      // the impact is the whole effect and starts at once.
      if (playSample('kill-swing', t, { rate: 0.92, bus: 'stinger' })) playImpact(t + 0.03, { gain: 0.04, scale: 0.9, bright: 0.3 })
      else playImpact(t, { gain: 0.062 })
    },
  },
  killed: {
    spacing: 300,
    play: (t) => {
      duckGameBus(t, 0.6)
      playImpact(t, { gain: 0.058, scale: 0.82, bright: 0.35 })
    },
  },
  home: {
    play: (t, { seat }) => {
      // Comes before the recording is tried, because both versions need the games to be quieter.
      duckGameBus(t)
      if (playSample('fanfare', t, { bus: 'stinger' })) return
      // Twelve semitones double the frequency: seat 0 glides from 261.63 to 523.26 Hz. Seats
      // beyond 3 wrap around, so seat 5 sounds like seat 1.
      playGlide(seatFrequency(seat), seatFrequency(seat, 12), t, 0.2, 0.024)
      playKnock(seatFrequency(seat, 12), t + 0.19, { gain: 0.05, decay: 0.18, bus: 'stinger' })
    },
  },
  'win-match': {
    play: (t, { seat }) => {
      duckGameBus(t, 0.4, 0.6, 0.4)
      // Rises two octaves, for seat 0 from about 131 to 523 Hz. The first knock repeats the top
      // note as the glide ends, and the next two climb by a fifth and a fourth.
      playGlide(seatFrequency(seat, -12), seatFrequency(seat, 12), t, 0.34, 0.03)
      playKnock(seatFrequency(seat, 12), t + 0.33, { gain: 0.055, decay: 0.2, bus: 'stinger' })
      playKnock(seatFrequency(seat, 19), t + 0.44, { gain: 0.04, decay: 0.24, bus: 'stinger' })
      playKnock(seatFrequency(seat, 24), t + 0.55, { gain: 0.032, decay: 0.3, bus: 'stinger' })
    },
  },

  whistle: { play: (t) => playSample('fb-whistle', t, { bus: 'stinger' }) || playWhistle(t, 0.42, 0.045) },
  'whistle-kickoff': { play: (t) => playSample('fb-whistle-long', t, { bus: 'stinger' }) || playWhistle(t, 0.62, 0.045) },
  'whistle-end': {
    play: (t) => {
      if (playSample('fb-whistle-end', t, { bus: 'stinger' })) return
      // Two short whistles and a long one, with pauses of 80 ms between them.
      playWhistle(t, 0.16, 0.04)
      playWhistle(t + 0.24, 0.16, 0.04)
      playWhistle(t + 0.48, 0.55, 0.045)
    },
  },
  kick: { play: (t) => playNoiseSweep(t, 0.05, 2400, 1000, 0.11) },
  'disc-hit': {
    spacing: 45,
    play: (t, { i }) => {
      const hard = hitStrength(i)
      // Harder hits are louder and higher: a speed of 1.5 gives a gain of 0.875 and a rate of
      // 1.57. `board-hit` plays the same recording at a lower rate, so the two can be told apart.
      if (playSample('fb-clack', t, { gain: 0.45 + 0.85 * hard, rate: 1.42 + 0.3 * hard })) return
      playKnock(1900 + 400 * hard, t, { gain: 0.03 * hard + 0.008, decay: 0.03 })
      playImpact(t, { gain: 0.02 * hard, scale: 1.6, bright: 0.5 })
    },
  },
  'ball-hit': {
    spacing: 45,
    play: (t) => {
      // The index is 0, 1 or 2, so the lookup always finds a name.
      const name = (['fb-kick-1', 'fb-kick-2', 'fb-kick-3'] as const)[Math.floor(Math.random() * 3)]!
      if (playSample(name, t, { rate: randomBetween(0.94, 1.06) })) return
      playImpact(t, { gain: 0.03, scale: 1.3, bright: 0.45 })
      playNoiseSweep(t, 0.06, 900, 300, 0.012)
    },
  },
  'board-hit': {
    spacing: 60,
    play: (t, { i }) => {
      const hard = hitStrength(i)
      if (playSample('fb-clack', t, { gain: 0.4 + 0.8 * hard, rate: 0.92 + 0.16 * hard })) return
      playImpact(t, { gain: 0.03 * hard + 0.006, scale: 0.9, bright: 0.25 })
      playKnock(320, t + 0.01, { gain: 0.014 * hard, decay: 0.09 })
    },
  },
  post: {
    spacing: 250,
    play: (t) => {
      duckGameBus(t, 0.4, 0.15, 0.3)
      if (playSample('fb-post', t, { bus: 'stinger' })) return
      // The three tones start together and aren't multiples of each other, like those of struck
      // metal. The higher ones are quieter and fade sooner.
      playKnock(586, t, { gain: 0.05, decay: 0.42, bus: 'stinger' })
      playKnock(897, t, { gain: 0.032, decay: 0.34, bus: 'stinger' })
      playKnock(1137, t, { gain: 0.022, decay: 0.26, bus: 'stinger' })
      playNoiseSweep(t, 0.03, 3000, 1200, 0.02, 'stinger')
    },
  },
  net: {
    spacing: 400,
    play: (t) => {
      // The second, lower sweep starts halfway through the first, so the two merge into one
      // falling rustle.
      playNoiseSweep(t, 0.1, 1500, 480, 0.33)
      playNoiseSweep(t + 0.05, 0.13, 800, 240, 0.22)
      playImpact(t + 0.02, { gain: 0.1, scale: 0.7, bright: 0.15 })
    },
  },
  'near-miss': { spacing: 1200, play: (t) => playSample('fb-near-miss', t) || playSwell(t, 0.9, 0.022) },
  goal: {
    // The default for `terrace` is evaluated at each goal, so it follows a change of the stand.
    play: (t, { seat, terrace = getTerraceStyle() }) => {
      duckGameBus(t, 0.35, 0.8, 0.6)
      // Must stay above the `return` below, so that the drums also accompany the recording.
      terraceRoll(terrace, t + 0.55)
      if (playSample('fb-goal', t, { bus: 'stinger' })) return
      playSwell(t, 1.6, 0.05)
      playKnock(seatFrequency(seat, 12), t + 0.05, { gain: 0.05, decay: 0.22, bus: 'stinger' })
      playKnock(seatFrequency(seat, 16), t + 0.17, { gain: 0.045, decay: 0.24, bus: 'stinger' })
      playKnock(seatFrequency(seat, 24), t + 0.3, { gain: 0.04, decay: 0.42, bus: 'stinger' })
    },
  },
  'goal-against': {
    play: (t, { seat, terrace = getTerraceStyle() }) => {
      duckGameBus(t, 0.3, 0.5, 0.5)
      terraceRoll(terrace, t + 0.55)
      if (playSample('fb-goal-against', t, { bus: 'stinger' })) return
      playSwell(t, 1.1, 0.03)
      // The second note is five semitones lower, for seat 3 from 392 to about 294 Hz. The notes of
      // `goal` rise instead.
      playKnock(seatFrequency(seat), t + 0.05, { gain: 0.035, decay: 0.3, bus: 'stinger' })
      playKnock(seatFrequency(seat, -5), t + 0.22, { gain: 0.03, decay: 0.42, bus: 'stinger' })
    },
  },
  applause: { play: (t) => playSample('fb-applause', t, { bus: 'stinger' }) || playSwell(t, 2.2, 0.04) },
  sigh: { play: (t) => playSample('fb-sigh', t, { bus: 'stinger' }) || playSwell(t, 1.8, 0.022) },
  'clock-tick': { spacing: 850, play: (t) => playSample('fb-tick', t) || playKnock(2400, t, { gain: 0.014, decay: 0.03 }) },
  timeout: {
    play: (t, { seat }) => {
      playNoiseSweep(t, 0.22, 700, 180, 0.03)
      // Both knocks lie below the note of the seat: about 196 and then 165 Hz for seat 0.
      playKnock(seatFrequency(seat, -5), t + 0.02, { gain: 0.05, decay: 0.16 })
      playKnock(seatFrequency(seat, -8), t + 0.14, { gain: 0.043, decay: 0.3 })
    },
  },
  'vs-football': { play: (t) => playSample('fb-vs', t, { bus: 'stinger' }) || playMatchTune(t) },
} satisfies Record<string, Recipe>

/**
 * `satisfies` checks the recipes without widening the keys, so this is a union of the exact names
 * and a misspelled one doesn't compile.
 */
export type SfxName = keyof typeof recipes

/**
 * The same object with a wider type. It lets callers read `play` or `spacing` on every entry, even
 * on empty ones such as `safe`.
 */
export const RECIPES: Record<SfxName, Recipe> = recipes
