// Composes the banners for the football shop, one per language: `node scripts/promo.mjs` writes remote/game/football/promo. They consist of
// the shop's items and the app's own texts and font.
import { mkdirSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { createServer } from 'vite'
import { findChromium } from './chromium.mjs'
import { paint } from './pen.mjs'

/**
 * `set` runs in the page and can't see this, so its style repeats the 1400. Change both.
 */
const WIDTH = 1400
/**
 * The keys serve as locale of the texts and as part of the file name.
 */
const HEIGHTS = { fa: 369, en: 389 }

/** Starting at the end of the line, each a little further in. */
const THINGS = [
  ['club/milano-blue', 30, 96, 210, 8],
  ['club/madrid', 168, 62, 238, -5],
  ['club/kivora', 316, 26, 282, 3],
  ['ball/classic', 262, 214, 132, 0],
  ['disc/gold', 118, 232, 116, 0],
  ['disc/wood', 512, 226, 112, 0],
]

/** Runs in the page. */
async function set({ locale, height, things }) {
  // Playwright sends only the source of this function, so all it needs comes as an argument or
  // from the page. Vite serves the TypeScript module to the browser.
  const { footballLobby: words } = await import('/src/core/i18n/words/footballLobby.ts')
  const [title, sub] = ['title', 'sub'].map((part) => words[`football.lobby.promo.${part}`][locale])
  // Persian is mirrored: the shirt with x = 30 is 30 from the right edge in English and 30 from
  // the left in Persian.
  const end = locale === 'fa' ? 'left' : 'right'
  const start = locale === 'fa' ? 'right' : 'left'
  // None has a z-index, so later pictures cover earlier ones.
  const pictures = things.map(
    ([name, x, y, size, lean]) =>
      `<img src="/game/football/${name}.webp" style="position:absolute;${end}:${x}px;top:${y}px;height:${size}px;rotate:${lean}deg;filter:drop-shadow(0 14px 12px rgb(0 10 40 / .5))">`,
  )
  const stage = document.createElement('div')
  stage.id = 'promo'
  stage.dir = locale === 'fa' ? 'rtl' : 'ltr'
  // Fixed and above the page that was opened, which stays underneath.
  stage.style.cssText = `position:fixed;inset:0 auto auto 0;z-index:99999;width:1400px;height:${height}px;overflow:hidden;color:#fff;
    background:
      radial-gradient(420px 300px at ${locale === 'fa' ? '24%' : '76%'} 46%, rgb(190 230 255 / .6), transparent),
      radial-gradient(700px 260px at 50% 0, rgb(120 100 255 / .55), transparent),
      repeating-linear-gradient(90deg, rgb(255 255 255 / .05) 0 100px, transparent 0 200px) 0 100% / 100% 96px no-repeat,
      linear-gradient(transparent 74%, #17803f 74%, #0a5a30),
      linear-gradient(100deg, #1b2bb8, #1652f0 55%, #6a3df0)`
  stage.innerHTML = `${pictures.join('')}
    <img src="/toys/coins.webp" style="position:absolute;${end}:14px;bottom:10px;height:104px">
    <div style="position:absolute;${start}:64px;top:0;bottom:44px;width:680px;display:flex;flex-direction:column;justify-content:center;gap:14px">
      <b style="font-size:68px;line-height:92px;text-shadow:0 4px 0 #1b2bb8, 0 12px 24px rgb(0 10 60 / .6)">${title}</b>
      <span style="font-size:36px;line-height:52px;font-weight:500;opacity:.95">${sub}</span>
    </div>`
  // Has to come before the wait for fonts, because browsers load a web font only once text in the
  // document uses it.
  document.body.append(stage)
  await document.fonts.ready
  // Fails if a picture is missing or broken, which stops the script before it photographs a banner
  // with a hole.
  await Promise.all([...stage.querySelectorAll('img')].map((image) => image.decode()))
}

const server = await createServer({ server: { port: 0 }, logLevel: 'error' })
// The address in `resolvedUrls`, used below, is known only once the server listens.
await server.listen()
const browser = await chromium.launch({ executablePath: findChromium() })
const folder = new URL('../remote/game/football/promo/', import.meta.url)
mkdirSync(folder, { recursive: true })
for (const [locale, height] of Object.entries(HEIGHTS)) {
  const page = await browser.newPage({ viewport: { width: WIDTH, height } })
  await page.goto(`${server.resolvedUrls.local[0]}dev/kit/`)
  await page.evaluate(set, { locale, height, things: THINGS })
  // PNG loses nothing, so quality is given up only once, in the conversion to WebP.
  const png = (await page.locator('#promo').screenshot()).toString('base64')
  const { webp } = await page.evaluate(paint, [`data:image/png;base64,${png}`, WIDTH, height, 0.82])
  writeFileSync(new URL(`team.${locale}.webp`, folder), webp, 'base64')
}
await browser.close()
await server.close()
