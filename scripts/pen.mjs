// Shared drawing functions for people and places: shapes, colours, the head that every face has, and the conversion to bitmaps.
import { execFileSync } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

export const shape = (d, fill, more = '') => `<path d="${d}" fill="${fill}"${more}/>`
export const line = (d, stroke, width, more = '') => `<path d="${d}" fill="none" stroke="${stroke}" stroke-width="${width}"${more}/>`
export const dot = (x, y, r, fill, more = '') => `<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}"${more}/>`
export const oval = (x, y, rx, ry, fill, more = '') => `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${fill}"${more}/>`
export const box = (x, y, width, height, fill, more = '') =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${fill}"${more}/>`
export const faint = (opacity) => ` opacity="${opacity}"`
/** The drawing and its mirror image on the other side of the face. */
export const both = (drawing) => `${drawing}<g transform="matrix(-1 0 0 1 200 0)">${drawing}</g>`
export const each = (list, draw) => list.map((item) => draw(...item)).join('')
export const times = (n, draw) => Array.from({ length: n }, (_, i) => draw(i)).join('')
export const shine = (d, opacity = 0.2) => line(d, '#fff', 3, faint(opacity))

/** Light tone, dark tone, and the colour of lines. */
export const SKIN = {
  porcelain: ['#ffeadc', '#f0b795', '#cf8468'],
  sand: ['#fddcc0', '#e2a27b', '#bd7852'],
  olive: ['#f3cba5', '#cb8c60', '#a0643d'],
  bronze: ['#dda676', '#a86840', '#7b4526'],
  cocoa: ['#bd835a', '#7a482c', '#4f2b18'],
}
export const INK = '#2a1a2e'
export const GOLD = '#ffd25e'

/* Fills that every portrait defines: skin, hair, clothes, and the person's own colour. */
export const FACE = 'url(#s)'
export const HAIR = 'url(#h)'
export const CLOTH = 'url(#c)'
export const OWN = 'url(#x)'

/* The head is centred at (100, 90), with the chin at 130. */
export const HEAD = 'M69 82c0-25 12-38 31-38s31 13 31 38c0 27-13 48-31 48S69 109 69 82Z'
export const SHOULDERS = 'M20 270c0-86 22-113 64-122q16 9 32 0c42 9 64 36 64 122Z'
export const LASHES = 'M80.200 85.800l2.900.9c2.400-3.600 7.500-4 10.400.2-3.400-2-6.600-1.300-8.700 1.900-1.700-.2-3.500-1.200-4.600-3Z'

export const blend = ([light, deep], id, across = 0.8) =>
  `<linearGradient id="${id}" x1=".2" y1="0" x2="${across}" y2="1"><stop stop-color="${light}"/><stop offset="1" stop-color="${deep}"/></linearGradient>`

/** Seeded random numbers: the same seed draws the same picture. */
export function chance(seed) {
  let state = seed >>> 0
  const next = () => {
    state = (state + 0x6d2b79f5) >>> 0
    let t = Math.imul(state ^ (state >>> 15), state | 1)
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61)
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296
  }
  const between = (from, to) => from + next() * (to - from)
  return {
    next,
    between,
    whole: (from, to) => Math.floor(between(from, to + 1)),
    pick: (list) => list[Math.floor(next() * list.length)],
    shuffled: (list) =>
      list
        .map((item) => [next(), item])
        .sort((a, b) => a[0] - b[0])
        .map(([, item]) => item),
  }
}

/** Gradients of one drawing. Each call defines one and returns the fill that uses it. */
export function palette() {
  const defs = []
  const stops = (colors) =>
    colors
      .map((color, i) => {
        const [tone, opacity = 1] = [color].flat()
        return `<stop offset="${colors.length > 1 ? i / (colors.length - 1) : 0}" stop-color="${tone}" stop-opacity="${opacity}"/>`
      })
      .join('')
  const add = (kind, place, colors) => {
    const id = `p${defs.length}`
    defs.push(`<${kind} id="${id}" ${place}>${stops(colors)}</${kind}>`)
    return `url(#${id})`
  }
  return {
    down: (...colors) => add('linearGradient', 'x2="0" y2="1"', colors),
    across: (...colors) => add('linearGradient', 'x2="1" y2=".4"', colors),
    glow: (color, opacity = 1) =>
      add('radialGradient', '', [
        [color, opacity],
        [color, opacity * 0.35],
        [color, 0],
      ]),
    round: (...colors) => add('radialGradient', 'cx=".35" cy=".3" r=".8"', colors),
    defs: () => defs.join(''),
  }
}

