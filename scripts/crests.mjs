// Draws the football clubs' crests into public/ and remote/ as enamelled metal: `node scripts/crests.mjs [part of a name]`. Shapes and
// colours are the app's own, so a crest without its picture looks the same, only flat.
import { mkdirSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { createServer } from 'vite'
import { findChromium } from './chromium.mjs'

/**
 * Paints the matching club crests in a browser with the app's own canvas modules, adds light and
 * shade, and saves them as WebP files. A Vite server hands out the modules, Playwright opens a
 * page on it, and drawCrests runs inside that page and returns pairs of club name and base64 text.
 * Node then decodes each pair and picks its folder. The server must be listening before the page
 * opens, and browser and server are closed at the end so that the process can finish.
 */
const SIDE = 160

/** Runs in the browser and uses the app's own modules. */
async function drawCrests([only, side]) {
  const [{ footballPalette }, { paintCrest }, { crestPath }, { ART_FILL }] = await Promise.all(
    ['stage/palette', 'stage/crest', 'crestPath', 'stage/footballImages'].map((file) => import(`/src/games/football/${file}.ts`)),
  )
  const palette = footballPalette()
  // Drawing at three times the side, 480 pixels for 160, and shrinking at the end smooths the
  // edges.
  const big = 3 * side
  const size = (big * ART_FILL) / 2
  const layer = () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: big, height: big }).getContext('2d')
    canvas.translate(big / 2, big / 2)
    return canvas
  }
  const slope = (canvas, ...stops) => {
    const gradient = canvas.createLinearGradient(-0.6 * size, -size, 0.6 * size, size)
    for (const [at, colour] of stops) gradient.addColorStop(at, colour)
    return gradient
  }
  return Object.keys(palette.club)
    .filter((club) => club.includes(only))
    .map((club) => {
      const canvas = layer()
      paintCrest(canvas, palette, club, 0, 0, 0.95 * size)
      // light from the upper left, and an inner shadow inside the rim
      canvas.globalCompositeOperation = 'source-atop'
      // The blend mode is set before this save, so restore drops the clip and the shadow but keeps
      // source-atop, and the rim shading still lands only on the crest.
      canvas.save()
      crestPath(canvas, 0.885 * size)
      canvas.clip()
      canvas.shadowColor = 'rgba(10, 4, 40, 0.75)'
      canvas.shadowBlur = 0.16 * size
      canvas.shadowOffsetX = 0.03 * size
      canvas.shadowOffsetY = 0.06 * size
      canvas.lineWidth = 0.1 * size
      canvas.strokeStyle = palette.club[club].rim
      crestPath(canvas, 0.945 * size)
      // The clip at 0.885 cuts this stroke off, as its inner edge lies near 0.895; what shows
      // inside the rim is its shadow.
      canvas.stroke()
      canvas.shadowColor = 'transparent'
      canvas.fillStyle = slope(
        canvas,
        [0, 'rgba(255,255,255,0.42)'],
        [0.45, 'rgba(255,255,255,0.04)'],
        [0.5, 'rgba(0,0,20,0)'],
        [1, 'rgba(0,0,20,0.26)'],
      )
      canvas.fillRect(-size, -size, 2 * size, 2 * size)
      canvas.fillStyle = 'rgba(255,255,255,0.13)'
      canvas.beginPath()
      canvas.ellipse(-0.35 * size, -0.95 * size, 1.35 * size, 0.85 * size, -0.25, 0, 2 * Math.PI)
      canvas.fill()
      canvas.restore()
      canvas.lineWidth = 0.11 * size
      canvas.strokeStyle = slope(
        canvas,
        [0, 'rgba(255,255,255,0.75)'],
        [0.35, 'rgba(255,255,255,0)'],
        [0.6, 'rgba(30,10,0,0.05)'],
        [1, 'rgba(30,10,0,0.45)'],
      )
      crestPath(canvas, 0.95 * size)
      canvas.stroke()
      const small = Object.assign(document.createElement('canvas'), { width: side, height: side })
      const last = small.getContext('2d')
      last.imageSmoothingQuality = 'high'
      last.drawImage(canvas.canvas, 0, 0, side, side)
      // Only serialisable values leave page.evaluate, so the picture travels as the base64 text
      // after the comma of its data URL.
      return [club, small.toDataURL('image/webp', 0.88).split(',')[1]]
    })
}

const server = await createServer({ server: { port: 0 }, logLevel: 'error' })
await server.listen()
const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
await page.goto(`${server.resolvedUrls.local[0]}dev/kit/?only=theme`)
const [, , only = ''] = process.argv
// drawCrests is sent to the page as source text and can't see SIDE, so both values go in as
// arguments. An empty name part matches every club.
for (const [club, packed] of await page.evaluate(drawCrests, [only, SIDE])) {
  // The club that everyone has is part of the app.
  const folder = `${club === 'kivora' ? 'public' : 'remote'}/game/football/club`
  mkdirSync(folder, { recursive: true })
  writeFileSync(`${folder}/${club}.webp`, Buffer.from(packed, 'base64'))
}
await browser.close()
await server.close()
