// Draws the faces that people answer a message with, into public/reactions: each as an animation that begins and ends in the same pose,
// and as a picture of that pose. `node scripts/reactions.mjs`
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright-core'
import { findChromium } from './chromium.mjs'
import { box, disc, EASE, fill, group, keys, layers, line, outlines } from './stage/lottie.mjs'

const FPS = 60
const SIDE = 64
const STILL = 108

const still = (k) => ({ a: 0, k })
const shapesOf = (drawn) => [drawn].flat().flatMap((shape) => (typeof shape === 'string' ? outlines(shape) : shape))
const channel = (hex, at) => Math.round((Number.parseInt(hex.slice(at, at + 2), 16) / 255) * 1000) / 1000
const stops = (colors) => colors.flatMap(([place, hex]) => [place, channel(hex, 1), channel(hex, 3), channel(hex, 5)])

/** Shapes in a gradient from one point to another; a round one spreads from the first. */
const glow = (drawn, colors, from, to, round = false) => ({
  ty: 'gr',
  it: [
    ...shapesOf(drawn),
    { ty: 'gf', t: round ? 2 : 1, o: still(100), r: 1, s: still(from), e: still(to), g: { p: colors.length, k: still(stops(colors)) } },
  ],
})

const SKIN = [
  [0, '#fff0a6'],
  [0.5, '#ffc93c'],
  [1, '#ee8a14'],
]
const VIOLET = [
  [0, '#a48bff'],
  [1, '#5b33e0'],
]
const tilted = (x, y, rx, ry, turn) => group(fill(disc(0, 0, rx, ry), '#ffffff'), { at: [x, y], turn })
const head = [
  glow(disc(32, 33, 26), SKIN, [25.8, 20], [69.8, 20], true),
  group(fill(disc(0, 0, 11, 5), '#ffffff', 50), { at: [24, 15.5], turn: -18 }),
]
const tongue = (d) => fill(d, '#ff6a84')
const WATER = '#4fb6ff'

/** All turn and swell around their foot or middle, and come back to where they were. */
const beat = (...steps) => keys(...steps.map(([frame, value]) => [frame, value, EASE.soft]))

