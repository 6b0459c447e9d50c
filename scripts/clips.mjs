// Animates some of the town's pictures as short videos with sound: `node scripts/clips.mjs` writes dev/server/clips.
import { readFileSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { findChromium } from './chromium.mjs'

/** By picture: the animation, and the notes as semitones above the lowest. */
const CLIPS = {
  bridge: { air: 'stars', notes: [0, 7, 12, 16, 19, 16, 12, 7] },
  umbrella: { air: 'rain', notes: [12, 10, 7, 3, 7, 10, 3, 0] },
  stage: { air: 'sparks', notes: [0, 12, 7, 12, 3, 15, 10, 12] },
}

/**
 * Resolves against the script, not the working directory, and gives a buffer because no encoding
 * is named.
 */
const read = (path) => readFileSync(new URL(path, import.meta.url))

/** Runs in the page. */
async function film([picture, air, notes]) {
  // The browser gets only this function's source, so everything it uses is defined inside or
  // passed in.
  const [WIDTH, HEIGHT, SECONDS, FPS] = [480, 848, 6, 24]
  const { Output, Mp4OutputFormat, BufferTarget, CanvasSource, AudioBufferSource } = await import('/mediabunny.mjs')
  const image = new Image()
  image.src = picture
  await image.decode()
  const canvas = new OffscreenCanvas(WIDTH, HEIGHT)
  const pen = canvas.getContext('2d')
  // Every clip ends as it begins, so that it can loop.
  const bits = Array.from({ length: air === 'rain' ? 90 : 60 }, () => [Math.random(), Math.random(), Math.random()])

  // Draws the moment `turn`, from 0 to just under 1. Every movement completes a whole number of
  // rounds in that span, which makes the end meet the start.
  function draw(turn) {
    const wave = (1 - Math.cos(turn * 2 * Math.PI)) / 2
    // The larger ratio makes the picture cover the canvas. The zoom goes from 1.02 to 1.12 and
    // back, so there is an edge to spare for the shift.
    const scale = Math.max(WIDTH / image.width, HEIGHT / image.height) * (1.02 + wave * 0.1)
    const [w, h] = [image.width * scale, image.height * scale]
    pen.drawImage(image, (WIDTH - w) / 2, (HEIGHT - h) * (0.5 - wave * 0.1), w, h)
    for (const [x, y, z] of bits) {
      // Gives 1, 2 or 3. A fraction such as 1.4 would make the bits jump when the clip loops.
      const speed = 1 + Math.round(z * 2)
      if (air === 'rain') {
        // Falls from 40 pixels above the canvas to below it. The longest streak is under 36
        // pixels, so a drop comes back unseen.
        const top = ((y + turn * speed * 4) % 1) * HEIGHT * 1.1 - 40
        pen.fillStyle = `rgb(220 230 255 / ${0.15 + z * 0.3})`
        pen.fillRect(x * WIDTH, top, 1 + z, 14 + z * 22)
        continue
      }
      const glow = (1 + Math.sin((turn * speed + x + y) * 2 * Math.PI)) / 2
      const rises = air === 'sparks'
      // `%` keeps the minus sign in JavaScript, so 1 is added: y 0.2 at speed 1 and half time
      // gives -0.3, then 0.7. Stars stay in the top 36%.
      const at = rises ? (((y - turn * speed) % 1) + 1) % 1 : y * 0.36
      pen.fillStyle = `rgb(255 ${rises ? 210 : 250} ${rises ? 140 : 225} / ${glow * 0.85})`
      pen.beginPath()
      pen.arc(x * WIDTH, at * HEIGHT, 0.7 + z * (rises ? 2.6 : 1.5), 0, 7)
      pen.fill()
    }
  }

  const sound = new OfflineAudioContext(1, SECONDS * 48_000, 48_000)
  notes.forEach((step, k) => {
    // Eight notes start 0.75 s apart and ring for up to 1.6 s, so they overlap. Step 12 is an
    // octave up, 392 Hz.
    const at = (k * SECONDS) / notes.length
    const string = new OscillatorNode(sound, { type: 'triangle', frequency: 196 * 2 ** (step / 12) })
    const swell = new GainNode(sound, { gain: 0 })
    swell.gain.setValueAtTime(0, at)
    swell.gain.linearRampToValueAtTime(0.22, at + 0.015)
    // An exponential ramp can't reach 0, so it ends at 0.001.
    swell.gain.exponentialRampToValueAtTime(0.001, Math.min(SECONDS, at + 1.6))
    string.connect(swell).connect(sound.destination)
    string.start(at)
    string.stop(Math.min(SECONDS, at + 1.6))
  })

  const output = new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target: new BufferTarget() })
  const frames = new CanvasSource(canvas, { codec: 'avc', bitrate: 520_000, keyFrameInterval: 2 })
  const music = new AudioBufferSource({ codec: 'opus', bitrate: 32_000 })
  output.addVideoTrack(frames, { frameRate: FPS })
  output.addAudioTrack(music)
  await output.start()
  await music.add(await sound.startRendering())
  // Makes 144 frames, the last at 143/144, because a frame at 1 would repeat the first one when
  // looping.
  for (let k = 0; k < SECONDS * FPS; k++) {
    draw(k / (SECONDS * FPS))
    await frames.add(k / FPS, 1 / FPS)
  }
  await output.finalize()
  // Base64 text passes through `evaluate` as a plain string. Browsers without `toBase64` take the
  // longer way.
  return (
    new Uint8Array(output.target.buffer).toBase64?.() ??
    btoa(Array.from(new Uint8Array(output.target.buffer), (code) => String.fromCharCode(code)).join(''))
  )
}

const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
// The page's video encoders require a secure origin.
await page.route('http://localhost/**', (route) =>
  route.request().url().endsWith('.mjs')
    ? route.fulfill({ contentType: 'text/javascript', body: read('../node_modules/mediabunny/dist/bundles/mediabunny.min.mjs') })
    : route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }),
)
await page.goto('http://localhost/')
for (const [name, { air, notes }] of Object.entries(CLIPS)) {
  const picture = `data:image/webp;base64,${read(`../public/scenes/${name}.webp`).toString('base64')}`
  const clip = Buffer.from(await page.evaluate(film, [picture, air, notes]), 'base64')
  writeFileSync(new URL(`../dev/server/clips/${name}.mp4`, import.meta.url), clip)
  console.log(name, `${Math.round(clip.length / 1024)} KB`)
}
await browser.close()
