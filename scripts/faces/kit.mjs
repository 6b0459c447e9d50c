// Shared drawing functions for all faces, in a box of 64 by 64.
import { disc, EASE, fill, group, keys, outlines } from '../stage/lottie.mjs'

const still = (k) => ({ a: 0, k })
const shapesOf = (drawn) => [drawn].flat().flatMap((shape) => (typeof shape === 'string' ? outlines(shape) : shape))
const channel = (hex, at) => Math.round((Number.parseInt(hex.slice(at, at + 2), 16) / 255) * 1000) / 1000
const stops = (colors) => colors.flatMap(([place, hex]) => [place, channel(hex, 1), channel(hex, 3), channel(hex, 5)])

/** Shapes with a gradient from one point to another; a radial one starts at the first. */
export const glow = (drawn, colors, from, to, round = false) => ({
  ty: 'gr',
  it: [
    ...shapesOf(drawn),
    { ty: 'gf', t: round ? 2 : 1, o: still(100), r: 1, s: still(from), e: still(to), g: { p: colors.length, k: still(stops(colors)) } },
  ],
})

export const SKIN = [
  [0, '#fff0a6'],
  [0.5, '#ffc93c'],
  [1, '#ee8a14'],
]
export const VIOLET = [
  [0, '#a48bff'],
  [1, '#5b33e0'],
]
export const tilted = (x, y, rx, ry, turn) => group(fill(disc(0, 0, rx, ry), '#ffffff'), { at: [x, y], turn })
export const head = [
  glow(disc(32, 33, 26), SKIN, [25.8, 20], [69.8, 20], true),
  group(fill(disc(0, 0, 11, 5), '#ffffff', 50), { at: [24, 15.5], turn: -18 }),
]
export const tongue = (d) => fill(d, '#ff6a84')
export const WATER = '#4fb6ff'

/** An animation that returns to its first pose. */
export const beat = (...steps) => keys(...steps.map(([frame, value]) => [frame, value, EASE.soft]))