const FACES = {
  love: {
    length: 62,
    parts: [
      {
        name: 'heart',
        things: [
          glow(
            'M32 57C14 44 5 34 5 22 5 13 12 7 19.5 7 25 7 29.5 10 32 14.5 34.5 10 39 7 44.5 7 52 7 59 13 59 22c0 12 -9 22 -27 35z',
            [
              [0, '#ff9db4'],
              [0.45, '#fb4a70'],
              [1, '#c9143f'],
            ],
            [5, 7],
            [26.6, 57],
          ),
          group(tilted(0, 0, 7, 4.5, 0), { at: [18, 18], turn: -38, shows: 60 }),
        ],
        at: [32, 34],
        from: [32, 34],
        size: beat([0, 100], [8, 84], [18, 114], [27, 94], [37, 110], [48, 98], [60, 100]),
      },
    ],
  },
  like: {
    length: 62,
    parts: [
      {
        name: 'thumb',
        things: [
          glow(box(5, 29, 14, 28, 5), VIOLET, [12, 29], [12, 57]),
          glow(
            'M21 32c7 -4 9 -12 10 -20 .6 -5 8 -6 10 0 1.6 5 .6 10 -1 15h13c5 0 7 4 5.5 7.5 3 2 3 6 .5 8 1.6 3 .5 6 -2 7.5 1 4 -1.5 7 -5.5 7H32c-5 0 -8 -1 -11 -3z',
            SKIN,
            [36, 19],
            [70, 19],
            true,
          ),
          line('M44 36H57M43 43H57M42 50H54', '#d9780c', 2.6, { shows: 75 }),
          line('M34 13c1 -3 4 -3 5 0', '#ffffff', 2.6, { shows: 80 }),
        ],
        at: beat([0, [14, 54]], [10, [14, 56]], [22, [14, 53]], [46, [14, 54]]),
        from: [14, 54],
        turn: beat([0, 0], [10, 14], [22, -11], [34, 7], [46, -3], [58, 0]),
      },
    ],
  },
  joy: {
    length: 74,
    parts: [
      {
        name: 'head',
        things: [
          head,
          line('M17 30c2 -6 10 -6 12 0M35 30c2 -6 10 -6 12 0', '#5a2a08', 3.6),
          fill('M16 36h32c0 11 -7 17 -16 17s-16 -6 -16 -17z', '#6b1f14'),
          fill('M19 36h26v4c0 2 -26 2 -26 0z', '#ffffff'),
          tongue('M23 49c4 -4 14 -4 18 0 -5 5 -13 5 -18 0z'),
        ],
        at: beat([0, [32, 58]], [12, [32, 61]], [22, [32, 55]], [32, [32, 60]], [42, [32, 55]], [52, [32, 60]], [64, [32, 58]]),
        from: [32, 58],
        turn: beat([0, 0], [14, -11], [28, 10], [42, -8], [56, 5], [70, 0]),
      },
      ...[
        ['left', 'M9 31c4 4 5 9 1.5 12 -4 3 -9 0 -8 -5C3 35 7 34 9 31z', [9, 31]],
        ['right', 'M55 31c-4 4 -5 9 -1.5 12 4 3 9 0 8 -5 -.5 -3 -4.5 -4 -6.5 -7z', [55, 31]],
      ].map(([name, d, eye]) => ({
        name,
        on: 'head',
        things: fill(d, WATER),
        at: eye,
        from: eye,
        size: beat([0, 100], [14, 128], [28, 82], [42, 126], [56, 92], [70, 100]),
      })),
    ],
  },
  fire: {
    length: 72,
    parts: [
      {
        name: 'outer',
        things: glow(
          'M35 4c2 10 16 17 18 32 1.5 13 -8 24 -21 24S10 50 11 37c.6 -8 5 -12 8 -19 3 3 4 6 4 9 6 -5 12 -12 12 -23z',
          [
            [0, '#ff8a3c'],
            [1, '#f0324e'],
          ],
          [32, 4],
          [32, 60],
        ),
        at: [32, 60],
        from: [32, 60],
        size: beat([0, [100, 100]], [12, [106, 86]], [24, [93, 108]], [36, [104, 94]], [48, [96, 104]], [68, [100, 100]]),
        turn: beat([0, 0], [14, -5], [28, 6], [42, -4], [56, 2], [68, 0]),
      },
      {
        name: 'inner',
        things: glow(
          'M34 27c1 7 9 10 9 20 0 7 -5 11 -11 11s-11 -4 -11 -11c0 -6 4 -8 6 -13 2 2 2.5 4 2.5 6 3 -3 5 -7 4.5 -13z',
          [
            [0, '#ffe27a'],
            [1, '#ffab2e'],
          ],
          [32, 27],
          [32, 58],
        ),
        at: [32, 58],
        from: [32, 58],
        size: beat([0, [100, 100]], [16, [92, 116]], [28, [108, 84]], [42, [94, 112]], [56, [103, 96]], [68, [100, 100]]),
        turn: beat([0, 0], [16, 7], [30, -7], [46, 4], [68, 0]),
      },
    ],
  },
  mind: {
    length: 72,
    parts: [
      {
        name: 'head',
        things: [head, line('M16 18c3.3 -2.7 6.3 -3.3 9 -2M48 18c-3.3 -2.7 -6.3 -3.3 -9 -2', '#8a4308', 3)],
        at: beat([0, [32, 58]], [10, [32, 61]], [20, [32, 53]], [52, [32, 55]], [66, [32, 58]]),
        from: [32, 58],
        size: beat([0, [100, 100]], [10, [106, 92]], [20, [96, 105]], [52, [98, 102]], [66, [100, 100]]),
      },
      ...[22, 42].map((x) => ({
        name: `eye${x}`,
        on: 'head',
        things: [fill(disc(x, 29, 7), '#ffffff'), fill(disc(x === 22 ? 22.5 : 41.5, 29.5, 3.6), '#3a1a08')],
        at: [x, 29],
        from: [x, 29],
        size: beat([0, 100], [10, 78], [21, 124], [50, 118], [66, 100]),
      })),
      {
        name: 'mouth',
        on: 'head',
        things: [fill(disc(32, 46, 6.5, 8), '#6b1f14'), tongue('M28 51c2 -3 6 -3 8 0 -2 3 -6 3 -8 0z')],
        at: [32, 43],
        from: [32, 43],
        size: beat([0, 100], [10, 66], [22, 118], [50, 112], [66, 100]),
      },
    ],
  },
  sad: {
    length: 86,
    parts: [
      {
        name: 'head',
        things: [
          head,
          line('M15 26c4 -.7 7.3 -2.7 10 -6M49 26c-4 -.7 -7.3 -2.7 -10 -6', '#8a4308', 3.2),
          fill([disc(22, 33, 4), disc(42, 33, 4)], '#4a2008'),
          line('M23 50c4 -7 14 -7 18 0', '#6b1f14', 3.8),
        ],
        at: beat([0, [32, 58]], [24, [32, 60]], [60, [32, 60]], [80, [32, 58]]),
        from: [32, 58],
        turn: beat([0, 0], [22, 6], [44, -5], [64, 3], [80, 0]),
      },
      {
        name: 'tear',
        on: 'head',
        things: fill('M45 38c4 6 6 9 5 13 -1.5 4 -8 4 -9.5 0 -1 -4 2 -7 4.5 -13z', WATER),
        at: keys([0, [45, 38], EASE.in], [26, [46, 54], EASE.even], [28, [45, 36], EASE.out], [58, [45, 38]]),
        from: [45, 38],
        size: keys([0, 100, EASE.even], [26, 86, EASE.even], [28, 0, EASE.back], [58, 100]),
        shows: keys([0, 100, EASE.even], [18, 100, EASE.even], [26, 0, EASE.even], [29, 100]),
      },
    ],
  },
  pray: {
    length: 78,
    parts: [
      {
        name: 'rays',
        things: line('M8 18l6 4M56 18l-6 4M17 6l4 6M47 6l-4 6', '#ffc93c', 3.2),
        at: [32, 26],
        from: [32, 26],
        size: beat([0, 100], [14, 62], [32, 120], [48, 96], [66, 100]),
        shows: beat([0, 100], [12, 0], [20, 0], [34, 100]),
      },
      {
        name: 'hands',
        things: [
          glow('M31 10c-4 0 -5 4 -5 8l-2 14c-6 5 -9 10 -10 17l9 9c5 -1 8 -4 8 -9z', SKIN, [20, 22], [60, 22], true),
          fill('M33 10c4 0 5 4 5 8l2 14c6 5 9 10 10 17l-9 9c-5 -1 -8 -4 -8 -9z', '#f5a823'),
          line('M32 12V49', '#c96d0a', 2),
          glow('M14 46L26 58 20 62 8 51zM50 46L38 58 44 62 56 51z', VIOLET, [32, 46], [32, 62]),
        ],
        at: [32, 60],
        from: [32, 60],
        size: beat([0, [100, 100]], [14, [104, 88]], [30, [97, 106]], [46, [102, 96]], [66, [100, 100]]),
        turn: beat([0, 0], [16, -7], [36, 5], [54, -2], [70, 0]),
      },
    ],
  },
  party: {
    length: 80,
    parts: [
      ...[
        ['M32 26c-2 -8 2 -14 8 -18M36 30c6 -4 8 -10 16 -14', '#ff5c7c'],
        ['M38 30c5 -6 12 -6 18 -2', '#4fe0a1'],
      ].map(([d, color], k) => ({
        name: `ribbon${k}`,
        things: line(d, color, 3.6),
        at: [32, 32],
        from: [32, 32],
        size: beat([0, 100], [12, 24], [26, 116], [40, 94], [56, 100]),
        turn: beat([0, 0], [26, 8 - k * 16], [48, 0]),
      })),
      ...[
        [disc(20, 10, 3.6), '#ffc93c', [20, 10]],
        [disc(56, 42, 3.6), '#6fd8ff', [56, 42]],
        [disc(56, 8, 3), '#ff8fa6', [56, 8]],
        [box(26, 5, 6, 6, 1.5), '#4fb6ff', [29, 8]],
        [box(46, 48, 6, 6, 1.5), '#ffc93c', [49, 51]],
      ].map(([shape, color, place], k) => ({
        name: `paper${k}`,
        things: fill(shape, color),
        at: keys(
          [0, place, EASE.soft],
          [12, [32, 32], EASE.out],
          [32 + k * 2, place.map((v) => 32 + (v - 32) * 1.12), EASE.soft],
          [70, place],
        ),
        from: place,
        size: beat([0, 100], [12, 0], [26, 124], [50, 100]),
        turn: beat([0, 24], [12, 24], [70, 384]),
      })),
      {
        name: 'cone',
        things: [
          glow('M22 22L43 43 10 58c-3 1 -5 -1 -4 -4z', VIOLET, [24, 22], [24, 58]),
          line('M16 34L31 49M11 46L18 54', '#ffd25e', 4),
          group(fill(disc(0, 0, 15, 6), '#3a1aa8'), { at: [32.5, 32.5], turn: 45 }),
        ],
        at: beat([0, [6, 58]], [12, [9, 55]], [20, [2, 62]], [36, [7, 57]], [52, [6, 58]]),
        from: [6, 58],
        size: beat([0, 100], [12, 90], [20, 108], [36, 97], [52, 100]),
      },
    ],
  },
}

