/**
 * Shows without words how to move an e-mail out of the spam folder: a Lottie document, 1080 by 1080 at 60 frames per second. Paints are
 * named after colours of the theme, which the player fills in.
 */

const LAST = 456
/**
 * The colours that a shape can ask for. `fill` and `stroke` write them into the name of the paint
 * as `color.brand`, for example, so renaming one also changes what the player has to look for.
 */
type Slot = 'background' | 'soft' | 'line' | 'ink' | 'muted' | 'brand' | 'white' | 'success' | 'inbox' | 'spam' | 'spamSoft'

export const MISSION_LOTTIE_COLORS: Record<Slot, string> = {
  background: '--kv-surface',
  soft: '--kv-surface-2',
  line: '--kv-border',
  ink: '--kv-ink',
  muted: '--kv-ink-muted',
  brand: '--kv-brand',
  white: '--kv-on-brand',
  success: '--kv-success',
  inbox: '--kv-brand-soft',
  spam: '--kv-danger',
  spamSoft: '--kv-danger-soft',
}

type Value = number | readonly number[]
/**
 * Frames must ascend. A value is a single number for opacity and a pair for place or scale.
 */
type Keys = readonly (readonly [frame: number, value: Value])[]

const fixedValue = (value: unknown) => ({ a: 0, k: value })
/**
 * The document expects a list in each keyframe, even for a single number: 100 becomes `[100]`.
 */
const asList = (value: Value) => (typeof value === 'number' ? [value] : value)
/** Animates between keyframes with easing. There must be at least two. */
const animatedValue = (keys: Keys) => ({
  a: 1,
  k: keys.map(([t, value]) => ({ t, s: asList(value), i: { x: [0.3], y: [1] }, o: { x: [0.5], y: [0] } })),
})

/**
 * Red, green, blue and opacity from 0 to 1. All paints carry this same grey, so only their names
 * tell them apart.
 */
const GREY = [0.6, 0.6, 0.72, 1]
const fill = (slot: Slot, opacity = 100) => ({ ty: 'fl', nm: `color.${slot}`, c: fixedValue(GREY), o: fixedValue(opacity), r: 1 })
const stroke = (slot: Slot, width: number) => ({
  ty: 'st',
  nm: `color.${slot}`,
  c: fixedValue(GREY),
  o: fixedValue(100),
  w: fixedValue(width),
  lc: 2,
  lj: 2,
})
/**
 * A transform that changes nothing. Scale and opacity are percentages, so their neutral value is
 * 100 and not 1.
 */
const AS_IS = {
  ty: 'tr',
  p: fixedValue([0, 0]),
  a: fixedValue([0, 0]),
  s: fixedValue([100, 100]),
  r: fixedValue(0),
  o: fixedValue(100),
  sk: fixedValue(0),
  sa: fixedValue(0),
}
/** Each group needs its own transform object. The player identifies parts by reference, and renders nothing if one is used twice. */
const group = (...it: object[]) => ({ ty: 'gr', it: [...it, { ...AS_IS }] })

/**
 * `x` and `y` are the centre, not a corner. `box(540, 205, 150, 16, …)` reaches from 465 to 615
 * across and from 197 to 213 down.
 */
const box = (x: number, y: number, width: number, height: number, round: number, slot: Slot, opacity?: number) =>
  group({ ty: 'rc', d: 1, p: fixedValue([x, y]), s: fixedValue([width, height]), r: fixedValue(round) }, fill(slot, opacity))
const dot = (x: number, y: number, size: number, slot: Slot, opacity?: number) =>
  group({ ty: 'el', d: 1, p: fixedValue([x, y]), s: fixedValue([size, size]) }, fill(slot, opacity))
/**
 * Draws an open path. The zero tangents on both sides of each point keep its segments straight.
 */
const line = (slot: Slot, width: number, ...points: readonly [number, number][]) => {
  // Two separate lists, because the player modifies them.
  const straight = () => points.map(() => [0, 0])
  return group({ ty: 'sh', ks: fixedValue({ c: false, v: points, i: straight(), o: straight() }) }, stroke(slot, width))
}

