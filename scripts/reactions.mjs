// Draws the faces for reactions to messages into public/reactions, and those for games into public/game/faces: each as an animation that
// begins and ends in the same pose, and as a picture of that pose. `node scripts/reactions.mjs`
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { findChromium } from './chromium.mjs'
import { GAME_FACES } from './faces/games.mjs'
import { MESSAGE_FACES } from './faces/messages.mjs'
import { layers } from './stage/lottie.mjs'

const FPS = 60
const SIDE = 64
const STILL = 108
const ROOM = 24

/** `room` adds a margin, so that the player doesn't clip jumping or flying parts. `fit` is the visible square at rest. */
const animationOf = ({ length, parts }, room = 0) => ({
  v: '5.7.0',
  fr: FPS,
  ip: 0,
  op: length,
  w: SIDE + 2 * room,
  h: SIDE + 2 * room,
  ddd: 0,
  assets: [],
  layers: layers(room ? [{ name: 'stage', at: [room, room] }, ...parts.map((part) => ({ on: 'stage', ...part }))] : parts, length),
  ...(room && { kv: { fit: [room, room, SIDE, SIDE] } }),
})

const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
await page.addScriptTag({ content: readFileSync('node_modules/lottie-web/build/player/lottie_light.js', 'utf8') })

/** The first frame, rendered by the animation player. */
const photograph = ({ data, side }) => {
  const container = document.createElement('div')
  document.body.append(container)
  const animation = lottie.loadAnimation({ container, renderer: 'svg', autoplay: false, loop: false, animationData: data })
  animation.goToAndStop(0, true)
  const svg = container.querySelector('svg')
  svg.setAttribute('width', side)
  svg.setAttribute('height', side)
  if (data.kv) svg.setAttribute('viewBox', data.kv.fit.join(' '))
  const image = new Image()
  image.src = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(svg))}`
  return image.decode().then(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: side, height: side })
    canvas.getContext('2d').drawImage(image, 0, 0, side, side)
    return canvas.toDataURL('image/webp', 0.92).split(',')[1]
  })
}

async function draw(folder, faces, room) {
  mkdirSync(folder, { recursive: true })
  for (const [id, face] of Object.entries(faces)) {
    const data = animationOf(face, room)
    writeFileSync(`${folder}/${id}.json`, JSON.stringify(data))
    const picture = await page.evaluate(photograph, { data: structuredClone(data), side: STILL })
    writeFileSync(`${folder}/${id}.webp`, Buffer.from(picture, 'base64'))
  }
}
await draw('public/reactions', MESSAGE_FACES)
await draw('public/game/faces', GAME_FACES, ROOM)
await browser.close()
