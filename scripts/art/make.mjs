// Adds rendered objects to public/: `node scripts/art/make.mjs [part of a name]` renders missing ones with Blender (Debian package:
// blender) and compresses them. Renders are cached in node_modules/.cache/art; delete one there to render it again. For a preview: `blender
// -b --factory-startup -P scripts/art/draw.py -- coin samples=24 scale=0.5 out=DIR`.
import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { chromium } from 'playwright'
import { findChromium } from '../chromium.mjs'

/**
 * This path and the others below start from the working directory, so the script has to run in the
 * root of the repository.
 */
const RENDERS = 'node_modules/.cache/art'
const TILE = 'brightness(1.05) saturate(1.16) contrast(1.04)'
const TOY = 'brightness(1.09) saturate(1.26) contrast(1.05)'

/** Each file of public/ with its source picture, width and colour grading. */
const files = {}
// `vs`: two opponents face to face.
const listed = { chess: 'chess', football: 'football', monch: 'ludo', vs: 'duel', quiz: 'quiz', yahtzee: 'yahtzee' }
// One render serves both files of a game, because the cache goes by picture and not by file:
// `quiz` is rendered once as `game-quiz.png`, then packed at 480 and at 120 pixels.
for (const [art, picture] of Object.entries(listed)) {
  files[`game/art/${art}`] = { picture: `game-${picture}`, width: 480, grade: TILE, quality: 0.84 }
  // The centre of the same pictures, for icons.
  files[`game/art/${art}-icon`] = { picture: `game-${picture}`, width: 120, grade: TILE, square: true }
}
// Planned games, by their names on the server.
const coming = { backgammon: 'nard', hokm: 'hokm', tictactoe: 'dooz', forest: 'forest', mafia: 'mafia', snakes: 'snakes' }
// File and picture have different names here: `backgammon` becomes `game/next/backgammon.webp`,
// made from `game-nard.png`.
for (const [slug, picture] of Object.entries(coming))
  files[`game/next/${slug}`] = { picture: `game-${picture}`, width: 480, grade: TILE, quality: 0.84 }
const toys = ['coin', 'coins', 'gem', 'gems', 'trophy', 'crown', 'wheel', 'shop', 'target', 'ticket', 'cards']
const promises = ['megaphone', 'giftbox', 'radar', 'website']
const honours = ['cup-silver', 'cup-bronze', 'cup-quiz', 'cup-ludo']
const missions = ['quiz', 'bubble', 'camera', 'video', 'bell', 'facecard', 'donecard', 'star', 'compass', 'newboard']
const chests = ['wood', 'silver', 'gold', 'legend', 'season'].map((kind) => `chest-${kind}`)
for (const picture of [...toys, ...promises, ...missions, ...honours, ...chests])
  files[`toys/${picture}`] = { picture, width: 220, grade: TOY }
files['toys/wreath'] = { picture: 'wreath', width: 288, grade: TOY }
for (const tier of ['bronze', 'silver', 'gold', 'emerald', 'legend'])
  files[`toys/league-${tier}`] = { picture: `league-${tier}`, width: 160, grade: TOY }
for (const [part, width] of Object.entries({ rim: 760, hub: 184, needle: 160 }))
  files[`toys/wheel-${part}`] = { picture: `wheel-${part}`, width, grade: TOY, quality: 0.84 }
for (const chest of chests) files[`toys/${chest}-open`] = { picture: `${chest}-open`, width: 384, grade: TOY }
for (const colour of ['red', 'green', 'yellow', 'blue'])
  files[`game/ludo/sprites/pawn_${colour}`] = {
    picture: `pawn-${colour}`,
    width: 154,
    grade: 'brightness(1.16) saturate(1.22) contrast(1.06)',
  }
// The keys are paths below public/, so `../remote/` leads to the folder beside it. The two loops
// give 5 × 4 = 20 files.
for (const set of ['crystal', 'king', 'astronaut', 'ninja', 'golden'])
  for (const colour of ['red', 'green', 'yellow', 'blue'])
    files[`../remote/game/ludo/pawns/${set}/pawn_${colour}`] = { picture: `pawn-${set}-${colour}`, width: 154, grade: TOY }
// The first board is part of the app; the others come from the CDN.
for (const board of ['courtyard', 'mosaic', 'quarry', 'heirloom', 'grove', 'ebony', 'ivy', 'basin', 'cavern']) {
  const [folder, ground] = board === 'courtyard' ? ['', 'table'] : ['../remote/', `ground-${board}`]
  const file = (name) => `${folder}game/ludo/theme/${board}/${name}`
  const grade = 'brightness(1.1) saturate(1.2) contrast(1.05)'
  files[file('board')] = { picture: `ludo-${board}`, width: 1000, grade, quality: 0.86 }
  files[file('thumb')] = { picture: `ludo-${board}`, width: 200, grade, quality: 0.86 }
  // Without `grade`, the filter in `pack` falls back to 'none', so the plate keeps the colours of
  // its render.
  files[file('plate')] = { picture: ground, width: 585, quality: 0.82 }
}
files['game/ludo/theme/courtyard/plate-day'] = { picture: 'table-day', width: 585, quality: 0.82 }
for (let top = 1; top <= 6; top++)
  files[`toys/die-${top}`] = { picture: `die-${top}`, width: 160, grade: 'brightness(1.1) saturate(1.1) contrast(1.04)' }
files['game/yahtzee/tray'] = { picture: 'dice-tray', width: 880, grade: TILE, quality: 0.84 }
files['game/nard/board'] = { picture: 'board-nard', width: 1100 }
for (const rug of ['rug', 'rug-day']) files[`game/nard/${rug}`] = { picture: rug, width: 585, quality: 0.82 }
for (const checker of ['ivory', 'ebony', 'ivory-edge', 'ebony-edge'])
  files[`game/nard/checker-${checker}`] = { picture: `checker-${checker}`, width: 120 }
