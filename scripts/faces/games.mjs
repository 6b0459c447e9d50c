// The animated faces that players send each other during a game.
import { box, disc, EASE, fill, group, keys, line } from '../stage/lottie.mjs'
import { beat, glow, head, SKIN, tilted, tongue, WATER } from './kit.mjs'
import { MESSAGE_FACES } from './messages.mjs'

/**
 * Describes animated faces as plain data: a record keyed by face name, where an entry gives a
 * length in frames and a list of parts with shapes and keyframes. Small builders produce path
 * strings and shape lists, the kit colours them, and beat or keys turns poses into motion. A part
 * may carry on: 'head', which refers to the part of that name in the same face. Movements end
 * looking as they began, so a repeat shows no jump, and the keys written here stop a few frames
 * before the length. Everything is built once on import, and several faces share the same arrays.
 */
const BROWN = '#5a2a08'
/**
 * Lighter than BROWN, which strokes the closed, crossed and laughing eyes, so brows and eye lines
 * stay apart where a face has both. The brows on the two red heads don't use it: they have a dark
 * red of their own, written in place.
 */
const BROW = '#8a4308'
/**
 * Fills the open eyes and the pupils, on yellow and red heads alike. The dog, cat and monkey set
 * their own eye colours, so a change here doesn't reach them.
 */
const EYE = '#4a2008'
/**
 * Serves as a fill for open mouths and as a stroke for closed ones. It therefore has to stand out
 * against both the yellow and the red gradient, and behind the pink tongue.
 */
const MOUTH = '#6b1f14'
/**
 * Each pair is a place from 0 to 1 and a colour, in rising order. The kit reads two hex digits at
 * positions 1, 3 and 5, so the six-digit form is required: '#ffb48a' at place 0 becomes 0, 1,
 * 0.706, 0.541. A short form such as '#fff' would give a wrong green and NaN for blue.
 */
const RED = [
  [0, '#ffb48a'],
  [0.5, '#f4573d'],
  [1, '#b81a2c'],
]
/**
 * The hearts pass this to glow without the round flag, so the colours run along a straight line
 * between two points. Those points are in box coordinates and have to follow the heart: the left
 * eye of love, at x 20, runs from [11, 17] to [24, 36], from its light upper left to its dark
 * lower right.
 */
const HEART = [
  [0, '#ff9db4'],
  [0.45, '#fb4a70'],
  [1, '#c9143f'],
]

/**
 * Has the same disc, highlight position and gradient points as the kit's yellow head, so the two
 * can stand in for each other under the same eyes and pivot. The highlight is weaker, 40 instead
 * of 50. The radial gradient reaches 44 units from [25.8, 20], while the farthest edge of the disc
 * is about 40.4 away, so the darkest stop is approached but not quite met. Faces that use this
 * write out their own head part, because face() puts in the yellow one.
 */
const redHead = [
  glow(disc(32, 33, 26), RED, [25.8, 20], [69.8, 20], true),
  group(fill(disc(0, 0, 11, 5), '#ffffff', 40), { at: [24, 15.5], turn: -18 }),
]
/**
 * The eyes sit at x 22 and 42, equally far from the middle at 32; only height and radius can be
 * chosen. The white shine is a third of the radius and is shifted by the same 1.3 and -1.5 in both
 * eyes, so the light seems to come from one side. The shift doesn't grow with r: dots(29, 4.4)
 * puts shines of radius 1.47 at [23.3, 27.5] and [43.3, 27.5].
 */
const dots = (y = 30, r = 4) => [
  fill([disc(22, y, r), disc(42, y, r)], EYE),
  fill([disc(23.3, y - 1.5, r / 3), disc(43.3, y - 1.5, r / 3)], '#ffffff'),
]
/**
 * Two arches that mirror each other around x 32, from 16 to 28 and from 36 to 48. The control
 * points lie 6 above the ends, but a cubic curve with both controls at that height rises only
 * three quarters of the way, so the arches peak at y 25.5.
 */
const laughingEyes = line('M16 30c2 -6 10 -6 12 0M36 30c2 -6 10 -6 12 0', BROWN, 3.6)
/**
 * Nothing clips the teeth and the tongue to the mouth, so their own coordinates must keep them
 * inside it. The mouth spans x 16 to 48 and y 37 to 53; the teeth stay between 19 and 45 along its
 * top edge, and the tongue ends at about y 52.5, just above the lower lip. When the mouth changes
 * shape, both need to be fitted again. Several faces share this one array, so changing it in place
 * would alter them all.
 */
