// Objects in the scene. Each is drawn around its own origin, with moonlight from the upper right.
import { box, disc, fill, group, line } from './lottie.mjs'

/**
 * Draws the figures as lists of filled shapes, lines and groups, ordered from back to front, which
 * moments.mjs places and moves. Lists may be nested, because `group` and `layers` flatten them. A
 * colour given as a word is looked up in stage.css and keeps its name in the output, so it can
 * follow the theme; a word missing there stops the build. Hex colours stay fixed.
 */
const INK = '#2a1440'

/**
 * The lower corners lie on the rim of the face's disc (37² + 33.6² is about 50²) and the curve
 * between them follows it down to y 50, so the bust fills the disc without a mask.
 */
const SHOULDERS = 'M-37 33.6C-34 20-18 17-8 16H8C18 17 34 20 37 33.6C28 44 14 50 0 50S-28 44-37 33.6Z'

/**
 * Comes last in each face, above hair and beard. The mouth's colour is a parameter because Arash's
 * smile lies on his dark beard and needs a light one.
 */
const features = (mouth = '#b3405e') => [
  fill([disc(-7, -4, 2.1, 2.6), disc(7, -4, 2.1, 2.6)], INK),
  fill([disc(-11, 3, 3.4, 2.4), disc(11, 3, 3.4, 2.4)], '#ff7f8f', 45),
  line('M-5.5 5.5C-3 9.5 3 9.5 5.5 5.5', mouth, 2.4),
]

/** Faces that fill a disc of radius 50. */
export const people = {
  sara: [
    fill('M-27 40C-35 8-32-35 0-35S35 8 27 40Z', '#2b1746'),
    fill('M-7 8H7V22H-7Z', '#e9ab90'),
    fill(SHOULDERS, '#ffb347'),
    fill(disc(0, -4, 17.5, 20), '#ffd3bb'),
    fill('M-18.5 0C-22-26-8-31 2-30C16-30 22-18 18.5 0C16-10 10-17 2-20C-6-13-15-11-18.5 0Z', '#2b1746'),
    features(),
  ],
  arash: [
    fill('M-7 8H7V22H-7Z', '#c98763'),
    fill(SHOULDERS, '#34c3a0'),
    fill([disc(-18, -2, 4, 5), disc(18, -2, 4, 5)], '#e3a681'),
    fill(disc(0, -4, 17.5, 20), '#efb791'),
    fill('M-17.5-2C-17 14-9 19.5 0 19.5S17 14 17.5-2C15 5 10 2 0 2S-15 5-17.5-2Z', '#3a2136'),
    fill('M-18-4C-26-20-20-33-6-32C0-37 12-36 16-29C25-26 24-14 18-4C17-11 15-15 11-17C3-14-7-14-12-17C-16-14-17-10-18-4Z', '#3a2136'),
    features('#ffd9c7'),
  ],
  mina: [
    fill('M-29 42C-33 4-30-34 0-34S33 4 29 42Z', '#f2557d'),
    fill(SHOULDERS, '#7b4be0'),
    fill('M-20-2C-24 24-12 30 0 30S24 24 20-2C20-22 10-28 0-28S-20-22-20-2Z', '#ff7f9d'),
    fill(disc(0, -3, 15.5, 18.5), '#f6c3a2'),
    fill('M-15.5-4C-15-20-6-22 2-21C10-21 15-14 15.5-5C10-13 2-15-4-14C-9-13-13-9-15.5-4Z', '#4a2433'),
    features(),
  ],
}

/**
 * The white disc shows as a rim 8 units wide. A name that `people` lacks gives an empty disc, not
 * an error, since `group` drops missing things.
 */
export const medallion = (who, ground) => [fill(disc(0, 0, 58), 'white'), fill(disc(0, 0, 50), ground), people[who]]

/** A map pin with a face. Its origin is the tip. */
export const pin = (who, ground) => [
  fill(disc(0, 2, 20, 5), 'shadow', 35),
  group([fill('M-30 42C-16 54-5 68 0 82C5 68 16 54 30 42Z', 'white'), medallion(who, ground)], { at: [0, -82] }),
]

export const HEART = 'M0 34C-14 22-36 6-36-13C-36-36-8-40 0-20C8-40 36-36 36-13C36 6 14 22 0 34Z'
export const heart = [fill(HEART, '#ff4f78'), line('M-25-14C-25-22-19-27-13-26', '#ffffff', 5, { shows: 55 })]

/**
 * Separate from `spark` because the confetti fills the same star with other colours. All four tips
 * are 30 units from the origin, so it turns in place.
 */
export const SPARKLE = 'M0-30C3-9 9-3 30 0C9 3 3 9 0 30C-3 9-9 3-30 0C-9-3-3-9 0-30Z'

/** The light that moves through the whole story. */
export const spark = [
  fill(disc(0, 0, 62), 'peach', 10),
  fill(disc(0, 0, 40), 'peach', 18),
  fill(disc(0, 0, 23), 'peach', 45),
  fill(SPARKLE, 'white'),
  fill(disc(0, 0, 10), 'white'),
]