// Items that everyone has are part of the app; the rest comes from the CDN. Balls and crests have their own scripts.
const football = (file, free) => `${free ? '' : '../remote/'}game/football/${file}`
const STADIUM = 'brightness(0.97) saturate(1.08) contrast(1.1)'
/**
 * Finds the stadiums by the layout of the Python source: exactly four spaces, a quoted name, a
 * colon, and a tuple with `, lambda` on the same line. An entry laid out in another way is left
 * out without an error.
 */
const stadiums = readFileSync('scripts/art/football.py', 'utf8').matchAll(/^ {4}'([\w-]+)': \(.+, lambda/gm)
for (const [, stadium] of stadiums) {
  const picture = `stadium-${stadium}`
  files[football(`stadium/${stadium}`, stadium === 'home')] = {
    picture,
    width: stadium === 'home' ? 1800 : 1240,
    grade: STADIUM,
    quality: 0.74,
  }
  files[football(`stadium/thumb/${stadium}`, stadium === 'home')] = { picture, width: 360, grade: STADIUM, quality: 0.74 }
}
for (const skin of ['classic', 'wood', 'chrome', 'gold', 'neon'])
  files[football(`disc/${skin}`, skin === 'classic')] = { picture: `rim-${skin}`, width: 160, grade: TOY }
for (const theme of ['light', 'dark'])
  files[football(`stage/${theme}`, true)] = { picture: `kit-stage-${theme}`, width: 760, grade: TILE, quality: 0.8 }
files[football('pitch/turf', true)] = { picture: 'turf', width: 760, grade: STADIUM, quality: 0.7 }

const drawnIn = (script) =>
  [...readFileSync(`scripts/art/${script}.py`, 'utf8').matchAll(/^@(?:portrait|badge)\('([^']+)'/gm)].map(([, name]) => name)
for (const tier of ['little', 'sweet', 'special', 'luxury', 'legend'])
  for (const gift of drawnIn(`gifts_${tier}`)) files[`gifts/${gift}`] = { picture: `gift-${gift}`, width: 256, grade: TOY, quality: 0.86 }
for (const badge of drawnIn('badges')) files[`badges/${badge}`] = { picture: `badge-${badge}`, width: 208, grade: TOY, quality: 0.86 }

/** Runs in the browser: scales down in steps of one half, which keeps small pictures sharp, and grades the colours. */
async function pack([source, { width, grade, square, quality = 0.9 }]) {
  // Playwright sends the source text of this function to the page, so it can use its arguments and
  // the browser's globals, but no constant or import of this module.
  const image = new Image()
  image.src = source
  await image.decode()
  const paint = (from, [x, y, w, h], wide, high, filter = 'none') => {
    const canvas = Object.assign(document.createElement('canvas'), { width: wide, height: high })
    const context = canvas.getContext('2d')
    Object.assign(context, { imageSmoothingQuality: 'high', filter })
    context.drawImage(from, x, y, w, h, 0, 0, wide, high)
    return canvas
  }
  const side = Math.min(image.width, image.height)
  let [wide, high] = square ? [side, side] : [image.width, image.height]
  // Crops around the centre and doesn't scale yet: the square of a 1600 × 900 render has a side of
  // 900 and starts at x = 350, y = 0.
  let picture = paint(image, [(image.width - wide) / 2, (image.height - high) / 2, wide, high], wide, high)
  // For a target of 220, a width of 1000 goes to 500 and then 250, where it stops, as 250 isn't
  // more than 440. So the last step below never shrinks by more than half.
  while (wide > width * 2) {
    picture = paint(picture, [0, 0, wide, high], wide >> 1, high >> 1)
    wide >>= 1
    high >>= 1
  }
  // The grade belongs to this last step, so that it is applied once and not again with each
  // halving. The height follows the proportions of the picture.
  return paint(picture, [0, 0, wide, high], width, Math.round((high * width) / wide), grade).toDataURL('image/webp', quality)
}

const [, , only = ''] = process.argv
/**
 * Compares with the path of the output, not with the picture: `pawn_red` picks the pawn of the app
 * and those of all five sets. Without an argument the text is empty, which is part of any path, so
 * all files are made.
 */
const wanted = Object.entries(files).filter(([file]) => file.includes(only))
const missing = new Set(wanted.map(([, { picture }]) => picture).filter((picture) => !existsSync(`${RENDERS}/${picture}.png`)))
// With all wanted renders in the cache, Blender isn't started and needn't be installed.
if (missing.size) {
  const order = ['-b', '--factory-startup', '-P', 'scripts/art/draw.py', '--', ...missing, `out=${RENDERS}`]
  // Blender's normal output is dropped, but its errors are shown. A failing exit code throws here,
  // before any file is written to public/.
  execFileSync('blender', order, { stdio: ['ignore', 'ignore', 'inherit'] })
}
const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
for (const [file, how] of wanted) {
  // A data URL doesn't taint the canvas, which `pack` has to read back with `toDataURL`. If
  // Blender left a picture out, reading it stops the script here.
  const source = `data:image/png;base64,${readFileSync(`${RENDERS}/${how.picture}.png`, 'base64')}`
  const packed = await page.evaluate(pack, [source, how])
  mkdirSync(dirname(`public/${file}`), { recursive: true })
  writeFileSync(`public/${file}.webp`, Buffer.from(packed.split(',')[1], 'base64'))
}
await browser.close()
