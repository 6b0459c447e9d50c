// Sounds of the pitch and the stands.
import { choir, clapping, clapTogether, murmur, shout, stadium } from './crowd.mjs'
import { curve, dense, fadeEnd, filter, level, mix, noise, peakOf, RATE, randomFrom, room, silence, struck, times } from './dsp.mjs'
import { air, glass, horns, note, skin, touch, wood } from './instruments.mjs'

/**
 * The short, weak reverberation of the open pitch, for kicks and the post. The crowd's sounds use
 * `stadium` instead.
 */
const open = { ring: 0.5, wet: 0.14, dark: 4200, early: 0.02 }

/** A referee's whistle: the pea changes the pitch and interrupts the tone about 35 times per second. */
function blow(seconds, seed) {
  const random = randomFrom(seed)
  // The breath falls during the last 70 ms, so a blow has to last longer than 0.095 s for the
  // points to stay in order.
  const breath = curve([0, 0], [0.025, 1], [seconds - 0.07, 0.92], [seconds, 0])
  const out = silence(seconds)
  // Phases in radians, summed sample by sample. The pitch changes all the time, and a sine
  // computed directly from `t` would jump with each change.
  let [tone, wall, pea] = [0, 0, 0]
  for (let k = 0; k < out.length; k++) {
    const t = k / RATE
    // The pea starts at 30 turns per second and reaches 36 after 0.2 s. Each sample adds a random
    // deviation of up to 20 either way, which keeps the flutter uneven.
    pea += (2 * Math.PI * (30 + 6 * Math.min(1, t * 5) + (random() - 0.5) * 40)) / RATE
    const gate = 0.5 + 0.5 * Math.sin(pea)
    const pitch = note(40) * (1 - 0.05 * Math.exp(-t / 0.025))
    // The two tones move apart as the gate opens: this one rises by up to 70 Hz while the other
    // falls by up to 45 Hz.
    tone += (2 * Math.PI * (pitch + 70 * gate)) / RATE
    wall += (2 * Math.PI * (pitch * 1.011 - 45 * gate)) / RATE
    // The gate passes the sound between the tones. Open, they have levels 1 and 0.2; closed, 0.45
    // and 0.6, so the whistle flutters but never stops completely.
    out[k] = breath(t) * ((0.45 + 0.55 * gate) * Math.sin(tone) + (0.6 - 0.4 * gate) * Math.sin(wall) + 0.12 * Math.sin(tone / 2))
  }
  const wind = times(filter('band', noise(seconds, random), 2600, 1.2), (t) => breath(t) * 0.3)
  return mix(seconds, [[out], [wind]])
}

/**
 * Takes blows as `[at, seconds]`. The mix ends with the last blow, for example at 0.6 + 0.8 = 1.4
 * s, and `room` then adds its tail after that. Each blow has its own seed, so that repeated ones
 * differ.
 */
const whistle = (blows) => {
  const end = Math.max(...blows.map(([at, seconds]) => at + seconds))
  return room(
    mix(
      end,
      blows.map(([at, seconds], k) => [blow(seconds, 31 + k), at]),
    ),
    { ring: 0.9, wet: 0.22, dark: 4600, early: 0.035 },
  )
}

/** A kick against leather: the ball's air, its skin, which a phone's speaker can reproduce, and some grass. */
const kick = (pitch, seed) =>
  room(
    mix(0.24, [
      [skin(pitch, { ring: 0.16, slap: 0.2, seed }), 0, 0.7],
      [skin(pitch * 2.7, { ring: 0.08, slap: 0.3, seed: seed + 3 }), 0, 0.5],
      [touch(720 + seed * 40, 0.012, seed), 0, 2.2],
      [air(0.12, curve([0, 2600], [0.12, 900]), curve([0, 0], [0.02, 0.3], [0.12, 0]), { seed }), 0.004, 0.5],
    ]),
    open,
  )

/** The hollow metal goalpost, which rings. */
const post = () =>
  room(
    mix(0.9, [
      [
        struck(
          [
            [293.7, 0.5, 0.5],
            [587.3, 1, 0.75],
            [897, 0.55, 0.5],
            [1137, 0.4, 0.42],
            [1890, 0.22, 0.25],
            [2790, 0.12, 0.15],
          ],
          { soft: 0.0015 },
        ),
      ],
      [skin(110, { ring: 0.14 }), 0, 0.5],
      [touch(1600, 0.006, 41), 0, 0.7],
    ]),
    open,
  )