/** A speech bubble. Its tail points down, to the left or, with -1, to the right. */
export const bubble = (inside, side = 1) =>
  group([group([fill('M-26 26L-40 58L4 34Z', 'white')], { size: [100 * side, 100] }), fill(box(-62, -42, 124, 80, 38), 'white'), inside])

/**
 * The palm is drawn last to cover the lower ends of the fingers. The origin lies inside it, and
 * `waving` turns the hand around that point.
 */
export const hand = [
  line('M-12 0L-17-17M-4-4L-6-23M5-4L6-22M13 0L18-14', '#ffb45c', 7.5),
  line('M-13 13L-24 3', '#ffb45c', 8),
  fill('M-17-2C-8-8 9-8 18-2C20 14 12 25 0 25S-16 14-17-2Z', '#ffc675'),
]

/**
 * Ends at y 42, where `knight` adds a base down to y 55. Enlarged to 150 percent that is 82.5, and
 * the shift by -82 brings it to the origin. A change to one of these needs a new shift, or the
 * foot leaves the board when the jump stretches the figure.
 */
const KNIGHT = 'M-24 42H26L20 26C32 10 28-16 6-26L2-40L-6-30C-20-24-30-12-33 2L-23 10L-9 2C-5 12-23 22-24 42Z'
/** Its origin is the foot. */
export const knight = [
  group(
    [
      fill(KNIGHT, 'white'),
      fill('M26 42L20 26C32 10 28-16 6-26L2-40C4-20 22-8 14 14C10 26 12 34 12 42Z', 'lavender', 75),
      fill(disc(-10, -10, 3.6), 'shadow'),
      fill(box(-34, 42, 70, 13, 6), 'white'),
      fill(box(8, 42, 28, 13, 6), 'lavender', 75),
    ],
    { at: [0, -82], size: 150 },
  ),
]

/**
 * Centres of the pips. `die` accepts only the faces listed here and throws for others.
 */
const PIPS = { 5: [[-17, -17], [17, -17], [0, 0], [-17, 17], [17, 17]], 6: [[-17, -18], [17, -18], [-17, 0], [17, 0], [-17, 18], [17, 18]] } // biome-ignore format: faces of a die
export const die = (pips = 6) => [
  fill(box(-38, -38, 76, 76, 20), 'white'),
  fill('M-38 18V20C-38 31-31 38-20 38H20C31 38 38 31 38 20V18C38 28 31 32 20 32H-20C-31 32-38 28-38 18Z', 'lavender', 80),
  fill(
    PIPS[pips].map(([x, y]) => disc(x, y, 6.5)),
    'brand',
  ),
]

/**
 * The handles come first so that the bowl hides their ends. The darker side repeats the bowl's
 * right edge, so both paths must change together.
 */
export const cup = [
  line('M-34-46C-62-46-58-8-26-8M34-46C62-46 58-8 26-8', '#f0a52b', 9),
  fill('M-38-60H38C38-20 30 8 0 12C-30 8-38-20-38-60Z', '#ffd468'),
  fill('M16-60H38C38-20 30 8 0 12C14 0 18-26 16-60Z', '#f0a52b', 80),
  fill('M-7 10H7V30H-7Z', '#f0a52b'),
  fill(box(-26, 28, 52, 14, 6), '#ffd468'),
  fill('M0-46L5.5-33L19-32L8.5-23L12-10L0-17L-12-10L-8.5-23L-19-32L-5.5-33Z', 'white'),
]

/** The box stands on its origin, with the lid on top. */
export const giftBox = [
  fill(box(-92, -120, 184, 120, 12), '#ff5c86'),
  fill(box(34, -120, 58, 120, 12), '#d42a5c', 60),
  fill(box(-16, -120, 32, 120), 'white'),
]
/**
 * Separate from the box so that it can fly off. In the scene its origin is 112 above the foot of
 * the box, which is 120 tall, and its rim reaches 4 below that origin, so the closed lid overlaps
 * the box by 12.
 */
export const giftLid = [
  line('M0-38C-16-78-62-74-50-50C-42-38-18-38 0-38C18-38 42-38 50-50C62-74 16-78 0-38Z', 'white', 11),
  fill(box(-104, -36, 208, 40, 10), '#ff7a9c'),
  fill(box(-16, -36, 32, 40), 'white'),
]

/** A cat that looks at the sky and moves its tail. */
export const cat = (tail) => [
  group([line('M0 0C20 2 30-14 20-26', 'shadow', 7)], { at: [14, -5], turn: tail }),
  fill('M-17 0C-24-16-17-32-9-38L-12-56L-3-48H6L14-57L13-37C21-28 24-12 20 0Z', 'shadow'),
  fill([disc(-4, -40, 1.8), disc(6, -41, 1.8)], 'peach'),
]

/** A pot with leaves. */
export const plant = [
  fill('M0-22C-20-24-26-42-20-54C-8-50 0-38 0-22ZM0-22C18-22 26-36 22-48C10-46 2-36 0-22ZM0-22C-6-40 0-56 6-64C14-52 10-34 0-22Z', 'mint'),
  fill('M-13-22H13L9 0H-9Z', '#ff8f6b'),
]