/**
 * Whatever is left out stays fixed: fully visible, at the origin and at full size. Shapes without
 * `place` therefore use coordinates of the whole picture, while moving ones are drawn around 0, 0.
 */
interface Motion {
  opacity?: Keys
  place?: Keys
  scale?: Keys
}

/** The first shape is drawn on top. */
const layer = (shapes: object[], { opacity, place, scale }: Motion = {}) => ({
  ty: 4,
  ddd: 0,
  sr: 1,
  st: 0,
  ip: 0,
  op: LAST,
  bm: 0,
  ao: 0,
  ks: {
    o: opacity ? animatedValue(opacity) : fixedValue(100),
    p: place ? animatedValue(place) : fixedValue([0, 0]),
    s: scale ? animatedValue(scale) : fixedValue([100, 100]),
    a: fixedValue([0, 0]),
    r: fixedValue(0),
  },
  shapes,
})

/** When each scene starts and ends. The first one also shows at the end, so that the animation loops. */
const SCENES: Keys[] = [
  ...[[...span(0, 0, 66, 78).slice(1), [420, 0], [450, 100]] as Keys],
  span(66, 78, 143, 155),
  span(143, 155, 235, 247),
  span(235, 247, 326, 342),
  span(326, 342, 420, 450),
]
/**
 * Fades in, holds and fades out. Neighbouring scenes overlap: one leaves from 143 to 155 while the
 * next arrives. The first scene drops its opening keyframe, because `from` and `full` are both 0
 * and it has to be visible at once. As a declaration, this function can be used by `SCENES` above
 * it.
 */
function span(from: number, full: number, until: number, gone: number): Keys {
  return [
    [from, 0],
    [full, 100],
    [until, 100],
    [gone, 0],
  ]
}

/**
 * Three points around the centre. With a size of 100, they lie at -45, 0, then -10, 34 and then
 * 50, -36.
 */
const tick = (x: number, y: number, size: number, slot: Slot, width: number) =>
  line(slot, width, [x - size * 0.45, y], [x - size * 0.1, y + size * 0.34], [x + size * 0.5, y - size * 0.36])
const envelope = (x: number, y: number, width: number, slot: Slot, ground: Slot) => [
  line(slot, width * 0.07, [x - width * 0.34, y - width * 0.16], [x, y + width * 0.1], [x + width * 0.34, y - width * 0.16]),
  box(x, y, width, width * 0.7, width * 0.14, ground),
]
/**
 * An exclamation mark made of a dot and a short line above it.
 */
const warning = (x: number, y: number, size: number) => [
  dot(x, y + size * 0.26, size * 0.14, 'spam'),
  line('spam', size * 0.13, [x, y - size * 0.3], [x, y + size * 0.06]),
]

/** An e-mail in a list. Kivora's has a star on violet. */
const mail = (y: number, isOwn = false) => [
  ...(isOwn ? [dot(300, y, 34, 'white')] : []),
  dot(300, y, 84, isOwn ? 'brand' : 'line'),
  box(500, y - 20, isOwn ? 250 : 210, 22, 11, isOwn ? 'ink' : 'muted', isOwn ? 100 : 50),
  box(545, y + 20, 340, 16, 8, 'muted', 35),
  box(540, y, 640, 138, 32, isOwn ? 'inbox' : 'soft'),
]
const folder = (y: number, isSpam = false) => [
  ...(isSpam ? warning(310, y, 60) : [box(310, y, 46, 34, 8, 'muted', 70)]),
  box(500, y, isSpam ? 240 : 200, 22, 11, isSpam ? 'spam' : 'muted', isSpam ? 100 : 50),
  box(540, y, 640, 118, 32, isSpam ? 'spamSoft' : 'soft'),
]

/**
 * `at` is the frame of the touch. The fingertip appears 26 frames earlier, arrives 4 frames before
 * the touch and shrinks to 74 percent on it, while a ring spreads for 18 frames. The ring stays in
 * place, but still needs two equal keyframes. For a touch at 52, the fingertip is gone at 66, just
 * when the next scene begins to fade in.
 */