const bigSmile = [
  fill('M16 37h32c0 11 -7 16 -16 16s-16 -5 -16 -16z', MOUTH),
  fill('M19 37h26v4c0 2 -26 2 -26 0z', '#ffffff'),
  tongue('M23 49.500c4 -4 14 -4 18 0 -5 4 -13 4 -18 0z'),
]
/**
 * Returns a heart as path text, with x and y near its middle and size as the unit for its offsets.
 * It reaches 1.1 units to either side at the ends of its curves and 0.9 down to the tip, so
 * heart(20, 26, 9) has its tip at 20, 34.1 and its sides at 10.1 and 29.9. The tip matters to
 * callers: the hearts face puts its pivots at the feet, [26, 56] and [47, 27], so that the hearts
 * swell upwards from there.
 */
const heart = (x, y, size) => {
  // Gives an absolute point, so the centre is added. Only the starting move needs it.
  const at = (dx, dy) => `${(x + dx * size).toFixed(1)} ${(y + dy * size).toFixed(1)}`
  // Gives an offset for the lower-case c commands, which count from the current point. Adding the
  // centre here, as the helper above does, would throw the curve far out of the box.
  const by = (dx, dy) => `${(dx * size).toFixed(1)} ${(dy * size).toFixed(1)}`
  // Four curves go from the tip up the left side, over to the notch, over the right lobe and back
  // down. In units the stops are [0, 0.9], [-1.1, -0.5], [0, -0.6], [1.1, -0.5] and [0, 0.9]
  // again. Each end offset occurs once with either sign, so rounding to tenths cancels out and the
  // outline closes without a step.
  return `M${at(0, 0.9)}c${by(-0.9, -0.6)} ${by(-1.1, -1)} ${by(-1.1, -1.4)}c${by(0, -0.7)} ${by(0.9, -0.9)} ${by(1.1, -0.1)}c${by(0.2, -0.8)} ${by(1.1, -0.6)} ${by(1.1, 0.1)}c${by(0, 0.4)} ${by(-0.2, 0.8)} ${by(-1.1, 1.4)}z`
}
/**
 * The point given is the tip at the top, not the middle. The drop widens to 4.2 on either side at
 * 10.5 below it, and its round bottom reaches about 13.2 below. The size is fixed, so callers
 * scale the part instead. In grin the pivot is the tip itself, [50, 10], so the drop shrinks
 * towards its tip while it slides down the face.
 */
const drop = (x, y) => `M${x} ${y}c3.500 5 5 7.500 4.200 10.500 -1.300 3.600 -7.100 3.600 -8.400 0 -.8 -3 .7 -5.500 4.200 -10.500z`
/**
 * Builds a five-pointed star from ten corners, 36 degrees apart, that alternate between the full
 * radius and 0.46 of it. The sine goes to x and the cosine is subtracted from y, because y grows
 * downwards; so the first corner points straight up and the rest follow clockwise. sparkle(0, 0,
 * 6) starts at 0.0 -6.0, then 1.6 -2.2. The shape repeats every 72 degrees, which is why the dizzy
 * stars can turn by 144 and look the same when the animation starts over.
 */
const sparkle = (x, y, r) =>
  `M${Array.from({ length: 10 }, (_, k) => {
    const reach = k % 2 ? r * 0.46 : r
    const turn = (k * Math.PI) / 5
    return `${(x + reach * Math.sin(turn)).toFixed(1)} ${(y - reach * Math.cos(turn)).toFixed(1)}`
  }).join('L')}Z`

/** A point on an ellipse around the forehead, from 0 to 1. */
const aroundHead = (share) => {
  // Shares above 1 simply go round again, which dizzy relies on: its three stars start a third of
  // a round apart, and the last one runs from 2/3 to 1 2/3.
  const turn = 2 * Math.PI * share
  // The ellipse is 50 wide but only 11 high, centred at [32, 12], so it looks like a ring seen
  // from the side. Share 0 gives [57, 12] at the right, 0.25 gives [32, 18] at the front and 0.5
  // gives [7, 12] at the left. Rounding to whole units keeps the keyframes short and moves a star
  // by half a unit at most.
  return [Math.round(32 + 25 * Math.cos(turn)), Math.round(12 + 5.5 * Math.sin(turn))]
}

