// Draws the backgrounds of the level screens: `node scripts/levels.mjs` writes public/level. Both are greyscale, so that the colour of a
// level can tint them.
import { mkdirSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { findChromium } from './chromium.mjs'
import { chance, faint, line, paint, palette, shape, times } from './pen.mjs'

const WHITE = '#ffffff'

/** An upright prism with three sides and a cut top that reflects light. */
function crystal(x, foot, width, height, lean, strength = 1) {
  const side = width / 2
  const neck = foot - height * 0.76
  const [tip, top] = [x + lean, foot - height]
  const bend = lean * 0.76
  const left = x - side + bend
  const right = x + side + bend
  const inner = x - side * 0.3 + bend
  const fold = x + side * 0.42 + bend
  const face = (d, opacity) => shape(d, WHITE, faint(opacity * strength))
  return [
    face(`M${x - side} ${foot}L${left} ${neck}L${inner} ${neck + 10}L${x - side * 0.3} ${foot}Z`, 0.34),
    face(`M${x - side * 0.3} ${foot}L${inner} ${neck + 10}L${fold} ${neck + 6}L${x + side * 0.42} ${foot}Z`, 0.58),
    face(`M${x + side * 0.42} ${foot}L${fold} ${neck + 6}L${right} ${neck - 4}L${x + side} ${foot}Z`, 0.2),
    face(`M${left} ${neck}L${tip} ${top}L${inner} ${neck + 10}Z`, 0.5),
    face(`M${inner} ${neck + 10}L${tip} ${top}L${fold} ${neck + 6}Z`, 0.86),
    face(`M${fold} ${neck + 6}L${tip} ${top}L${right} ${neck - 4}Z`, 0.32),
  ].join('')
}

const spark = (x, y, r, opacity) => {
  const k = r * 0.16
  return shape(
    `M${x} ${y - r}L${x + k} ${y - k}L${x + r} ${y}L${x + k} ${y + k}L${x} ${y + r}L${x - k} ${y + k}L${x - r} ${y}L${x - k} ${y - k}Z`,
    WHITE,
    faint(opacity),
  )
}

function rays(p, x, y, length, count, from, to) {
  const light = p.down([WHITE, 0.2], [WHITE, 0])
  return times(count, (k) => {
    const a = from + ((to - from) * k) / (count - 1)
    const [w, cos, sin] = [0.035 + 0.02 * (k % 2), Math.cos, Math.sin]
    return shape(
      `M${x} ${y}L${x + length * cos(a - w)} ${y + length * sin(a - w)}L${x + length * cos(a + w)} ${y + length * sin(a + w)}Z`,
      light,
    )
  })
}

/** Crystals along the bottom, higher towards the edges, and dust in the air. */
function cave(luck, width, height, room) {
  const stones = Array.from({ length: 15 }, (_, k) => {
    const at = k / 14
    const edge = Math.abs(at - 0.5) * 2
    const far = k % 2 === 0
    const tall = room * (0.18 + 0.82 * edge ** 1.7) * luck.between(0.8, 1.05) * (far ? 1 : 0.66)
    return [far, crystal(at * width, height + 8, room * luck.between(0.17, 0.24), tall, (0.5 - at) * room * 0.34, far ? 0.5 : 0.85)]
  })
  const inOrder = [...stones.filter(([far]) => far), ...stones.filter(([far]) => !far)]
  const dust = times(26, () =>
    spark(luck.between(0.03, 0.97) * width, luck.between(0.04, 0.8) * height, luck.between(2.5, 9), luck.between(0.25, 0.8)),
  )
  return inOrder.map(([, drawn]) => drawn).join('') + dust
}

const PICTURES = {
  'bg-hero': [720, 430, (p, luck) => rays(p, 360, -60, 560, 9, 0.42, Math.PI - 0.42) + cave(luck, 720, 430, 250)],
  'bg-share': [
    720,
    1280,
    (p, luck) =>
      rays(p, 360, 470, 980, 17, -Math.PI, Math.PI * (15 / 17)) +
      times(4, (k) => line(ring(360, 470, 300 + 130 * k), WHITE, 3 - 0.5 * k, faint(0.34 - 0.07 * k))) +
      cave(luck, 720, 1280, 430),
  ],
}

function ring(x, y, r) {
  const corners = Array.from({ length: 6 }, (_, k) => (Math.PI / 3) * k - Math.PI / 2)
  return `M${corners.map((a) => `${(x + r * Math.cos(a)).toFixed(1)} ${(y + r * Math.sin(a)).toFixed(1)}`).join('L')}Z`
}

const out = new URL('../public/level/', import.meta.url)
mkdirSync(out, { recursive: true })
const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
for (const [name, [width, height, draw]] of Object.entries(PICTURES)) {
  const p = palette()
  const drawn = draw(p, chance(21))
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}"><defs>${p.defs()}</defs>${drawn}</svg>`
  const { webp } = await page.evaluate(paint, [drawing, width, height, 0.6])
  writeFileSync(new URL(`${name}.webp`, out), webp, 'base64')
}
await browser.close()