/** Writes the rows of one list in src/core/rules/pictures.ts. */
export function fillList(name, rows) {
  const file = new URL('../src/core/rules/pictures.ts', import.meta.url)
  const text = (value) => (typeof value === 'string' ? `'${value.replaceAll('\\', '\\\\').replaceAll("'", "\\'")}'` : value)
  const list = rows.map((row) => `  [${row.map(text).join(', ')}],\n`).join('')
  const source = readFileSync(file, 'utf8')
  const start = source.indexOf('= [', source.indexOf(`const ${name}:`)) + 3
  const close = source.startsWith(']', start) ? start : source.indexOf('\n]\n', start) + 1
  writeFileSync(file, `${source.slice(0, start)}\n${list}${source.slice(close)}`)
  execFileSync('npx', ['biome', 'format', '--write', fileURLToPath(file)])
}

/** Runs in the browser, which renders and encodes the drawing. Returns the file, its size, and a few pixels for the BlurHash. */
export async function paint([drawing, width, height, quality]) {
  const image = new Image()
  image.src = drawing.startsWith('data:') ? drawing : `data:image/svg+xml,${encodeURIComponent(drawing)}`
  await image.decode()
  const draw = (w, h) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: w, height: h })
    const context = canvas.getContext('2d')
    context.imageSmoothingQuality = 'high'
    context.drawImage(image, 0, 0, w, h)
    return { canvas, context }
  }
  const webp = draw(width, height).canvas.toDataURL('image/webp', quality).split(',')[1]
  return { webp, size: [image.naturalWidth, image.naturalHeight], pixels: [...draw(32, 32).context.getImageData(0, 0, 32, 32).data] }
}

const DIGITS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz#$%*+,-.:;=?@[]^_{|}~'
const base83 = (value, length) => Array.from({ length }, (_, i) => DIGITS[Math.floor(value / 83 ** (length - 1 - i)) % 83]).join('')
const toLinear = (byte) => (byte / 255 <= 0.04045 ? byte / 255 / 12.92 : ((byte / 255 + 0.055) / 1.055) ** 2.4)
const toByte = (light) => {
  const value = Math.min(1, Math.max(0, light))
  return Math.round((value <= 0.0031308 ? value * 12.92 : 1.055 * value ** (1 / 2.4) - 0.055) * 255)
}

/** The BlurHash of a square of RGBA pixels: a few cosine components per colour, in base 83. */
export function blurHash(pixels, across = 4, down = 4) {
  const size = Math.sqrt(pixels.length / 4)
  const waves = []
  for (let v = 0; v < down; v++)
    for (let u = 0; u < across; u++) {
      const sum = [0, 0, 0]
      for (let y = 0; y < size; y++)
        for (let x = 0; x < size; x++) {
          const weight = Math.cos((Math.PI * u * (x + 0.5)) / size) * Math.cos((Math.PI * v * (y + 0.5)) / size)
          for (let c = 0; c < 3; c++) sum[c] += weight * toLinear(pixels[(y * size + x) * 4 + c])
        }
      waves.push(sum.map((value) => (value * (u || v ? 2 : 1)) / size ** 2))
    }
  const [mean, ...rest] = waves
  const loudest = Math.max(...rest.flat().map(Math.abs))
  const scale = Math.max(0, Math.min(82, Math.floor(loudest * 166 - 0.5)))
  const step = (value) => {
    const share = value / ((scale + 1) / 166)
    return Math.max(0, Math.min(18, Math.floor(Math.sign(share) * Math.sqrt(Math.abs(share)) * 9 + 9.5)))
  }
  return [
    base83(across - 1 + (down - 1) * 9, 1),
    base83(scale, 1),
    base83((toByte(mean[0]) << 16) + (toByte(mean[1]) << 8) + toByte(mean[2]), 4),
    ...rest.map(([r, g, b]) => base83(step(r) * 361 + step(g) * 19 + step(b), 2)),
  ].join('')
}
