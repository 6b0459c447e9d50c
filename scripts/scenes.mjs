// Draws the pictures that residents post: `node scripts/scenes.mjs` writes public/scenes and the list in src/core/rules/pictures.ts. With
// names after the command, it draws only those and doesn't change the list.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { findChromium } from './chromium.mjs'
import { blurHash, chance, fillList, paint, palette } from './pen.mjs'
import { KEPT } from './scenes/kept.mjs'
import { OUTSIDE } from './scenes/outside.mjs'
import { PASTIMES } from './scenes/pastimes.mjs'
import { TABLE } from './scenes/table.mjs'

/**
 * View box units, not pixels: picture multiplies them by SCALE, so portrait's 600 by 750 becomes
 * 720 by 900.
 */
const SIZES = { square: [600, 600], portrait: [600, 750], tall: [600, 960], wide: [750, 500] }
const SCALE = 1.2

const out = new URL('../public/scenes/', import.meta.url)
const only = process.argv.slice(2)
/**
 * The seed depends on the name alone, so a scene gets the same seed on each run, and renaming it
 * changes its random details. 'a' gives 7 * 31 + 97 = 314.
 */
const seedOf = (name) => [...name].reduce((sum, letter) => sum * 31 + letter.charCodeAt(0), 7)

function picture(name, { size, draw }) {
  const [width, height] = SIZES[size]
  const p = palette()
  // draw must run before p.defs() is read below, so that the gradients and glows it asks p for can
  // reach the defs.
  const drawn = draw(p, chance(seedOf(name)))
  const blurs = [
    ['blur', 9],
    ['soft', 3],
  ].map(([id, by]) => `<filter id="${id}" x="-40%" y="-40%" width="180%" height="180%"><feGaussianBlur stdDeviation="${by}"/></filter>`)
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width * SCALE}" height="${height * SCALE}" viewBox="0 0 ${width} ${height}"><defs>${blurs.join('')}${p.defs()}</defs>${drawn}</svg>`
}

mkdirSync(out, { recursive: true })
const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
const rows = []
// If two tables share a name, the later one wins.
for (const [name, scene] of Object.entries({ ...KEPT, ...TABLE, ...OUTSIDE, ...PASTIMES })) {
  if (only.length && !only.includes(name)) continue
  const file = new URL(`${name}.webp`, out)
  // A scene without draw is read back from its existing webp, so that file must already be there;
  // it is measured and hashed but not written again.
  const source = scene.draw ? picture(name, scene) : `data:image/webp;base64,${readFileSync(file, 'base64')}`
  const side = scene.draw ? SIZES[scene.size].map((length) => length * SCALE) : [1, 1]
  const { webp, pixels, size } = await page.evaluate(paint, [source, ...side, 0.78])
  if (scene.draw) writeFileSync(file, webp, 'base64')
  const [width, height] = size
  // A square picture counts as upright and takes 3 by 4.
  const hash = width > height ? blurHash(pixels, 4, 3) : blurHash(pixels, 3, 4)
  rows.push([name, width, height, scene.topic, hash, scene.fa, scene.en])
}
await browser.close()
// With names given, rows holds just those scenes and would cut the list short.
if (!only.length) fillList('VIEWS', rows)
