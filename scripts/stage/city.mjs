// The city behind the moving camera: lights in the sky, mountains, and three rows of roofs at different depths.
import { box, disc, fill, keys, line } from './lottie.mjs'

export const HEIGHT = 720
/** Distance between two scenes along the nearest roofs. */
export const STOP = 1000
/** Position of an object in a scene. */
export const place = (stop, x, y) => [stop * STOP + x, y]

/** The camera's three moves. Distant layers move more slowly. */
export function journey(depth) {
  const at = (stop) => [Math.round(-stop * STOP * depth), 0]
  return keys([72, at(0)], [108, at(1)], [174, at(1)], [210, at(2)], [276, at(2)], [312, at(3)])
}

/** Seeded random numbers, so that the file changes only when the scene does. */
function dice(seed) {
  let state = seed
  return (from, to) => {
    state = (state * 48271) % 2147483647
    return Math.round(from + (state / 2147483647) * (to - from))
  }
}

/** A row of houses, some of them darker, with their windows. */
function quarter({ seed, to, top: [highest, lowest], wide: [least, most], window: [w, h], gap, lit }) {
  const roll = dice(seed)
  const windows = []
  const shaded = []
  let roofs = `M-60 ${HEIGHT}`
  for (let x = -60; x < to; ) {
    const width = roll(least, most)
    const y = roll(highest, lowest)
    const kind = roll(0, 9)
    roofs += `V${y}`
    if (kind < 2) roofs += `H${x + Math.round(width * 0.3)}V${y - 20}H${x + Math.round(width * 0.7)}V${y}`
    if (kind === 3) roofs += `L${x + Math.round(width / 2)} ${y - 24}L${x + width} ${y}`
    if (kind === 4) roofs += `H${x + Math.round(width / 2) - 2}V${y - 46}h4V${y}`
    roofs += `H${x + width}`
    if (roll(0, 2) === 0) shaded.push(box(x, y, width, HEIGHT - y))
    for (let wy = y + gap; wy < HEIGHT - 60; wy += h + gap)
      for (let wx = x + gap; wx < x + width - w - gap / 2; wx += w + gap) if (roll(0, 99) < lit) windows.push(box(Math.round(wx), wy, w, h))
    x += width
  }
  return { roofs: `${roofs}V${HEIGHT}Z`, shaded, windows }
}

/** Windows light up in waves. Each wave is one shape; `null` is lit from the start. */
const lights = (windows, waves, color, shows) =>
  waves.map((at, wave) => {
    const own = windows.filter((_, k) => k % waves.length === wave)
    return fill(own, color, at === null ? shows : keys([at, 0], [at + 9, shows]))
  })

const far = quarter({ seed: 11, to: 1660, top: [318, 430], wide: [44, 92], window: [6, 8], gap: 13, lit: 26 })
const middle = quarter({ seed: 29, to: 2360, top: [402, 530], wide: [76, 150], window: [10, 14], gap: 17, lit: 34 })

const STARS = [[70, 90, 3], [180, 160, 2], [262, 60, 2.5], [350, 130, 2], [455, 50, 3], [560, 110, 2], [640, 40, 2.5], [720, 150, 2], [980, 210, 3], [1020, 70, 2], [905, 40, 2], [120, 240, 2], [300, 230, 2], [610, 210, 2], [1130, 120, 3]] // biome-ignore format: one sky

const mountains = [
  fill('M-40 720V410L120 352L240 442L380 382L500 428L700 262L890 420L1010 366L1160 450L1340 390V720Z', 'brand', 80),
  fill('M700 262L761 313L738 322L720 308L700 330L680 310L664 320L646 307Z', 'white', 75),
]

const tower = [
  fill('M-9 0L-4-250H4L9 0Z', 'lavender'),
  fill('M-25-250C-25-262-14-268 0-268S25-262 25-250L15-226H-15Z', 'lavender'),
  fill('M-21-252H21L19-244H-19Z', 'peach'),
  line('M0-268V-326', 'lavender', 4),
  fill(disc(0, -328, 5), '#ff4f78'),
]

/** A roof for one of the scenes. */
function roof(x, y, width, seed) {
  const roll = dice(seed)
  const windows = []
  for (let wy = y + 36; wy < HEIGHT; wy += 46) for (let wx = x + 24; wx < x + width - 36; wx += 42) windows.push(box(wx, wy, 20, 27, 3))
  const isLit = windows.map(() => roll(0, 9) < 5)
  return [
    fill([box(x, y + 8, width, HEIGHT), box(x - 10, y, width + 20, 16, 5)], 'shadow'),
    fill(box(x - 8, y, width + 16, 4, 2), 'lavender', 70),
    fill(windows.filter((_, k) => !isLit[k]), 'lavender', 14),
    fill(windows.filter((_, k) => isLit[k]), 'peach', 90),
  ] // biome-ignore format: from top to bottom
}
const low = (x, y, width) => [fill(box(x, y, width, HEIGHT), 'brand'), fill(box(x, y, width, HEIGHT), 'shadow', 80)]

const near = [
  low(-80, 640, 260),
  low(420, 650, 240),
  low(880, 634, 340),
  roof(150, 560, 270, 3),
  roof(660, 520, 250, 4),
  roof(1180, 565, 720, 8),
  low(1900, 640, 440),
  roof(2330, 580, 420, 12),
  low(2750, 648, 500),
  roof(3250, 604, 580, 21),
  low(3830, 640, 400),
]

export const sky = [
  { name: 'Stars', things: fill(STARS.map((star) => disc(...star)), 'white', 85), at: journey(0.03) },
  { name: 'Mountains', things: mountains, at: journey(0.06) },
] // biome-ignore format: from far to near

export const city = [
  { name: 'City, far', things: [fill(far.roofs, 'lavender', 58), fill(far.shaded, 'brand', 22), lights(far.windows, [null, 8, 26], 'white', 75)], at: journey(0.18) },
  { name: 'Tower', things: tower, on: 'City, far', at: [560, 480] },
  { name: 'City, middle', things: [fill(middle.roofs, 'brand'), fill(middle.roofs, 'shadow', 34), fill(middle.shaded, 'shadow', 26), lights(middle.windows, [null, 4, 14, 26, 42], 'peach', 92)], at: journey(0.42) },
] // biome-ignore format: from far to near

/** This layer carries the scenes. */
export const roofs = { name: 'City, near', things: near, at: journey(1) }