/** Hops on its chin. */
const hop = beat([0, [32, 58]], [10, [32, 61]], [21, [32, 51]], [32, [32, 60]], [42, [32, 55]], [54, [32, 58]])
/**
 * Uses the same frames as hop and has to change together with it. At frame 10 the head is lowest
 * and spreads to 107 by 91, at 21 it is highest and stretches to 95 by 106, and at 32 it lands and
 * flattens again. With other frames the head would flatten in mid-air.
 */
const squash = beat([0, [100, 100]], [10, [107, 91]], [21, [95, 106]], [32, [104, 95]], [42, [98, 102]], [54, [100, 100]])
/** Shakes with anger. */
const shake = (reach, times) =>
  beat([0, [32, 58]], ...Array.from({ length: times }, (_, k) => [8 + k * 5, [32 + (k % 2 ? reach : -reach), 58]]), [
    14 + times * 5,
    [32, 58],
  ])

/**
 * The point [32, 58] is the chin, one unit above the lowest edge of the disc, so turns and
 * squashes work from there. With at and from equal, the shapes stay where their coordinates put
 * them. Moves are spread last and may replace at, as hop does, but then the motion should begin
 * and end at [32, 58] too. A single shape or a list is accepted; lists inside it, such as
 * bigSmile, stay nested.
 */
const face = (things, moves = {}) => ({ name: 'head', things: [head, ...[things].flat()], at: [32, 58], from: [32, 58], ...moves })

/**
 * Parts that start again elsewhere, such as the sweat, the z letters and the blown heart, jump
 * while shows is 0: the heart fades out by frame 44, moves back by 46 and returns at 47. Keep
 * those frames in step, or the jump becomes visible. Lengths must also outlast the motion:
 * shake(2.6, 10) ends at 14 + 50 = 64, within the 72 of rage, while twelve swings would end at 74.
 * In hearts, late must stay under 20, as the key at 42 + late has to come before 62.
 */