const animationOf = ({ length, parts }) => ({
  v: '5.7.0',
  fr: FPS,
  ip: 0,
  op: length,
  w: SIDE,
  h: SIDE,
  ddd: 0,
  assets: [],
  layers: layers(parts, length),
})

const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
await page.addScriptTag({ content: readFileSync('node_modules/lottie-web/build/player/lottie_light.js', 'utf8') })

/** The first frame, as the player draws it. */
const photograph = ({ data, side }) => {
  const container = document.createElement('div')
  document.body.append(container)
  const animation = lottie.loadAnimation({ container, renderer: 'svg', autoplay: false, loop: false, animationData: data })
  animation.goToAndStop(0, true)
  const svg = container.querySelector('svg')
  svg.setAttribute('width', side)
  svg.setAttribute('height', side)
  const image = new Image()
  image.src = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(svg))}`
  return image.decode().then(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: side, height: side })
    canvas.getContext('2d').drawImage(image, 0, 0, side, side)
    return canvas.toDataURL('image/webp', 0.92).split(',')[1]
  })
}

mkdirSync('public/reactions', { recursive: true })
for (const [id, face] of Object.entries(FACES)) {
  const data = animationOf(face)
  writeFileSync(`public/reactions/${id}.json`, JSON.stringify(data))
  writeFileSync(
    `public/reactions/${id}.webp`,
    Buffer.from(await page.evaluate(photograph, { data: structuredClone(data), side: STILL }), 'base64'),
  )
}
await browser.close()