/** Two lacquered wooden discs. */
const clack = () =>
  mix(0.14, [[wood(note(12), { ring: 0.08, hard: 0.8, seed: 51 })], [wood(note(19), { ring: 0.05, hard: 0.6, seed: 52 }), 0.0015, 0.5]])

const clockTick = () =>
  mix(0.12, [[wood(note(24), { ring: 0.07, hard: 0.5, seed: 61 })], [wood(note(12), { ring: 0.09, seed: 62 }), 0, 0.45]])

/**
 * Makes the `vowels` function for `shout` from steps `[from, vowel]`, which must be in order of
 * time. With `[0, 'o'], [0.35, 'u']`, 0.2 s gives 'o' and 0.4 s gives 'u'. The change may be
 * abrupt, because `voice` glides between the formants.
 */
const vowels =
  (...steps) =>
  (t) =>
    steps.findLast(([from]) => t >= from)?.[1] ?? steps[0][1]

/**
 * `bend` multiplies each person's own pitch: the crowd jumps up to 1.3 times within 0.22 s, then
 * sinks to 0.72 as it fades.
 */
function nearMiss() {
  const ooh = shout(1.7, {
    people: 90,
    bend: curve([0, 0.9], [0.22, 1.3], [0.5, 1.22], [1.5, 0.72]),
    swell: curve([0, 0], [0.16, 1], [0.5, 0.85], [1.5, 0]),
    vowels: vowels([0, 'o'], [0.35, 'u']),
    effort: 0.7,
    seed: 71,
  })
  return stadium(ooh)
}

function goal() {
  const roar = shout(3.2, {
    people: 130,
    bend: curve([0, 0.95], [0.25, 1.5], [1.2, 1.42], [3.1, 1.15]),
    swell: curve([0, 0.25], [0.14, 1], [1.4, 0.9], [3.2, 0.45]),
    vowels: vowels([0, 'e'], [0.16, 'a']),
    effort: 1,
    spread: 0.3,
    seed: 81,
  })
  // The clapping is silent until 0.4 s and full at 1.4 s, so the roar comes first.
  const hands = clapping(3.2, { people: 90, swell: curve([0.4, 0], [1.4, 1], [3.2, 0.8]), seed: 82 })
  const brass = horns([note(0), note(7), note(12), note(16)], 1.5, curve([0, 0], [0.07, 0.8], [0.6, 0.6], [1.45, 0]))
  // `dense` brings roar and clapping to a peak of 1 each, so their gains here compare directly,
  // however many people take part.
  return stadium(
    mix(3.2, [
      [dense(roar, 1.6), 0, 1],
      [dense(hands, 2), 0, 0.3],
      [brass, 0.06, 0.4],
      [skin(98, { ring: 0.5 }), 0, 0.5],
    ]),
  )
}

/**
 * The pitch only falls, from 1.15 to 0.62, and the low effort makes the voices duller than in
 * `goal`.
 */
const goalAgainst = () =>
  stadium(
    shout(2.3, {
      people: 90,
      bend: curve([0, 1.15], [0.25, 1.1], [1.9, 0.62]),
      swell: curve([0, 0], [0.2, 1], [0.7, 0.75], [2.2, 0]),
      vowels: vowels([0, 'o']),
      effort: 0.45,
      spread: 0.22,
      seed: 91,
    }),
  )

/**
 * The reverberation outlasts the shout by almost 1.9 s, and the fade is applied after it, so it
 * shortens only this tail.
 */
const sigh = () =>
  fadeEnd(
    stadium(
      shout(1.9, {
        people: 80,
        bend: curve([0, 1.02], [0.3, 0.95], [1.7, 0.6]),
        swell: curve([0, 0], [0.28, 1], [0.8, 0.6], [1.8, 0]),
        vowels: vowels([0, 'a'], [0.7, 'o']),
        effort: 0.2,
        spread: 0.3,
        seed: 101,
      }),
    ),
    0.4,
  )

