// Writes the sign-in animation: `node scripts/stage/build.mjs`. With a picture's path, it also renders frames onto one sheet: `node
// scripts/stage/build.mjs frames.png 24 390x340` takes every 24th, cropped as on a phone.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { findChromium } from '../chromium.mjs'
import { styles } from './lottie.mjs'
import { animation } from './scene.mjs'

/**
 * Writes the animation as JSON to a folder found from the script's own location, then, if a
 * picture's path is given, loads the same string into a browser page and captures its stopped
 * frames. The player is read relative to the working directory, so the picture needs a start from
 * the project's root.
 */
const folder = new URL('../../public/lottie/', import.meta.url)
const file = JSON.stringify(animation)
mkdirSync(folder, { recursive: true })
writeFileSync(new URL('first-hello.json', folder), file)
console.log(`first-hello.json: ${Math.round(file.length / 1024)} kB`)

/** Runs in the browser. */
function drawFrames({ file, every, ratio, sky }) {
  // Playwright sends this function to the page as source text, so it can use only its argument and
  // the browser's globals. Steps of 24 give 23 frames, from 0 to 528.
  for (let frame = 0; frame < 552; frame += every) {
    const container = document.createElement('div')
    container.style.cssText = `width: 438px; aspect-ratio: ${ratio}; background: ${sky}`
    document.body.append(String(frame), container)
    const rendererSettings = { preserveAspectRatio: 'xMidYMid slice', hideOnTransparent: true }
    window.lottie
      .loadAnimation({ container, renderer: 'svg', loop: false, autoplay: false, animationData: JSON.parse(file), rendererSettings })
      .goToAndStop(frame, true)
  }
}

/**
 * `390x340` becomes the ratio 390/340, so each frame is 438 pixels wide and about 382 high.
 */
const [, , picture, every = '24', size = '1080x720'] = process.argv
if (picture) {
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage({ viewport: { width: 1960, height: 900 } })
  await page.setContent('<body style="display: flex; flex-wrap: wrap; gap: 8px; font: 10px sans-serif">')
  await page.addScriptTag({ content: readFileSync('node_modules/lottie-web/build/player/lottie_light.min.js', 'utf8') })
  const sky = /--kv-stage-sky: (.*);/.exec(styles)[1]
  await page.evaluate(drawFrames, { file, every: Number(every), ratio: size.replace('x', '/'), sky })
  await page.screenshot({ path: picture, fullPage: true })
  await browser.close()
}
