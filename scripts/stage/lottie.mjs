// A small library for writing Lottie files: shapes from path data, named colours, and animation from a few keyframes.
import { readFileSync } from 'node:fs'

const round = (value) => Math.round(value * 10) / 10
const fixed = (k) => ({ a: 0, k })

/** Easing between two keyframes: the handles of a cubic curve, which may overshoot. */
export const EASE = {
  soft: [0.45, 0, 0.25, 1],
  out: [0.16, 0.8, 0.3, 1],
  in: [0.55, 0, 0.85, 0.4],
  back: [0.3, 0.6, 0.35, 1.35],
  even: [0.33, 0.33, 0.66, 0.66],
}

/** An animated value: `keys([frame, value, ease], …)`. */
export function keys(...steps) {
  const last = steps.length - 1
  const curve = ([outX, outY, inX, inY]) => ({ o: { x: outX, y: outY }, i: { x: inX, y: inY } })
  return { a: 1, k: steps.map(([t, value, ease = EASE.soft], k) => ({ t, s: [value].flat(), ...(k < last && curve(ease)) })) }
}

const property = (value) => (value?.k === undefined ? fixed(value) : value)
/** One number scales both axes. */
const both = (value) => ([value].flat().length === 1 ? [value, value].flat() : value)
const scale = (size) => (size?.k ? { ...size, k: size.k.map((key) => ({ ...key, s: both(key.s) })) } : fixed(both(size)))

function transform({ at = [0, 0], from = [0, 0], size = 100, turn = 0, shows = 100 }) {
  return { p: property(at), a: fixed(from), s: scale(size), r: property(turn), o: property(shows) }
}

/** Converts SVG path data (M L H V C S Z, absolute or relative) to Lottie outlines. */
export function outlines(d) {
  const found = []
  let open
  let [x, y] = [0, 0]
  let handle
  const add = (px, py, inX, inY) => {
    open.v.push([round(px), round(py)])
    open.i.push([round(inX - px), round(inY - py)])
    open.o.push([0, 0])
    ;[x, y] = [px, py]
  }
  for (const [, letter, rest] of d.matchAll(/([MLHVCSZ])([^MLHVCSZ]*)/gi)) {
    const numbers = (rest.match(/-?\d*\.?\d+/g) ?? []).map(Number)
    const relative = letter > 'Z'
    const command = letter.toUpperCase()
    const count = { M: 2, L: 2, H: 1, V: 1, C: 6, S: 4, Z: 0 }[command]
    if (command === 'Z') {
      open.c = true
      ;[x, y] = open.v[0]
    }
    for (let k = 0; k < numbers.length; k += count || 1) {
      const [dx, dy] = relative ? [x, y] : [0, 0]
      const n = numbers.slice(k, k + count)
      if (command === 'M' && k === 0) {
        open = { c: false, v: [], i: [], o: [] }
        found.push(open)
        add(n[0] + dx, n[1] + dy, n[0] + dx, n[1] + dy)
      } else if (command === 'H') add(n[0] + dx, y, n[0] + dx, y)
      else if (command === 'V') add(x, n[0] + dy, x, n[0] + dy)
      else if (command === 'C' || command === 'S') {
        const [x1, y1] = command === 'C' ? [n[0] + dx, n[1] + dy] : (handle ?? [x, y])
        const [x2, y2, px, py] = n.slice(-4).map((value, place) => value + (place % 2 ? dy : dx))
        open.o[open.o.length - 1] = [round(x1 - x), round(y1 - y)]
        add(px, py, x2, y2)
        handle = [2 * px - x2, 2 * py - y2]
        continue
      } else add(n[0] + dx, n[1] + dy, n[0] + dx, n[1] + dy)
      handle = undefined
    }
  }
  return found.map((k) => ({ ty: 'sh', ks: fixed(k) }))
}

export const disc = (x, y, rx, ry = rx) => ({ ty: 'el', p: fixed([x, y]), s: fixed([rx * 2, ry * 2]) })
/** `x` and `y` are the upper left corner. */
export const box = (x, y, width, height, corner = 0) => ({
  ty: 'rc',
  p: fixed([round(x + width / 2), round(y + height / 2)]),
  s: fixed([width, height]),
  r: property(corner),
})

const COLOR = /^#(..)(..)(..)$/
/** Named colours are the app's. It replaces them when the theme changes. */
export const styles = readFileSync(new URL('../../src/account/signIn/stage.css', import.meta.url), 'utf8').split('[data-theme')[0]
const NAMED = Object.fromEntries([...styles.matchAll(/--kv-stage-(\w+): (#\w+);/g)].map(([, name, color]) => [name, color]))

function paint(kind, color, shows) {
  const rgb = COLOR.exec(NAMED[color] ?? color).slice(1)
  const c = fixed([...rgb.map((part) => Math.round((Number.parseInt(part, 16) / 255) * 1000) / 1000), 1])
  return { ty: kind, ...(NAMED[color] && { nm: `color.${color}` }), c, o: property(shows) }
}

const shapesOf = (drawn) => [drawn].flat().flatMap((shape) => (typeof shape === 'string' ? outlines(shape) : shape))

/** Path data, discs and boxes in one colour. */
export const fill = (drawn, color, shows = 100) => ({ ty: 'gr', it: [...shapesOf(drawn), { ...paint('fl', color, shows), r: 1 }] })

/** `drawnTo`: the visible part of the line, in percent. */
export function line(drawn, color, width, { shows = 100, drawnFrom = 0, drawnTo } = {}) {
  const trim = drawnTo !== undefined && { ty: 'tm', s: property(drawnFrom), e: property(drawnTo), o: fixed(0), m: 1 }
  return { ty: 'gr', it: [...shapesOf(drawn), ...(trim ? [trim] : []), { ...paint('st', color, shows), w: fixed(width), lc: 2, lj: 2 }] }
}

/** Things that move together. Later ones are above earlier ones. */
export const group = (things, moves) => ({
  ty: 'gr',
  it: [...[things].flat(9).filter(Boolean).reverse(), ...(moves ? [{ ty: 'tr', ...transform(moves) }] : [])],
})

/**
 * The layers of a composition, from back to front: `{ name, things, on, shown: [from, to], …moves }`. `on` is the parent layer, whose
 * movement this one follows.
 */
export function layers(list, length) {
  const places = new Map(list.map(({ name }, place) => [name, place + 1]))
  return list
    .map(({ name, things, on, shown = [0, length], ...moves }, place) => ({
      ddd: 0,
      ind: place + 1,
      ty: things ? 4 : 3,
      nm: name,
      ...(on && { parent: places.get(on) }),
      sr: 1,
      ks: transform(moves),
      ao: 0,
      ...(things && { shapes: [things].flat(9).filter(Boolean).reverse() }),
      ip: shown[0],
      op: shown[1],
      st: 0,
      bm: 0,
    }))
    .reverse()
}