function applause() {
  // Each clap takes its volume from this curve at the moment it starts, so the applause thins out
  // without softening the single claps.
  const swell = curve([0, 0.35], [0.35, 1], [2, 0.85], [3.6, 0])
  const cheer = shout(2.6, {
    people: 40,
    bend: curve([0, 1], [0.3, 1.45], [2.4, 1]),
    swell: curve([0, 0], [0.3, 1], [1, 0.5], [2.5, 0]),
    vowels: vowels([0, 'e'], [0.2, 'a']),
    spread: 0.6,
    seed: 111,
  })
  return fadeEnd(
    stadium(
      mix(3.7, [
        [dense(clapping(3.7, { people: 170, swell, seed: 112 }), 1.8), 0, 1],
        [dense(cheer), 0, 0.32],
      ]),
      { wet: 0.4 },
    ),
    0.5,
  )
}

/** Three beats, 0.935 s apart, and the cheering crowd on the fourth. */
function vs() {
  const count = 0.935
  // Each beat has a deep drum, a clap and a wooden note on it, and lighter drums at its half and
  // three quarters. The first beat's drums fall at 0, 0.4675 and 0.70125 s. The wooden note
  // changes with each beat.
  const hits = [0, 1, 2].flatMap((k) => [
    [skin(92, { ring: 0.55, slap: 0.5 }), k * count, 0.9],
    [skin(138, { ring: 0.25, slap: 0.5 }), (k + 0.5) * count, 0.32],
    [skin(138, { ring: 0.25, slap: 0.5 }), (k + 0.75) * count, 0.4],
    [clapTogether(60, 120 + k), k * count, 0.06],
    [wood(note([0, 2, 4][k]), { ring: 0.4 }), k * count, 0.5],
  ])
  // The crowd stays low until 2.6 s and peaks at 2.95 s, just after the fourth beat at 3 × 0.935 =
  // 2.805 s. The vowel opens shortly before that beat.
  const stand = shout(3.9, {
    people: 60,
    bend: curve([0, 0.85], [2.7, 1.2], [2.95, 1.5], [3.8, 1.2]),
    swell: curve([0, 0.06], [2.6, 0.4], [2.95, 1], [3.3, 0.7], [3.85, 0]),
    vowels: vowels([0, 'o'], [2.75, 'a']),
    seed: 121,
  })
  const last = [
    [skin(82, { ring: 0.9, slap: 0.6 }), 3 * count, 1.1],
    [horns([note(0), note(7), note(12), note(16)], 1.05, curve([0, 0], [0.05, 0.8], [0.5, 0.55], [1.02, 0])), 3 * count, 0.7],
    [glass(note(19), { ring: 1 }), 3 * count, 0.25],
  ]
  // The tail of `room` would run past 5 s. The cut at 4 s would click without the fade after it.
  return fadeEnd(
    room(mix(3.9, [...hits, ...last, [dense(stand), 0, 0.4]]), { ring: 1.2, wet: 0.35, dark: 3800 }).subarray(0, RATE * 4),
    0.3,
  )
}

/** The crowd before a match: most people talk, and some clap now and then. */
function crowd() {
  const seconds = 16
  const hands = clapping(seconds, {
    people: 14,
    // Only the positive half of the sine counts: the clapping swells to its peak at 4 s and is
    // silent from 8 to 16 s. It is also zero at both ends of the loop.
    swell: (t) => Math.max(0, Math.sin((2 * Math.PI * t) / seconds) ** 3),
    seed: 132,
    loop: true,
  })
  const hum = times(filter('band', noise(seconds, randomFrom(133)), 420, 0.5), 0.25)
  const people = murmur(seconds, { people: 110, seed: 131 })
  // Voices and hands are divided by their peaks first, so that 0.1 is a true ratio between them.
  const together = mix(seconds, [[times(people, 1 / peakOf(people))], [times(hands, 1 / peakOf(hands)), 0, 0.1], [hum, 0, 0.05]])
  // With `loop`, the reverberation's tail is added to the beginning and the length stays 16 s.
  // Without it, the sound would grow longer and the seam would be heard. Levelling comes
  // afterwards, so it evens out the reverberation too.
  return dense(level(stadium(together, { loop: true, wet: 0.5 }), 0.4), 1.8)
}

