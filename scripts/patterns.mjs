// Draws the chat backdrops, tiles of thin lines and of stars, into src/messages/thread: `node scripts/patterns.mjs`
import { writeFileSync } from 'node:fs'

const FOLDER = new URL('../src/messages/thread/', import.meta.url)
const THINGS = [
  ...[
    'heart',
    'eighth-notes',
    'cat',
    'gamepad-2',
    'coffee',
    'camera',
    'moon',
    'flower-2',
    'rocket',
    'ice-cream-cone',
    'gift',
    'headphones',
  ],
  ...['turtle', 'umbrella', 'cake-slice', 'bell', 'star', 'dices', 'cloud', 'leaf', 'pizza', 'fish', 'book-open', 'key', 'guitar'],
  ...['plane', 'sun', 'cherry', 'ghost', 'sailboat', 'feather', 'anchor', 'mountain', 'paw-print', 'tree-palm', 'bird'],
]

let seed = 7
const random = () => {
  seed = (seed * 16_807) % 2_147_483_647
  return seed / 2_147_483_647
}
const around = (middle, reach) => Math.round((middle + (random() - 0.5) * reach) * 10) / 10

const SIDE = 420
const IN_A_ROW = 6
const cell = SIDE / IN_A_ROW

async function drawThing(name, place) {
  const { __iconData } = await import(`../node_modules/lucide-react/dist/esm/icons/${name}.mjs`)
  const shapes = __iconData.node.map(([tag, { key: _, ...attributes }]) => {
    const written = Object.entries(attributes).map(([attribute, value]) => `${attribute}="${value}"`)
    return `<${tag} ${written.join(' ')}/>`
  })
  const row = Math.floor(place / IN_A_ROW)
  const x = around(((place % IN_A_ROW) + 0.5) * cell + (row % 2 ? 8 : -8), 10)
  const y = around((row + 0.5) * cell, 12)
  return `<g transform="translate(${x} ${y}) rotate(${around(0, 50)}) scale(${around(1.6, 0.5)}) translate(-12 -12)">${shapes.join('')}</g>`
}

const things = await Promise.all(THINGS.map(drawThing))
const pen = 'fill="none" stroke="#000" stroke-width="1.3" stroke-linecap="round" stroke-linejoin="round"'
writeFileSync(
  new URL('doodle.svg', FOLDER),
  `<svg xmlns="http://www.w3.org/2000/svg" width="${SIDE}" height="${SIDE}" ${pen}>${things.join('')}</svg>\n`,
)

const SKY = 260
const dots = Array.from(
  { length: 46 },
  () => `<circle cx="${around(SKY / 2, SKY - 8)}" cy="${around(SKY / 2, SKY - 8)}" r="${around(1.1, 1.1)}" opacity="${around(0.7, 0.6)}"/>`,
)
const stars = [
  [52, 60, 9],
  [190, 34, 6],
  [128, 150, 11],
  [226, 196, 7],
  [40, 214, 6],
].map(([x, y, size]) => `<path transform="translate(${x} ${y}) scale(${size})" d="M0-1Q.14-.14 1 0 .14.14 0 1-.14.14-1 0-.14-.14 0-1z"/>`)
writeFileSync(
  new URL('stars.svg', FOLDER),
  `<svg xmlns="http://www.w3.org/2000/svg" width="${SKY}" height="${SKY}">${[...dots, ...stars].join('')}</svg>\n`,
)