const finger = (x: number, y: number, at: number) => [
  layer([dot(0, 0, 84, 'ink', 55)], {
    opacity: [
      [at - 26, 0],
      [at - 14, 100],
      [at + 6, 100],
      [at + 14, 0],
    ],
    place: [
      [at - 26, [x + 120, y + 150]],
      [at - 4, [x, y]],
    ],
    scale: [
      [at - 6, [100, 100]],
      [at, [74, 74]],
      [at + 8, [100, 100]],
    ],
  }),
  layer([group({ ty: 'el', d: 1, p: fixedValue([0, 0]), s: fixedValue([130, 130]) }, stroke('ink', 7))], {
    opacity: [
      [at - 1, 0],
      [at, 60],
      [at + 18, 0],
    ],
    place: [
      [at, [x, y]],
      [at + 18, [x, y]],
    ],
    scale: [
      [at, [50, 50]],
      [at + 18, [190, 190]],
    ],
  }),
]

/**
 * One mark per scene, 60 apart from 420 to 660 and thus centred on 540. The grey dot is permanent,
 * and the wider bar above it takes the opacity of its scene.
 */
const steps = SCENES.flatMap((opacity, k) => [
  layer([box(420 + k * 60, 1010, 44, 18, 9, 'brand')], { opacity }),
  layer([dot(420 + k * 60, 1010, 18, 'muted', 45)]),
])

/**
 * Earlier layers cover later ones, so the fingers come first and the background card comes after
 * the scenes. The step marks may follow it, because the card ends at 950 and they lie at 1010. The
 * touches must match the scenes in place as well as time: 640 is the row of the spam folder, 480
 * the marked e-mail and 760 the button. The moving envelope has its own layer, because it outlasts
 * the scene with the two folders.
 */
export const INBOX_ANIMATION = {
  v: '5.7.4',
  fr: 60,
  ip: 0,
  op: LAST,
  w: 1080,
  h: 1080,
  nm: 'inbox',
  ddd: 0,
  assets: [],
  layers: [
    ...finger(430, 640, 52),
    ...finger(480, 480, 126),
    ...finger(540, 760, 216),
    // The e-mail moves from one folder to the other, and then towards the user.
    layer([...envelope(0, 0, 300, 'white', 'brand')], {
      opacity: span(235, 247, 420, 450),
      place: [
        [258, [350, 560]],
        [284, [540, 330]],
        [310, [730, 560]],
        [319, [730, 560]],
        [342, [540, 470]],
      ],
      scale: [
        [319, [58, 58]],
        [342, [100, 100]],
      ],
    }),
    layer([...folder(300), ...folder(470), ...folder(640, true), ...folder(810)], { opacity: SCENES[0] }),
    layer([...mail(320), ...mail(480, true), ...mail(640), ...mail(800)], { opacity: SCENES[1] }),
    layer(
      [
        ...[tick(420, 760, 54, 'white', 12), box(590, 760, 220, 24, 12, 'white'), box(540, 760, 560, 120, 36, 'success')],
        ...[
          dot(300, 310, 34, 'white'),
          dot(300, 310, 100, 'brand'),
          box(510, 290, 260, 24, 12, 'ink'),
          box(480, 336, 200, 18, 9, 'muted', 45),
        ],
        ...[430, 484, 538, 592].map((y, k) => box(k === 3 ? 430 : 540, y, k === 3 ? 360 : 580, 20, 10, 'muted', 35)),
      ],
      { opacity: SCENES[2] },
    ),
    layer(
      [
        ...[...warning(350, 790, 84), box(350, 600, 290, 470, 48, 'spamSoft')],
        ...[...envelope(730, 790, 92, 'inbox', 'brand'), box(730, 600, 290, 470, 48, 'inbox')],
      ],
      { opacity: SCENES[3] },
    ),
    layer([tick(540, 730, 84, 'white', 17), dot(540, 730, 160, 'success'), dot(540, 470, 520, 'inbox')], { opacity: SCENES[4] }),
    layer([box(540, 205, 150, 16, 8, 'muted', 40), box(540, 520, 740, 860, 76, 'background')]),
    ...steps,
  ],
}