/**
 * Seconds per beat, about 147 beats per minute. Singing, claps and the length of the loop all
 * depend on it.
 */
const BEAT = 0.4075

/** Two lines of twelve beats, either of which can begin the chant. Each ends with clapping. */
function chant() {
  const [c, d, e, g, a] = [0, 2, 4, 7, 9].map(note)
  // The last note ends by beat 8.6, which leaves beats 9 to 11 to the claps. The answer has the
  // same rhythm, 12 beats later.
  const call = [
    [0, 1, c, 'o'],
    [1, 1, d, 'o'],
    [2, 2, g, 'o'],
    [4, 1, e, 'o'],
    [5, 1, d, 'o'],
    [6, 2.6, e, 'o'],
  ]
  const answer = [
    [12, 1, c, 'o'],
    [13, 1, d, 'o'],
    [14, 2, a, 'o'],
    [16, 1, g, 'o'],
    [17, 1, e, 'o'],
    [18, 2.6, c, 'a'],
  ]
  const claps = [9, 10, 11, 21, 22, 22.5, 23].map((beat, k) => [clapTogether(70, 140 + k), beat * BEAT, 0.3])
  // 24 × 0.4075 = 9.78 s, a whole number of beats, so the rhythm continues evenly when the loop
  // repeats.
  const seconds = 24 * BEAT
  const sung = choir(seconds, { people: 80, tune: [...call, ...answer], beat: BEAT, seed: 141 })
  return dense(level(stadium(mix(seconds, [[dense(sung, 1.3), 0, 1], ...claps], { loop: true }), { loop: true, wet: 0.5 }), 0.6), 2.2)
}

const FOLDER = 'public/game/football/sfx'
/**
 * The keys are the paths of the sounds. `make` is a function, so importing this table computes
 * nothing. The two entries with `loop` are those whose functions already wrap their tails around.
 */
export const football = {
  [`${FOLDER}/whistle.mp3`]: { start: 0.032, end: 0.64, loud: -13.5, make: () => whistle([[0, 0.42]]) },
  [`${FOLDER}/whistle-long.mp3`]: { start: 0.014, end: 1.12, loud: -12.5, make: () => whistle([[0, 0.85]]) },
  [`${FOLDER}/whistle-end.mp3`]: {
    start: 0.05,
    loud: -15.5,
    // Two short blows and a long one, with pauses of 0.1 s.
    make: () =>
      whistle([
        [0, 0.2],
        [0.3, 0.2],
        [0.6, 0.8],
      ]),
  },
  [`${FOLDER}/kick-1.mp3`]: { start: 0.029, loud: -25.5, make: () => kick(165, 1) },
  [`${FOLDER}/kick-2.mp3`]: { start: 0.03, loud: -27.5, make: () => kick(180, 2) },
  [`${FOLDER}/kick-3.mp3`]: { start: 0.036, loud: -28, make: () => kick(152, 3) },
  [`${FOLDER}/post.mp3`]: { start: 0.025, loud: -25, make: post },
  [`${FOLDER}/clack.mp3`]: { start: 0.002, loud: -33.5, make: clack },
  [`${FOLDER}/tick.mp3`]: { start: 0.015, loud: -37.5, make: clockTick },
  [`${FOLDER}/near-miss.mp3`]: { start: 0.049, end: 1.62, loud: -22, make: nearMiss },
  [`${FOLDER}/goal.mp3`]: { end: 3.12, loud: -18.5, make: goal },
  [`${FOLDER}/goal-against.mp3`]: { end: 2.22, loud: -19.5, make: goalAgainst },
  [`${FOLDER}/applause.mp3`]: { loud: -17.5, make: applause },
  [`${FOLDER}/sigh.mp3`]: { loud: -23.5, make: sigh },
  [`${FOLDER}/vs.mp3`]: { loud: -26, make: vs },
  [`${FOLDER}/crowd.mp3`]: { loop: true, loud: -11, make: crowd },
  [`${FOLDER}/chant.mp3`]: { loop: true, loud: -9, make: chant },
}
