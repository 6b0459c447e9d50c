// The sign-in animation: a light moves from a first greeting, through a game and a prize, to the user's own picture.
import { bubble, cat, cup, die, heart, knight, medallion, people, SPARKLE, spark } from './art.mjs'
import { city, HEIGHT, place, roofs, STOP, sky } from './city.mjs'
import { disc, EASE, fill, group, keys, layers, line } from './lottie.mjs'
import { hello, PICTURE, photo, photoFrame, play, pop, shine, surprise, washingLine, waving } from './moments.mjs'

const WIDTH = 1080
/**
 * In frames: at 60 per second, 552 frames last 9.2 seconds.
 */
const LENGTH = 552

/**
 * First frame, number of frames and name. Each chapter begins where the one before ends, and the
 * last ends at 504 + 48 = 552. They only become markers: a time changed here moves nothing in the
 * scene.
 */
const CHAPTERS = [
  [0, 72, 'One hello'],
  [72, 36, 'Travel to play'],
  [108, 66, 'Play together'],
  [174, 36, 'Travel to a surprise'],
  [210, 66, 'Discover and complete'],
  [276, 36, 'Travel to your identity'],
  [312, 66, 'Choose your style'],
  [378, 48, 'The orbit becomes your world'],
  [426, 78, 'Your world — hold'],
  [504, 48, 'Return to hello'],
]

const [X, Y] = PICTURE

// The moon descends and becomes the ring around the picture, and the people from the earlier scenes gather around it.

const moon = {
  name: 'Moon',
  things: [fill(disc(0, 0, 130), 'white', 8), fill(disc(0, 0, 92), 'white', 11), fill(disc(0, 0, 60), 'white'), fill([disc(-18, -14, 11), disc(16, 18, 15), disc(20, -22, 7)], 'lavender', 24)],
  at: keys([0, [846, 156]], [72, [846, 148]], [312, [800, 136]], [374, [800, 136]], [396, [X, Y]]),
  size: keys([374, 100], [396, 240]),
} // biome-ignore format: one moon

const TILT = -0.14
/**
 * An ellipse of 324 by 162, centred 14 below the picture. Radii, centre and tilt (-0.14 radians,
 * about -8 degrees) must match the drawn orbit, or the guests leave its line. Because y grows
 * downwards, 0 degrees lies to the right, at about (X + 321, Y - 31), and 90 degrees at the
 * bottom.
 */
const onOrbit = (degrees) => {
  const turn = (degrees * Math.PI) / 180
  const [along, across] = [Math.cos(turn) * 324, Math.sin(turn) * 162]
  return [Math.round(X + along * Math.cos(TILT) - across * Math.sin(TILT)), Math.round(Y + 14 + along * Math.sin(TILT) + across * Math.cos(TILT))]
} // biome-ignore format: one turn
/** Moves along the orbit and slows down until it stops. */
function arrive(start, from, to) {
  const steps = 8
  // Nine points, 7 frames apart, take 56 frames and follow the curve; two keys alone would cut
  // straight across.
  const path = Array.from({ length: steps + 1 }, (_, k) => {
    // The power makes the first steps long and the last ones short. At k = 4, half the time, 1 -
    // 0.5 ** 2.2 is about 0.78: the cup, going from 252 to 329 degrees, is already at about 312.
    const done = 1 - (1 - k / steps) ** 2.2
    return [start + k * 7, onOrbit(from + (to - from) * done), EASE.even]
  })
  return keys(...path)
}
const guest = (name, things, start, [from, to], size) => ({
  name,
  things,
  shown: [start, LENGTH],
  at: arrive(start, from, to),
  ...pop(start, size),
})

/**
 * The scene lists its things from the sky at the back to the light in front. These come before the
 * picture, so the guests here keep to the upper half of the orbit (180 to 360 degrees) and pass
 * behind it.
 */
const world = [
  {
    name: 'Orbit',
    shown: [384, LENGTH],
    at: [X, Y + 14],
    turn: -8,
    things: line('M-324 0C-324-89-179-162 0-162S324-89 324 0S179 162 0 162S-324 89-324 0Z', 'white', 3.5, { shows: 65, drawnTo: keys([384, 0], [440, 100]) }),
  },
  guest('Cup in orbit', cup, 396, [252, 329], 86),
  guest('Knight in orbit', group([knight], { at: [0, 62] }), 390, [300, 216], 80),
  { name: 'Ring', shown: [384, LENGTH], at: [X, Y], things: [fill(disc(0, 0, 144), 'white'), fill(disc(0, 0, 126), 'brand')], size: keys([384, 70, EASE.back], [402, 100]), shows: keys([384, 0], [392, 100]) },
] // biome-ignore format: one line a thing

