// Objects that several pictures share.
import { box, dot, each, faint, line, oval, shape, times } from '../pen.mjs'

export const stars = (r, n, width, until) =>
  times(n, () => dot(r.whole(0, width), r.whole(0, until), r.between(0.8, 2.4).toFixed(1), '#fff', faint(r.between(0.4, 0.95).toFixed(2))))

/**
 * Only the centres keep to the band between from and until; with radii up to 34 the lights reach
 * past it.
 */
export const bokeh = (r, n, tones, width, from, until) =>
  times(n, () => dot(r.whole(0, width), r.whole(from, until), r.whole(10, 34), r.pick(tones), faint(r.between(0.14, 0.5).toFixed(2))))

/** Roofs with some lit windows. */
export function roofs(r, width, height, y, fill, lit, share = 0.35) {
  let x = -10
  let d = `M-10 ${height}`
  // Lit windows collect in one path, so a single shape fills them.
  let windows = ''
  while (x < width) {
    const house = r.whole(34, 76)
    // y is the lowest roof line; roofs rise up to 110 above it.
    const top = y - r.whole(0, 110)
    // Up or down to this roof, then across, so the houses join into one outline.
    d += `V${top}h${house}`
    // Rows are 24 apart and columns 17. A house 50 wide has columns at 9 and 26; the next, 43,
    // fails the limit of 38.
    for (let wy = top + 14; wy < height - 10; wy += 24)
      for (let wx = x + 9; wx < x + house - 12; wx += 17) if (r.next() < share) windows += `M${wx} ${wy}h8v12h-8Z`
    // The last house may pass width, which covers the right edge.
    x += house
  }
  return shape(`${d}V${height}Z`, fill) + shape(windows, lit, faint(0.75))
}

export const cloud = (x, y, s, fill = '#fff', opacity = 0.8) =>
  `<g transform="translate(${x} ${y}) scale(${s})" fill="${fill}" opacity="${opacity}"><path d="M0 20c-16 0-16-22 2-22 2-18 30-22 38-6 16-8 32 4 28 16 14 0 14 12 2 12Z"/></g>`

/**
 * Grows from (x, y) and points straight up at turn 0; positive turns go clockwise. A curve bulges
 * by half its control offset, so a length of 100 is about 32 across.
 */
export const leaf = (x, y, turn, length, fill) =>
  shape(
    `M0 0q${(length * 0.32).toFixed(1)} ${(-length * 0.5).toFixed(1)} 0 ${-length}q${(-length * 0.32).toFixed(1)} ${(length * 0.5).toFixed(1)} 0 ${length}Z`,
    fill,
    ` transform="translate(${x} ${y}) rotate(${turn})"`,
  )

/**
 * Rows hold turn, length factor and tone index, so tones needs two entries. The longest, most
 * upright leaves come last and lie in front.
 */
const FAN = [
  [-62, 0.8, 0],
  [62, 0.8, 0],
  [-36, 1, 1],
  [36, 1, 1],
  [-12, 1.15, 0],
  [14, 1.1, 1],
]
export const plant = (x, y, size, tones) => each(FAN, (turn, s, i) => leaf(x, y, turn, Math.round(size * s), tones[i]))

export const pomegranate = (x, y, s) =>
  `<g transform="translate(${x} ${y}) scale(${s})">${shape('M-7-22l3-12 4 6 4-7 3 13Z', '#a3172c')}${dot(0, 0, 24, '#d92f45')}${dot(6, 7, 16, '#a3172c', faint(0.3))}${line('M-14-8a18 18 0 0 1 12-9', '#ff9aa0', 5, ' opacity=".7" stroke-linecap="round"')}</g>`

/** A soft shadow below an object. */
export const shadow = (x, y, rx, ry, opacity = 0.3) => oval(x, y, rx, ry, '#1a0f2e', ` opacity="${opacity}" filter="url(#blur)"`)

/** A distant person, about 60 high, standing on (x, y). */
export const figure = (x, y, s, fill = '#1f1436', mirror = false) =>
  `<g transform="translate(${x} ${y}) scale(${mirror ? -s : s} ${s})" fill="${fill}" stroke="${fill}" stroke-linecap="round" stroke-linejoin="round"><circle cy="-56" r="6.200" stroke="none"/><path d="M-5.500-42h11l1.500 19h-14Z" stroke-width="5"/><path d="M-9-41l-4 20M9-41l5 18" stroke-width="4.200" fill="none"/><path d="M-3.500-23L-6-2M3.500-23L7-2" stroke-width="5.600" fill="none"/></g>`

/**
 * y is the foot of the post; the lantern and its cap rise 29 above y - height.
 */
export const lamp = (p, x, y, height, light = '#ffe0a0') =>
  dot(x, y - height, 90, p.glow(light, 0.75)) +
  box(x - 2.5, y - height, 5, height, '#2a1c3e') +
  shape(`M${x - 11} ${y - height}l4-20h14l4 20Z`, '#fff2c8') +
  shape(`M${x - 10} ${y - height - 20}h20l-10-9Z`, '#2a1c3e')

/**
 * The t segments mirror the first bend, giving each wisp an S shape; they rise 64 and 54.
 */
export const steam = (x, y) =>
  line(
    `M${x} ${y}q-12-16 0-32t0-32M${x + 20} ${y - 4}q-12-14 0-28t0-26`,
    '#fff',
    6,
    ' opacity=".35" stroke-linecap="round" filter="url(#soft)"',
  )

/** A wooden table top seen from above. */
export const planks = (p, width, height, [light, deep], edge) =>
  box(0, 0, width, height, p.down(light, deep)) +
  times(
    Math.ceil(height / 110),
    (i) =>
      line(`M0 ${i * 110 + 70}h${width}`, edge, 3, faint(0.5)) +
      line(`M${(i * 173) % width} ${i * 110 + 100}q60-10 120 0`, edge, 2, faint(0.25)),
  )
