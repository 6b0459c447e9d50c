// Draws the built-in avatars into public/avatars: `node scripts/avatars.mjs`. All faces share the head and the light from the upper left;
// each has its own hair, clothes and accessory. They are stored as bitmaps, because lists show many faces, and a phone draws bitmaps far
// faster than vectors.
import { mkdirSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { runnerImport } from 'vite'
import { findChromium } from './chromium.mjs'
import {
  blend,
  both,
  CLOTH,
  dot,
  each,
  FACE,
  faint,
  GOLD,
  HAIR,
  HEAD,
  INK,
  LASHES,
  line,
  OWN,
  oval,
  paint,
  SHOULDERS,
  SKIN,
  shape,
  shine,
} from './pen.mjs'

/**
 * Returns the markup of the face. SVG paints in the order of this list, so glasses cover the eyes
 * and brows. A default replaces undefined only: an empty `brow` draws no brows, as for `av-44`,
 * and an empty `smile` leaves out the mouth and the cheeks, as for `av-26` and `av-32`, whose
 * mouths are part of `front`. Parts that don't apply have to be filtered out, because `join` would
 * write "false" into the picture.
 */
function features({ skin, hair, brow = hair[1], lashes, beard, glasses = '', freckles, smile = 'M91.500 112q8.500 7 17 0' }) {
  // Each skin needs at least three colours: the third one draws the nose and the freckles here,
  // and the shadow on the neck in `person`.
  const shade = SKIN[skin][2]
  // The path of a brow and its line width, read below as `soft[0]` and `soft[1]`. With `lashes`
  // the brows are thinner, 2 instead of 3.2, the eyes get lashes and the mouth another colour. The
  // white highlights of the eyes are placed one by one, at 86.8 and 110.8, because both lie 1.2 to
  // the left of their eye, towards the light.
  const soft = lashes ? ['M80.500 79q5.500-4 12.500-1.600', 2] : ['M80 79.500q6-3.500 13-.5', 3.2]
  return [
    smile && both(oval(79.5, 103.5, 6.5, 4.3, '#ff5f72', faint(beard ? 0.14 : 0.22))),
    freckles &&
      both(
        each(
          [
            [77, 99.5],
            [82, 101],
            [79, 104.5],
            [85, 104],
          ],
          (x, y) => dot(x, y, 0.9, shade, faint(0.7)),
        ),
      ),
    both(oval(88, 89.5, 3.5, 4.3, INK) + (lashes ? shape(LASHES, INK) : '')),
    dot(86.8, 87.8, 1.3, '#fff') + dot(110.8, 87.8, 1.3, '#fff'),
    brow && both(line(soft[0], brow, soft[1])),
    line('M100.500 93q2.800 6-1.500 7.500', shade, 1.8, faint(0.75)),
    smile && line(smile, lashes ? '#c0485f' : '#9c4a48', 2.6),
    glasses,
  ]
    .filter(Boolean)
    .join('')
}

/* Layers from back to front: `back` hair, clothes with `collar`, head, `front` hair, `extra`. */
const people = {
  'av-53': {
    skin: 'sand',
    hair: ['#74493a', '#2e1a1c'],
    cloth: ['#f8eee2', '#c9b5a2'],
    lashes: true,
    ears: false,
    back: shape('M57 90c-4-44 17-60 44-60s47 18 43 62c-1 18-1 28-5 38q-39 14-77 0c-5-12-4-26-5-40Z', HAIR),
    front:
      shape(
        'M64 118c-7-52 6-78 37-78 32 0 43 24 36 78-3-6-5-14-6-24-1-14-6-24-14-31-12 10-28 14-42 12-5 5-6 12-6 20-1 9-2 17-5 23Z',
        HAIR,
      ) + shine('M75 58c6-8 15-12 26-12'),
    collar: shape('M80 138q20 12 40 0l4 16q-24 13-48 0Z', CLOTH) + line('M79 146q21 12 42 0', '#a8927e', 1.5, faint(0.5)),
  },
  'av-54': {
    skin: 'olive',
    hair: ['#55433f', '#1d1518'],
    cloth: ['#8299c2', '#465473'],
    beard: true,
    front:
      shape('M67 88c-8-36 10-56 37-54 26 0 38 22 29 54-1-10-3-17-7-22-13 3-33 1-43-8-7 6-12 14-16 30Z', HAIR) +
      shine('M78 50c6-6 14-9 24-9', 0.16),
    collar: shape('M81 142q19 16 38 0l4 7q-23 20-46 0Z', '#53658c'),
  },
  'av-27': {
    skin: 'cocoa',
    hair: ['#683b26', '#24110d'],
    cloth: ['#2fbcae', '#0d6470'],
    lashes: true,
    back: each(
      [
        [100, 62, 44],
        [64, 70, 26],
        [136, 70, 26],
        [58, 98, 22],
        [142, 98, 22],
        [74, 42, 24],
        [126, 42, 24],
      ],
      (x, y, r) => dot(x, y, r, HAIR),
    ),
    front:
      shape('M70 84c0-22 10-32 30-32s30 10 30 32c6-26-6-44-30-44S64 58 70 84Z', HAIR) +
      shape('M66 66c6-16 18-24 34-24s28 8 34 24l-4 7c-5-14-15-21-30-21s-25 7-30 21Z', '#ff8a5c') +
      shine('M72 62c5-8 13-13 22-14', 0.4),
    extra: both(`<circle cx="66" cy="109" r="7" fill="none" stroke="${GOLD}" stroke-width="2.600"/>`),
    collar: shape('M80 146q20 26 40 0l-4-4q-16 12-32 0Z', FACE) + line('M78 145q22 30 44 0', '#0a5560', 2.4, faint(0.5)),
  },
  'av-24': {
    skin: 'porcelain',
    hair: ['#6a4780', '#22142f'],
    cloth: ['#55536f', '#25243a'],
    front:
      shape('M70 82c-6-26 4-44 28-48 10-8 30-2 34 12 6 10 4 26-2 36-1-9-2-15-6-19-14 4-32 2-42-6-7 6-10 14-12 25Z', HAIR) +
      shine('M80 52c8-7 18-9 28-8', 0.18),
    extra:
      line('M64 88c-2-38 14-58 36-58s38 20 36 58', '#f7f3ff', 5.5) +
      both(shape('M58 84q0-6 6-6h4v28h-4q-6 0-6-6Z', '#f4426e') + shape('M66 78h3q4 0 4 4v20q0 4-4 4h-3Z', '#a31f45')),
    collar: shape('M70 149q30 27 60 0l10 11q-40 36-80 0Z', '#33324a') + line('M90 170v22M110 170v22', '#f7f3ff', 2.4, faint(0.8)),
  },
  'av-23': {
    skin: 'porcelain',
    hair: ['#5a3a30', '#281618'],
    cloth: ['#f1e4d6', '#bda792'],
    own: ['#7aa4ff', '#2748b8'],
    lashes: true,
    ears: false,
    back: shape('M54 100c-6-50 14-72 46-72s52 22 46 72c-1 30 6 44 14 58H40c8-14 15-28 14-58Z', OWN),
    front: shape('M68 80c2-24 13-36 32-36s30 12 32 36c-8-8-19-16-29-26-8 10-22 19-35 26Z', HAIR),
    extra:
      shape(
        'M54 100c-4-46 14-72 46-72s50 26 46 72c-1 30-16 46-46 50-30-4-45-20-46-50Zm16-16c0 27 12 46 30 46s30-19 30-46c0-22-12-36-30-36S70 62 70 84Z',
        OWN,
        ' fill-rule="evenodd"',
      ) +
      shape('M60 126c14 20 44 28 82 8 8 16 4 34-12 46-28 2-62-10-76-26 0-10 2-20 6-28Z', OWN) +
      line('M65 139c20 15 47 19 73 9M73 156c17 8 35 11 55 8', '#14338f', 1.8, faint(0.35)) +
      shine('M64 62c6-14 18-22 32-23', 0.3),
  },
  'av-28': {
    skin: 'sand',
    hair: ['#4a4166', '#14101f'],
    cloth: ['#6474cf', '#2b3170'],
    front:
      shape('M70 78c0-12 4-20 12-26h38c7 6 10 14 10 26-5-6-9-12-12-16H82c-4 4-8 10-12 16Z', HAIR) +
      each(
        [
          [73, 66, 9],
          [75, 54, 12],
          [87, 44, 14],
          [103, 41, 15],
          [118, 46, 13],
          [127, 58, 11],
          [129, 70, 8],
          [84, 58, 10],
          [98, 56, 11],
          [113, 58, 10],
        ],
        (x, y, r) => dot(x, y, r, HAIR),
      ) +
      shine('M78 50c3-5 7-8 12-9M98 36c4-2 8-2 12 0', 0.18),
    glasses:
      both(
        `<circle cx="87.500" cy="90" r="11" fill="#bcd0ff" fill-opacity=".16" stroke="#ffd98a" stroke-width="2.200"/>${line('M76.500 88l-7-2', '#ffd98a', 2.2)}`,
      ) + line('M98.500 88q1.500-1.500 3 0', '#ffd98a', 2.2),
    collar:
      shape('M112 152l15-3 7 46-16 4Z', '#ec9338') +
      shape('M75 138c16 12 34 12 50 0l8 17c-22 15-44 15-66 0Z', '#ffb45c') +
      line('M73 149c18 11 36 11 54 0', '#b9651c', 1.8, faint(0.45)),
  },
  'av-31': {
    skin: 'porcelain',
    hair: ['#ffa566', '#b8441f'],
    cloth: ['#ffd3de', '#e07a98'],
    lashes: true,
    freckles: true,
    back: dot(100, 28, 17, HAIR) + shape('M66 96c-8-40 8-60 34-60s42 20 34 60Z', HAIR),
    front:
      shape('M66 104c-7-42 5-65 34-65s41 23 34 65c-2-14-4-28-10-38-6 5-12 7-18 7l-3-6-4 7c-10 0-17-2-23-6-6 8-8 22-10 36Z', HAIR) +
      shine('M90 21c3-4 8-6 13-5M78 54c5-6 12-9 20-9', 0.4),
    collar:
      shape('M80 142q20 17 40 0l5 8q-25 19-50 0Z', '#fff4f7') +
      shape('M64 158l13-9 9 45H64ZM136 158l-13-9-9 45h22Z', '#5f7be8') +
      shape('M60 190q40 8 80 0l4 80H56Z', '#5f7be8') +
      both(dot(76, 197, 4, '#ffe08a')),
  },
  'av-30': {
    skin: 'olive',
    hair: ['#57402f', '#1e120e'],
    cloth: ['#3b5084', '#16203d'],
    own: ['#c8924b', '#6b441a'],
    front: shape('M68 94c-4-14-3-24 1-32h62c4 8 5 18 1 32-2-8-3-13-5-20H73c-2 7-3 12-5 20Z', HAIR),
    extra:
      shape('M60 64c-6-24 16-37 42-36 26 0 42 14 38 36q-40 10-80 0Z', OWN) +
      line('M100 28c-3 10-3 22-1 34M82 31c-7 9-11 20-11 31M118 31c7 9 11 20 11 31', '#4f300f', 1.4, faint(0.35)) +
      dot(100, 28, 3, '#6b441a') +
      shape('M64 62q36 8 72 0c3 6 1 11-4 13q-32-9-64 0c-5-2-7-7-4-13Z', '#7a5023') +
      shine('M72 48c6-7 14-11 24-12', 0.25) +
      shape('M84 108c5-5 12-6 16-2 4-4 11-3 16 2 2 3 5 3 7 1-2 7-13 9-23 3-10 6-21 4-23-3 2 2 5 2 7-1Z', '#2e1c14'),
    smile: 'M94 117q6 4 12 0',
    collar:
      shape('M74 139c17 12 35 12 52 0l9 18c-24 16-46 16-70 0Z', '#edb64f') + line('M72 150c18 10 38 10 56 0', '#8f5f10', 1.8, faint(0.45)),
  },
  'av-43': {
    skin: 'sand',
    hair: ['#faf7fc', '#a79fb8'],
    brow: '#8d849e',
    cloth: ['#9a4a8a', '#471f4a'],
    lashes: true,
    ears: false,
    back: shape('M58 92c-4-42 14-62 43-62 28 0 45 20 41 62-2 28 2 52 8 70H50c6-18 10-42 8-70Z', HAIR),
    front:
      shape('M64 116c-7-52 6-76 37-76 32 0 42 24 35 76-2-30-11-46-33-62-12 16-25 26-32 40-3 8-4 16-7 22Z', HAIR) +
      shine('M75 62c5-10 12-14 20-15', 0.8),
    glasses:
      both(
        `${shape('M76 84c6-4 16-4 22 0 1 8-3 15-10 15s-12-6-12-15Z', '#fff', ' fill-opacity=".16" stroke="#3b2350" stroke-width="2.200"')}${line('M76 84l-6-3', '#3b2350', 2.2)}`,
      ) + line('M98 86q2-1.500 4 0', '#3b2350', 2.2),
    collar: line('M80 146q20 26 40 0', '#fff3da', 2.6, ' stroke-dasharray=".1 4.200"'),
  },
  'av-26': {
    skin: 'porcelain',
    hair: ['#f0935a', '#8f3d18'],
    cloth: ['#efbd59', '#9a6418'],
    own: ['#62d69a', '#1d6b46'],
    beard: true,
    smile: '',
    front:
      shape('M68 84c0 34 10 56 32 56s32-22 32-56c-3 8-4 14-8 18-6-4-16-5-24-2-8-3-18-2-24 2-4-4-5-10-8-18Z', HAIR) +
      shape('M90 110q10-3 20 0-1 8-10 8t-10-8Z', '#7a2f2a') +
      shape('M92.500 110q7.500-2 15 0v2.200h-15Z', '#fff'),
    extra:
      shape('M64 72c-4-30 14-44 36-44s40 14 36 44Z', OWN) +
      shape('M62 62c24-8 52-8 76 0 3 5 3 11 0 16-24-7-52-7-76 0-3-5-3-11 0-16Z', '#2c7a54') +
      line('M72 61v13M82 59v13M92 58v13M102 58v13M112 59v13M122 60v13M131 62v13', '#1b5a3c', 1.6, faint(0.5)) +
      dot(100, 27, 8, '#e9fff0') +
      shine('M74 52c5-9 13-14 22-15', 0.35),
    collar: shape('M76 142l24 22-18 16-20-24ZM124 142l-24 22 18 16 20-24Z', '#b57a22') + line('M100 166v100', '#7a4c10', 2, faint(0.5)),
  },
  'av-29': {
    skin: 'bronze',
    hair: ['#784030', '#2a1213'],
    cloth: ['#fff6ea', '#f3c3a4'],
    lashes: true,
    bare: true,
    back: shape('M58 92c-6-42 16-62 43-62s47 20 41 62c-2 18 6 26 4 44 6 14 0 34-12 44H66c-12-10-18-30-12-44-2-18 6-26 4-44Z', HAIR),
    front: shape('M67 96c-7-36 10-56 33-56s40 20 33 56c-3-20-12-30-26-40-14 12-30 20-40 40Z', HAIR),
    extra:
      each(
        [
          [72, 54, '#ff6f8e'],
          [86, 43, '#fff'],
          [101, 39, '#ffb03a'],
          [116, 43, '#ff6f8e'],
          [129, 54, '#fff'],
        ],
        (x, y, color) =>
          each([[0], [72], [144], [216], [288]], (turn) => oval(x, y - 5, 3.4, 4.6, color, ` transform="rotate(${turn} ${x} ${y})"`)) +
          dot(x, y, 2.6, '#ffcf5a'),
      ) + both(shape('M64.500 106l3 6-3 8-3-8Z', GOLD)),
    collar: line('M80 150q20 22 40 0', GOLD, 1.8) + shape('M100 161l3 4-3 5-3-5Z', GOLD),
  },
  'av-44': {
    skin: 'olive',
    hair: ['#4d3a54', '#0d080f'],
    brow: '',
    cloth: ['#472648', '#120a14'],
    own: ['#ff5fae', '#3a1f7a'],
    front:
      shape('M68 86c-6-34 10-52 33-52s38 18 31 52c-2-14-6-22-12-27-14-3-30-2-42 2-5 5-8 13-10 25Z', HAIR) +
      line('M76 54c12-10 32-12 46-4M74 62c12-9 34-11 50-3', '#fff', 1.8, faint(0.2)),
    glasses:
      both(`${shape('M73 82h25c1 10-3 18-12 18s-14-8-13-18Z', OWN)}${line('M78 86l7 9', '#fff', 2.4, faint(0.5))}`) +
      line('M70 83q30-4 60 0', '#0d080f', 3),
    collar:
      shape('M80 134q20 12 40 0l4 22q-24 14-48 0Z', '#241828') +
      shape('M56 160l24-14 20 50-22 20ZM144 160l-24-14-20 50 22 20Z', '#5e2c57') +
      line('M80 146l20 50 20-50', '#ff5fae', 1.8, faint(0.8)),
    smile: 'M93 113q9 4 15-1.500',
  },
  'av-32': {
    skin: 'bronze',
    hair: ['#54322a', '#170b0c'],
    cloth: ['#d93350', '#5c0d1d'],
    own: ['#ffeaa8', '#dd9420'],
    beard: true,
    smile: '',
    front:
      shape('M68 84c-2 32 8 52 32 52s34-20 32-52c-2 9-3 15-8 20-5-4-15-5-24-2-9-3-19-2-24 2-5-5-6-11-8-20Z', HAIR) +
      line('M92 112q8 5.500 16 0', '#f0a396', 2.8) +
      shape('M67 86c-6-34 8-48 33-48s39 14 33 48c-2-12-5-18-9-22q-24-9-48 0c-4 4-7 10-9 22Z', HAIR),
    extra: `<g transform="rotate(9 104 40)">${shape('M78 50l-5-30 15 11 12-20 12 20 15-11-5 30q-22-6-44 0Z', OWN, ' stroke="#a86410" stroke-width="1.400"')}${each(
      [
        [73, 19],
        [100, 10],
        [127, 19],
      ],
      (x, y) => dot(x, y, 3, '#fff3cf'),
    )}${dot(100, 38, 4, '#f4426e')}${both(dot(86, 40, 2.4, '#7fb0ff'))}</g>`,
    collar:
      shape('M84 146q16 13 32 0l-16 50Z', '#fff4ea') +
      shape('M62 156l22-11 16 48-14 26ZM138 156l-22-11-16 48 14 26Z', '#7d1226') +
      line('M84 146l16 48 16-48', '#f2bb4e', 1.8) +
      shape('M100 156l-13-7v15ZM100 156l13-7v15Z', '#2b0d14') +
      dot(100, 156.5, 3.2, '#4a1420'),
  },
}

/**
 * Stacks the layers of one person; what comes later covers what comes before. The head is painted
 * after the ears and hides their inner halves, and the collar comes before the head, so that it
 * can't cover the chin. `ears: false` belongs to people whose hair hangs over them. `bare` paints
 * the shoulders in the colour of the skin and puts a lower piece of cloth over them. Layers that a
 * person doesn't have are empty and drop out in the filter.
 */
function person(who) {
  const { back = '', front = '', extra = '', collar = '', bare, ears = true, smile } = who
  const shade = SKIN[who.skin][2]
  // True only if the person has a beard and draws the mouth in `front`. Then `front` goes below
  // the features, so that the beard doesn't cover the nose. `smile` has no default here, unlike in
  // `features`: for `av-54`, which has `beard` but no `smile`, it is undefined and not empty, so
  // the hair stays on top and `beard` merely makes the cheeks paler, 0.14 instead of 0.22.
  const bearded = who.beard && smile === ''
  return [
    back,
    shape(SHOULDERS, bare ? FACE : CLOTH),
    bare && shape('M24 204c20-18 50-18 76-8 26-10 56-10 76 8l4 66H20Z', CLOTH),
    both(line('M50 206c4 18 4 40 2 64', '#1a0f2e', 2.4, faint(0.16))),
    shape('M86 116h28v30c0 12-28 12-28 0Z', FACE) + shape('M86 116h28v19c-8 7-20 7-28 0Z', shade, faint(0.4)),
    collar,
    ears && both(oval(68.5, 91, 5.5, 7.5, FACE)),
    shape(HEAD, FACE),
    bearded ? front + features(who) : features(who) + front,
    extra,
  ]
    .filter(Boolean)
    .join('')
}

/** The background of large pictures: a city at night with a few lit windows. */
const ROOFS = 'M0 640V470h46v-34h52v58h34v-76h60v40h96v-60h54v92h38v-48h58v-38h42v236Z'
/**
 * The upper left corners of the windows, in units of the 480 × 640 picture; each window is 9 wide
 * and 12 high. They have to lie on a building of ROOFS: [62, 456] is on the second one, which
 * reaches from x = 46 to 98 and begins at y = 436. Whoever moves a roof has to move its windows
 * too.
 */
const WINDOWS = [
  [14, 490],
  [62, 456],
  [78, 484],
  [150, 440],
  [168, 470],
  [300, 420],
  [322, 450],
  [396, 466],
  [414, 498],
  [452, 428],
  [452, 460],
  [20, 540],
  [400, 540],
  [450, 520],
]
/**
 * Position and radius, in units of the large picture. The stars end at y = 226, well above the
 * highest roof at 398, and none of them touches the moon, which has a radius of 34 around (98,
 * 118).
 */
const STARS = [
  [206, 52, 2.4],
  [286, 34, 1.8],
  [352, 92, 2.6],
  [418, 48, 2],
  [436, 150, 2.2],
  [40, 226, 2],
  [392, 222, 1.6],
  [60, 40, 1.8],
  [150, 30, 1.6],
]
/**
 * Built once, because it is the same for all large pictures. The windows come after the roofs,
 * which would otherwise dim them. All windows are joined into one path, such as `M62 456h9v12h-9Z`
 * for the second, so that one fill and one opacity serve them all.
 */
const night = [
  each(STARS, (x, y, r) => dot(x, y, r, '#fff', faint(0.75))),
  dot(98, 118, 34, '#fff8e4', faint(0.92)),
  shape(ROOFS, '#170f3a', faint(0.2)),
  shape(WINDOWS.map(([x, y]) => `M${x} ${y}h9v12h-9Z`).join(''), '#ffe6a0', faint(0.6)),
].join('')

/**
 * Makes a complete SVG document. `from` and `to` are the background colours from the catalogue,
 * while `who` comes from `people`. The gradients can have the same short ids in each picture,
 * since each one is a document of its own.
 */
function picture({ from, to }, who, large) {
  // Both sizes have the proportions of the bitmaps made at the end, which are 1.5 times as large:
  // 720 × 960 and 192 × 192. A change here needs the same change there, or the two no longer fit
  // each other.
  const [width, height] = large ? [480, 640] : [128, 128]
  // `g` is the diagonal background and `m` a white glow that fades to nothing at its edge. The
  // others hold the colours of the person. `x` exists only for people with `own`, so a person who
  // paints with OWN needs that pair too.
  const paints = [
    `<linearGradient id="g" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`,
    '<radialGradient id="m"><stop stop-color="#fff" stop-opacity=".5"/><stop offset=".45" stop-color="#fff" stop-opacity=".16"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient>',
    blend(SKIN[who.skin], 's') + blend(who.hair, 'h') + blend(who.cloth, 'c') + (who.own ? blend(who.own, 'x') : ''),
  ].join('')
  // The large picture has its glow around (98, 118), the same point as the moon in `night`, so the
  // two have to move together. The small one gets a glow in its upper left corner and no city.
  const ground =
    shape(`M0 0h${width}v${height}H0Z`, 'url(#g)') + (large ? dot(98, 118, 300, 'url(#m)') + night : dot(30, 26, 84, 'url(#m)'))
  // The people are drawn around x = 100, and the matrix brings that to the middle: 2.7 × 100 - 30
  // = 240 of 480, and 1.03 × 100 - 39 = 64 of 128. The eyes, at y = 89.5, come to about 290 and
  // 67. The body reaches further down than either picture, whose edge cuts it off.
  const place = large ? 'matrix(2.700 0 0 2.700 -30 48)' : 'matrix(1.030 0 0 1.030 -39 -25)'
  // The group hands its round line ends down to the lines inside it. The collar of `av-43` relies
  // on this: its dashes are 0.1 long, and the round ends turn them into a row of dots.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}"><defs>${paints}</defs>${ground}<g transform="${place}" stroke-linecap="round" stroke-linejoin="round">${person(who)}</g></svg>\n`
}

/**
 * Vite compiles the TypeScript module, so that this script and the app share one catalogue of ids
 * and background colours. `configFile: false` keeps the configuration of the app out of it.
 */
const { module: catalogue } = await runnerImport('./src/ui/identity/avatars.ts', { configFile: false, logLevel: 'error' })
/**
 * Starts from this script and not from the working directory. The slash at the end matters:
 * without it, `new URL(name, out)` would replace `avatars` instead of adding to it.
 */
const out = new URL('../public/avatars/', import.meta.url)
mkdirSync(out, { recursive: true })
const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
// The catalogue decides what is drawn. An avatar without an entry in `people` stops the script
// with a TypeError, and a person who isn't in the catalogue is skipped without a message. `size`
// gathers the last two numbers of a row: `av-27` gives `av-27.webp` at 720 × 960 and
// `av-27-t.webp` at 192 × 192.
for (const avatar of catalogue.AVATARS)
  for (const [suffix, large, ...size] of [
    ['', true, 720, 960],
    ['-t', false, 192, 192],
  ]) {
    // `paint` runs in the browser and gets a single argument, here the array of the SVG text, the
    // width, the height and 0.86. The order has to match what `paint` takes apart.
    const { webp } = await page.evaluate(paint, [picture(avatar, people[avatar.id], large), ...size, 0.86])
    // The picture arrives as base64 text, because a page can hand back only data that can be
    // serialised. The last argument makes Node decode it into bytes.
    writeFileSync(new URL(`${avatar.id}${suffix}.webp`, out), webp, 'base64')
  }
// An open browser would keep the script from ending.
await browser.close()