export const GAME_FACES = {
  grin: {
    length: 76,
    parts: [
      face([laughingEyes, bigSmile], { turn: beat([0, 0], [12, -7], [26, 6], [40, -5], [54, 3], [68, 0]) }),
      {
        name: 'sweat',
        on: 'head',
        things: fill(drop(50, 10), WATER),
        at: keys([0, [50, 10], EASE.in], [30, [52, 25], EASE.even], [32, [49, 7], EASE.out], [58, [50, 10]]),
        from: [50, 10],
        size: keys([0, 100, EASE.even], [30, 74, EASE.even], [32, 0, EASE.back], [58, 100]),
        shows: keys([0, 100, EASE.even], [22, 100, EASE.even], [30, 0, EASE.even], [33, 100]),
      },
    ],
  },
  good: MESSAGE_FACES.like,
  angry: {
    length: 66,
    parts: [
      {
        name: 'head',
        things: [redHead, dots(33, 3.8), line('M23 51c4 -6 14 -6 18 0', MOUTH, 3.8)],
        at: shake(2, 8),
        from: [32, 58],
      },
      {
        name: 'brows',
        on: 'head',
        things: line('M14 22L27 28.500M50 22L37 28.500', '#5c0d18', 4.2),
        at: beat([0, [32, 25]], [12, [32, 22]], [20, [32, 28]], [50, [32, 27]], [62, [32, 25]]),
        from: [32, 25],
      },
    ],
  },
  dizzy: {
    length: 90,
    parts: [
      face(
        [
          line('M17 25L27 35M27 25L17 35M37 25L47 35M47 25L37 35', BROWN, 3.8),
          fill(disc(32, 47.5, 6, 5), MOUTH),
          tongue('M28 49.500c2 -2.500 6 -2.500 8 0 -2 2.500 -6 2.500 -8 0z'),
        ],
        {
          turn: beat([0, 0], [20, -10], [42, 9], [64, -5], [84, 0]),
        },
      ),
      ...[0, 1, 2].map((star) => ({
        name: `star${star}`,
        on: 'head',
        things: [fill(sparkle(0, 0, 8.5), '#fff6cf'), fill(sparkle(0, 0, 6), '#ff9d2e')],
        at: keys(...Array.from({ length: 13 }, (_, k) => [k * 7, aroundHead(k / 12 + star / 3), EASE.even])),
        turn: keys([0, 0, EASE.even], [84, 144]),
      })),
    ],
  },
  tired: {
    length: 96,
    parts: [
      face(
        [
          line('M14 23c3 -3 7 -5 11 -5M50 23c-3 -3 -7 -5 -11 -5', BROW, 3),
          line('M16 30c3 3.500 8 3.500 11 0M37 30c3 3.500 8 3.500 11 0', BROWN, 3.6),
        ],
        {
          turn: beat([0, 0], [28, -6], [60, -5], [88, 0]),
          size: beat([0, [100, 100]], [30, [96, 105]], [60, [96, 105]], [88, [100, 100]]),
        },
      ),
      {
        name: 'yawn',
        on: 'head',
        things: [fill(disc(32, 46, 8, 7.5), MOUTH), tongue('M26 49c3 -4 9 -4 12 0 -3 5 -9 5 -12 0z')],
        at: [32, 44],
        from: [32, 44],
        size: beat([0, [100, 100]], [12, [60, 40]], [34, [112, 136]], [60, [108, 130]], [76, [70, 50]], [90, [100, 100]]),
      },
    ],
  },
  love: {
    length: 70,
    parts: [
      face([fill('M18 40c8 3 20 3 28 0 0 8 -6 13 -14 13s-14 -5 -14 -13z', MOUTH), tongue('M23 49.500c4 -4 14 -4 18 0 -5 4 -13 4 -18 0z')], {
        at: hop,
        size: squash,
      }),
      ...[20, 44].map((x) => ({
        name: `eye${x}`,
        on: 'head',
        things: glow(heart(x, 26, 9), HEART, [x - 9, 17], [x + 4, 36]),
        at: [x, 27],
        from: [x, 27],
        size: beat([0, 100], [9, 78], [19, 132], [29, 92], [40, 124], [52, 98], [64, 100]),
      })),
    ],
  },
  cry: {
    length: 84,
    parts: [
      face(
        [
          line('M14 25c4 -.7 8 -3 11 -6M50 25c-4 -.7 -8 -3 -11 -6', BROW, 3.2),
          line('M16 31c3 3.500 8 3.500 11 0M37 31c3 3.500 8 3.500 11 0', BROWN, 3.6),
        ],
        {
          turn: beat([0, 0], [14, 4], [28, -4], [42, 4], [56, -3], [76, 0]),
        },
      ),
      ...[21.5, 42.5].map((x) => ({
        name: `stream${x}`,
        on: 'head',
        things: [fill(box(x - 3.5, 34, 7, 21, 3.5), WATER), fill(box(x - 1.5, 36, 2, 15, 1), '#c9ecff')],
        at: [x, 34],
        from: [x, 34],
        size: beat([0, [100, 100]], [10, [80, 40]], [26, [112, 118]], [44, [92, 96]], [60, [108, 112]], [76, [100, 100]]),
      })),
      {
        name: 'mouth',
        on: 'head',
        things: [
          fill('M24 52c0 -11 16 -11 16 0 -4 2.500 -12 2.500 -16 0z', MOUTH),
          tongue('M27.500 51.500c2 -3 7 -3 9 0 -2.500 1.500 -6.500 1.500 -9 0z'),
        ],
        at: [32, 48],
        from: [32, 48],
        size: beat([0, 100], [12, 78], [26, 116], [42, 94], [58, 112], [76, 100]),
      },
    ],
  },
  wink: {
    length: 72,
    parts: [
      face(
        [
          fill([disc(22, 30, 4.2)], EYE),
          fill(disc(23.4, 28.4, 1.4), '#ffffff'),
          line('M19 43c6 8 20 8 27 -1', MOUTH, 3.8),
          line('M15 21c3 -3 8 -4 11 -2', BROW, 3),
        ],
        {
          turn: beat([0, 6], [14, -4], [28, 11], [48, 5], [64, 6]),
        },
      ),
      {
        name: 'lid',
        on: 'head',
        things: line('M36 31c3 -5 9 -5 12 0', BROWN, 3.8),
        at: [42, 30],
        from: [42, 30],
        size: beat([0, [100, 100]], [10, [90, -70]], [18, [90, -70]], [26, [116, 118]], [40, [100, 100]]),
      },
      {
        name: 'spark',
        on: 'head',
        things: [fill(sparkle(51.5, 19, 7.4), '#ffffff'), fill(sparkle(51.5, 19, 5), '#ffb02e')],
        at: [51.5, 19],
        from: [51.5, 19],
        size: beat([0, 100], [12, 0], [24, 0], [38, 132], [50, 92], [64, 100]),
        turn: beat([0, 0], [24, -60], [50, 12], [64, 0]),
      },
    ],
  },
  sleep: {
    length: 110,
    parts: [
      face([line('M15 32c3 4 9 4 12 0M37 32c3 4 9 4 12 0', BROWN, 3.6)], {
        size: beat([0, [100, 100]], [36, [103, 96]], [72, [98, 103]], [104, [100, 100]]),
        turn: -5,
      }),
      {
        name: 'mouth',
        on: 'head',
        things: fill(disc(33, 46, 4.5, 4), MOUTH),
        at: [33, 46],
        from: [33, 46],
        size: beat([0, 100], [36, 66], [72, 128], [104, 100]),
      },
      ...[
        ['M43 13h8l-8 9h8', 3.4, [47, 17]],
        ['M53 3h6l-6 7h6', 2.8, [56, 6]],
      ].map(([d, width, place], k) => ({
        name: `z${k}`,
        things: [line(d, '#ffffff', width + 2.6), line(d, '#6a5cf0', width)],
        at: keys(
          [0, place, EASE.even],
          [44 + k * 12, [place[0] + 5, place[1] - 9], EASE.even],
          [46 + k * 12, [place[0] - 6, place[1] + 8], EASE.out],
          [100, place],
        ),
        from: place,
        size: keys([0, 100, EASE.even], [44 + k * 12, 118, EASE.even], [46 + k * 12, 20, EASE.out], [100, 100]),
        shows: keys([0, 100, EASE.even], [30 + k * 12, 100, EASE.even], [44 + k * 12, 0, EASE.even], [64 + k * 12, 100]),
      })),
    ],
  },
  happy: {
    length: 66,
    parts: [
      face([dots(29, 4.4), bigSmile, line('M16 20c3 -3 8 -3 11 -1M48 20c-3 -3 -8 -3 -11 -1', BROW, 2.8)], {
        at: hop,
        size: squash,
        turn: beat([0, 0], [20, -8], [38, 8], [56, 0]),
      }),
    ],
  },
  rage: {
    length: 72,
    parts: [
      {
        name: 'head',
        things: [redHead, dots(31, 3.8), line('M13 20L27 27M51 20L37 27', '#5c0d18', 4.6)],
        at: shake(2.6, 10),
        from: [32, 58],
      },
      {
        name: 'words',
        on: 'head',
        things: [
          fill(box(10, 39, 44, 14, 5), '#2a0a14'),
          line(
            'M17 43v6M21 43v6M15 44.800h8M15 47.200h8M29 42.500v4.500M29 49.700v.1M35 43l5 6M40 43l-5 6M37.500 42v8M46 42.500l2.500 3.500 -3 .6 3 3.400',
            '#ffffff',
            1.9,
          ),
        ],
        at: [32, 46],
        from: [32, 46],
        size: beat([0, 100], [10, 86], [18, 116], [28, 94], [38, 112], [50, 97], [64, 100]),
      },
    ],
  },
  hand: {
    length: 62,
    parts: [
      {
        name: 'blow',
        things: line('M32 3v6M53 10l-4 5M11 10l4 5M60 30h-5M4 30h5', '#ffc93c', 3.4),
        at: [32, 34],
        from: [32, 34],
        size: beat([0, 92], [10, 40], [22, 122], [36, 100], [54, 92]),
        shows: beat([0, 100], [8, 0], [14, 0], [22, 100]),
      },
      {
        name: 'fist',
        things: [
          glow(
            box(20, 46, 24, 14, 5),
            [
              [0, '#a48bff'],
              [1, '#5b33e0'],
            ],
            [32, 46],
            [32, 60],
          ),
          glow(
            'M13 24c0 -6 9 -8 11 -4 2 -5 9 -5 11 0 2 -4 9 -3 10 1 3 -2 8 0 8 5v12c0 9 -7 14 -20 14s-20 -5 -20 -14z',
            SKIN,
            [27, 20],
            [66, 20],
            true,
          ),
          line('M24 21v9M35 20v10M45 22v8', '#d9780c', 2.4),
          fill('M14 33c7 -3 16 -3 23 0 5 2 4 9 -2 9 -8 0 -14 1 -21 -1z', '#ffd76a'),
          line('M14 33c7 -3 16 -3 23 0 5 2 4 9 -2 9 -6 0 -9 0 -13 0', '#d9780c', 2.4),
        ],
        at: [32, 36],
        from: [32, 36],
        size: beat([0, 100], [11, 74], [20, 122], [31, 94], [42, 104], [54, 100]),
        turn: beat([0, 0], [11, -8], [20, 5], [42, 0]),
      },
    ],
  },
  dog: {
    length: 78,
    parts: [
      {
        name: 'head',
        things: [
          glow(
            'M32 10c14 0 21 9 21 21 0 15 -9 26 -21 26s-21 -11 -21 -26c0 -12 7 -21 21 -21z',
            [
              [0, '#ffe9c9'],
              [0.6, '#f2bd7c'],
              [1, '#cf8340'],
            ],
            [26, 18],
            [62, 18],
            true,
          ),
          fill('M32 10c-4 8 -5 16 -3 24h6c2 -8 1 -16 -3 -24z', '#fff6e6'),
          fill(disc(32, 44, 13, 10.5), '#fff6e6'),
          fill([disc(21.5, 30, 4), disc(42.5, 30, 4)], '#33190a'),
          fill([disc(22.9, 28.4, 1.4), disc(43.9, 28.4, 1.4)], '#ffffff'),
        ],
        at: beat([0, [32, 58]], [14, [32, 60]], [28, [32, 56]], [42, [32, 60]], [60, [32, 58]]),
        from: [32, 58],
        turn: beat([0, 0], [16, 9], [36, -9], [54, 5], [72, 0]),
      },
      {
        name: 'tongue',
        on: 'head',
        things: [tongue('M27.500 47h9v7c0 6 -9 6 -9 0z'), line('M32 48v6', '#d93f5f', 1.6)],
        at: [32, 47],
        from: [32, 47],
        size: beat([0, [100, 100]], [12, [100, 128]], [24, [100, 84]], [36, [100, 130]], [48, [100, 86]], [64, [100, 100]]),
      },
      {
        name: 'nose',
        on: 'head',
        things: [
          line('M32 42v4M32 46c-2 3 -7 3 -9 0M32 46c2 3 7 3 9 0', '#33190a', 2.4),
          fill('M26 38c0 -4 12 -4 12 0 0 3 -4 5 -6 5s-6 -2 -6 -5z', '#33190a'),
          fill(disc(30, 37.4, 1.8, 1), '#8f6b55'),
        ],
      },
      ...[
        ['left', 'M14 13c-8 0 -12 9 -11 19 .8 9 8 12 10 5 2 -7 4 -13 6 -19 1 -3 -2 -5 -5 -5z', [16, 15], 1],
        ['right', 'M50 13c8 0 12 9 11 19 -.8 9 -8 12 -10 5 -2 -7 -4 -13 -6 -19 -1 -3 2 -5 5 -5z', [48, 15], -1],
      ].map(([name, d, root, way]) => ({
        name,
        on: 'head',
        things: fill(d, '#9a5526'),
        at: root,
        from: root,
        turn: beat([0, 0], [14, 22 * way], [28, -6 * way], [42, 18 * way], [56, -3 * way], [70, 0]),
      })),
    ],
  },
  cat: {
    length: 80,
    parts: [
      ...[
        ['left', 'M9 30L10 8c.3 -3 3 -3.500 5 -1.500L29 18z', 'M14 24L14 13 22 19z', [16, 24], 1],
        ['right', 'M55 30L54 8c-.3 -3 -3 -3.500 -5 -1.500L35 18z', 'M50 24L50 13 42 19z', [48, 24], -1],
      ].map(([name, d, inner, root, way]) => ({
        name,
        on: 'head',
        things: [fill(d, '#f08a2c'), fill(inner, '#ffb3b8')],
        at: root,
        from: root,
        turn: beat([0, 0], [16, -12 * way], [24, 7 * way], [32, -10 * way], [44, 0]),
      })),
      {
        name: 'head',
        things: [
          glow(
            'M32 13c15 0 25 9 25 22S47 57 32 57 7 48 7 35s10 -22 25 -22z',
            [
              [0, '#ffdca0'],
              [0.5, '#ffab45'],
              [1, '#e0701a'],
            ],
            [26, 20],
            [66, 20],
            true,
          ),
          fill('M27 13.500h3v9h-3zM34 13.500h3v9h-3zM30.500 13.300h3v12h-3z', '#d9651a'),
          fill(disc(32, 45, 12, 8.5), '#fff3df'),
          fill('M28.500 39h7c0 3 -2 4.500 -3.500 4.500s-3.500 -1.500 -3.500 -4.500z', '#ff7a8f'),
          line('M32 43v2M32 45c-2 3.500 -7 3 -8 0M32 45c2 3.500 7 3 8 0', '#6b2a10', 2.2),
          line('M3 38l11 2M4 47l10 -2M61 38l-11 2M60 47l-10 -2', '#ffffff', 1.8, { shows: 90 }),
        ],
        at: [32, 58],
        from: [32, 58],
        turn: beat([0, 0], [18, -8], [40, 8], [60, -2], [74, 0]),
      },
      ...[20.5, 43.5].map((x) => ({
        name: `eye${x}`,
        on: 'head',
        things: [
          fill(disc(x, 32, 5.6), '#ffffff'),
          fill(disc(x, 32, 4.6), '#3fbf6a'),
          fill(disc(x, 32, 2.2, 4), '#1c130a'),
          fill(disc(x + 1.5, 30, 1.3), '#ffffff'),
        ],
        at: [x, 32],
        from: [x, 32],
        size: beat([0, [100, 100]], [24, [100, 100]], [29, [104, 10]], [34, [100, 100]], [42, [110, 112]], [70, [100, 100]]),
      })),
    ],
  },
  monkey: {
    length: 80,
    parts: [
      ...[7.5, 56.5]
        .map((x) => ({
          name: `ear${x}`,
          on: 'head',
          things: [fill(disc(x, 33, 7.5, 9), '#7a4422'), fill(disc(x, 33, 4.4, 5.6), '#f3b98a')],
          at: [x, 33],
          from: [x < 32 ? 14 : 50, 33],
          size: beat([0, 100], [14, 122], [26, 90], [40, 118], [56, 100]),
        }))
        .map((ear) => ({ ...ear, at: ear.from })),
      {
        name: 'head',
        things: [
          glow(
            disc(32, 32, 24, 25),
            [
              [0, '#b9794a'],
              [0.6, '#8a4f28'],
              [1, '#5f3013'],
            ],
            [26, 18],
            [62, 18],
            true,
          ),
          fill('M32 26c-3 -7 -17 -6 -17 6 0 5 2 8 3 10 -2 10 5 15 14 15s16 -5 14 -15c1 -2 3 -5 3 -10 0 -12 -14 -13 -17 -6z', '#ffd6ab'),
          fill([disc(24, 32, 3.8), disc(40, 32, 3.8)], '#33190a'),
          fill([disc(25.3, 30.5, 1.3), disc(41.3, 30.5, 1.3)], '#ffffff'),
          fill([disc(30, 39.5, 1.1), disc(34, 39.5, 1.1)], '#8a4f28'),
        ],
        at: hop,
        from: [32, 58],
        turn: beat([0, 0], [16, -9], [34, 9], [56, 0]),
      },
      {
        name: 'mouth',
        on: 'head',
        things: [
          fill('M22 44c6 3 14 3 20 0 0 6 -4 10 -10 10s-10 -4 -10 -10z', MOUTH),
          fill('M24 45c5 2 11 2 16 0v2c-4 2 -12 2 -16 0z', '#ffffff'),
        ],
        at: [32, 45],
        from: [32, 45],
        size: beat([0, [100, 100]], [12, [90, 60]], [22, [106, 120]], [34, [92, 70]], [46, [104, 114]], [62, [100, 100]]),
      },
    ],
  },
  laugh: {
    length: 88,
    parts: [
      {
        name: 'head',
        things: [head, line('M15 25l11 4 -11 4M49 25l-11 4 11 4', BROWN, 3.6), bigSmile],
        at: beat([0, [32, 33]], [14, [29, 35]], [30, [35, 31]], [46, [29, 35]], [62, [34, 32]], [80, [32, 33]]),
        from: [32, 33],
        turn: beat([0, -16], [14, -34], [30, 18], [46, -32], [62, 6], [80, -16]),
      },
      ...[
        ['left', drop(7, 30), [9, 31]],
        ['right', drop(57, 30), [55, 31]],
      ].map(([name, d, eye]) => ({
        name,
        on: 'head',
        things: fill(d, WATER),
        at: eye,
        from: eye,
        size: beat([0, 100], [14, 134], [30, 76], [46, 132], [62, 88], [80, 100]),
      })),
    ],
  },
  kiss: {
    length: 82,
    parts: [
      face(
        [
          fill(disc(22, 30, 4.2), EYE),
          fill(disc(23.4, 28.4, 1.4), '#ffffff'),
          line('M36 31c3 -5 9 -5 12 0', BROWN, 3.8),
          line('M15 21c3 -3 8 -4 11 -2', BROW, 3),
        ],
        {
          turn: beat([0, 0], [16, -8], [30, 7], [56, 2], [74, 0]),
        },
      ),
      {
        name: 'lips',
        on: 'head',
        things: line('M29 39c7 -2 7 4.500 1 5 6 .5 6 7 -1 5', MOUTH, 3.4),
        at: [32, 44],
        from: [32, 44],
        size: beat([0, 100], [16, 72], [28, 124], [42, 96], [56, 100]),
      },
      {
        name: 'heart',
        things: glow(heart(49, 45, 10), HEART, [39, 35], [54, 58]),
        at: keys([0, [49, 46], EASE.soft], [18, [49, 46], EASE.out], [44, [57, 20], EASE.even], [46, [36, 45], EASE.out], [72, [49, 46]]),
        from: [49, 46],
        size: keys([0, 100, EASE.soft], [18, 112, EASE.out], [44, 60, EASE.even], [46, 0, EASE.back], [72, 100]),
        shows: keys([0, 100, EASE.even], [30, 100, EASE.even], [44, 0, EASE.even], [47, 100]),
        turn: beat([0, 10], [26, -14], [46, 10]),
      },
    ],
  },
  eyes: {
    length: 84,
    parts: [
      face([
        fill('M14 27h13c0 10 -13 10 -13 0zM37 27h13c0 10 -13 10 -13 0z', '#ffffff'),
        line('M13.500 27h14M36.500 27h14', BROWN, 3.2),
        line('M24 47c7 3 15 1 20 -6', MOUTH, 3.8),
      ]),
      {
        name: 'pupils',
        on: 'head',
        things: fill([disc(23, 29.8, 2.7), disc(46, 29.8, 2.7)], EYE),
        at: beat([0, [0, 0]], [20, [-5, 0]], [38, [-5, 0]], [54, [1, 0]], [76, [0, 0]]),
      },
      {
        name: 'brows',
        on: 'head',
        things: line('M14 20c4 -2.500 9 -2.500 12 -1M38 18c4 -3 9 -3 12 0', BROW, 3.2),
        at: beat([0, [0, 0]], [30, [0, 0]], [40, [0, -4]], [48, [0, 0]], [56, [0, -4]], [70, [0, 0]]),
      },
    ],
  },
  hearts: {
    length: 76,
    parts: [
      ...[
        ['large', heart(26, 38, 19.5), [26, 56], 0],
        ['small', heart(47, 17, 11.5), [47, 27], 10],
      ].map(([name, d, foot, late]) => ({
        name,
        things: [
          glow(d, HEART, name === 'large' ? [4, 16] : [35, 5], name === 'large' ? [28, 58] : [50, 31]),
          name === 'large' ? tilted(13, 27, 5, 3, 0) : tilted(41, 12, 3, 1.9, 0),
        ],
        at: foot,
        from: foot,
        size: beat([0, 100], [9 + late, 80], [20 + late, 122], [30 + late, 93], [42 + late, 108], [62, 100]),
        turn: beat([0, late ? 14 : -9], [20 + late, late ? -6 : 8], [42 + late, late ? 20 : -14], [68, late ? 14 : -9]),
      })),
    ],
  },
  cool: {
    length: 80,
    parts: [
      face([line('M20 45c6 7 18 7 25 -1', MOUTH, 3.8), dots(29, 3.6)], { turn: beat([0, 0], [30, 0], [40, 7], [56, -3], [72, 0]) }),
      {
        name: 'glasses',
        on: 'head',
        things: [
          fill('M6 23h52v4l-2 .5c0 9 -4 12 -10 12 -7 0 -10 -4 -11 -11h-6c-1 7 -4 11 -11 11 -6 0 -10 -3 -10 -12l-2 -.5z', '#17132b'),
          fill('M12 27h12l-9 9c-2 -2 -3 -5 -3 -9zM39 27h9l-8 8c-.6 -2 -1 -5 -1 -8z', '#7a6cff', 70),
        ],
        at: keys([0, [32, 30], EASE.out], [16, [32, 10], EASE.in], [32, [32, 32], EASE.soft], [42, [32, 29], EASE.soft], [52, [32, 30]]),
        from: [32, 30],
        turn: beat([0, 0], [16, -16], [32, 0]),
      },
    ],
  },
}