const identity = {
  name: 'Chosen identity',
  shown: [250, LENGTH],
  things: people.sara,
  at: keys([276, [X + STOP, Y]], [312, [X, Y]]),
  size: 250,
}

/**
 * Guests on the lower half of the orbit (0 to 180 degrees), which pass in front of the picture.
 * The bubble's waving and its second swelling both start at 504, with the chapter that returns to
 * hello.
 */
const company = [
  guest('Him in orbit', medallion('arash', 'mint'), 392, [60, 160], 118),
  guest('Another friend in orbit', medallion('mina', 'peach'), 398, [130, 20], 108),
  guest('Die in orbit', group([die(5)], { turn: -12 }), 404, [10, 62], 86),
  guest('Heart in orbit', heart, 408, [170, 112], 118),
  {
    name: 'Hello again',
    shown: [412, LENGTH],
    things: bubble(waving(504)),
    at: [X + 112, Y - 176],
    size: keys([412, 0, EASE.out], [421, 130], [430, 115], [504, 115], [514, 126], [540, 115]),
  },
] // biome-ignore format: one line a thing

const twinkle = ([x, y, size], k) => ({
  name: `Sparkle ${k + 1}`,
  shown: [420, LENGTH],
  things: fill(SPARKLE, k % 2 ? 'peach' : 'white'),
  at: [x, y],
  size: keys([424 + k * 5, 0, EASE.out], [440 + k * 5, size], [504 + k * 4, size], [514 + k * 4, size * 0.4], [532 + k * 4, size]),
}) // biome-ignore format: one movement
const sparkles = [[356, 214, 60], [742, 300, 42], [352, 420, 44], [640, 512, 52]].map(twinkle) // biome-ignore format: four places

const watcher = {
  name: 'Cat',
  on: roofs.name,
  shown: [250, LENGTH],
  at: place(3, 566, 606),
  size: 125,
  things: cat(keys([330, 0], [350, 24], [372, -8], [396, 0], [506, 0], [522, 26], [546, 0])),
}

/**
 * Path and size share their times: the spark shrinks to 20 as it drops from 203 to 214, and grows
 * again while it rises until 250. It has faded out at 323, one frame before it is no longer shown,
 * so it doesn't vanish abruptly.
 */
const light = {
  name: 'Shared spark',
  shown: [14, 324],
  things: spark,
  at: keys([14, [330, 400]], [28, [416, 452]], [37, [540, 488]], [46, [664, 418], EASE.out], [56, [600, 180]], [76, [640, 170]], [104, [390, 340]], [112, [392, 400], EASE.out], [125, [446, 240], EASE.in], [137, [503, 400]], [150, [503, 390]], [176, [640, 210]], [203, [540, 230], EASE.in], [214, [540, 480]], [238, [540, 260]], [250, [540, 176]], [280, [560, 176]], [314, [604, 276]]),
  size: keys([14, 0, EASE.out], [24, 75], [203, 85, EASE.in], [214, 20], [236, 20, EASE.out], [250, 110], [312, 60, EASE.out], [322, 300]),
  shows: keys([313, 100, EASE.out], [323, 0]),
} // biome-ignore format: one flight

const scene = [
  ...sky,
  moon,
  ...city,
  shine,
  roofs,
  ...hello,
  ...play,
  ...surprise,
  watcher,
  washingLine,
  photo,
  ...world,
  identity,
  photoFrame,
  ...company,
  ...sparkles,
  light,
]

/**
 * A Lottie transform that changes nothing: full opacity, no turn, no shift, and 100 percent in
 * size.
 */
const still = {
  o: { a: 0, k: 100 },
  r: { a: 0, k: 0 },
  p: { a: 0, k: [0, 0, 0] },
  a: { a: 0, k: [0, 0, 0] },
  s: { a: 0, k: [100, 100, 100] },
}
/**
 * The only layer at the top level. It plays the asset whose id equals refId, so the two must
 * change together.
 */
const stage = {
  ddd: 0,
  ind: 1,
  ty: 0,
  nm: 'World',
  refId: 'world',
  sr: 1,
  ks: still,
  ao: 0,
  w: WIDTH,
  h: HEIGHT,
  ip: 0,
  op: LENGTH,
  st: 0,
  bm: 0,
}
export const animation = {
  v: '5.7.4',
  fr: 60,
  ip: 0,
  op: LENGTH,
  w: WIDTH,
  h: HEIGHT,
  nm: 'first-hello',
  ddd: 0,
  assets: [{ id: 'world', nm: 'World', layers: layers(scene, LENGTH) }],
  layers: [stage],
  markers: CHAPTERS.map(([tm, dr, cm]) => ({ tm, cm, dr })),
}
