import { prefersReducedMotion } from '#/core/device/mediaQueries'
import { getPerfMode } from '#/core/device/perfMode'
import { type ConfettiPreset, PRESETS, type Preset, type Shot } from './confettiPresets'
import { drawConfetti, addParticles as launch } from './confettiScene'

/** Confetti needs no higher resolution, and the whole screen of a phone would have four times as many pixels. */
const MAX_RATIO = 1.5

/** Shared by all running celebrations. */
let sky: HTMLCanvasElement | null = null

function getCanvas(): HTMLCanvasElement {
  if (sky?.isConnected) return sky
  sky = document.createElement('canvas')
  sky.setAttribute('aria-hidden', 'true')
  sky.dataset.kvConfetti = ''
  // The light theme's colours of the same names are made for text, and too dark for confetti.
  sky.dataset.theme = 'dark'
  sky.style.cssText = 'position:fixed;inset:0;z-index:100;width:100%;height:100%;pointer-events:none;contain:strict'
  document.body.append(sky)
  const ratio = Math.min(MAX_RATIO, devicePixelRatio || 1)
  sky.width = Math.round(innerWidth * ratio)
  sky.height = Math.round(innerHeight * ratio)
  const context = sky.getContext('2d')!
  const drawFrame = (now: number) => {
    if (drawConfetti(context, ratio, now)) requestAnimationFrame(drawFrame)
    else {
      context.canvas.remove()
      if (sky === context.canvas) sky = null
    }
  }
  requestAnimationFrame(drawFrame)
  return sky
}

/** Resolves `var()`, which a canvas doesn't support. */
function resolveColor(color: string): string {
  const { style } = getCanvas()
  style.color = color
  return getComputedStyle(sky!).color
}

export interface CelebrateOptions {
  /** Shots without their own origin start at its centre. */
  at?: Element | null
  colors?: readonly string[]
}

/**
 * Shows confetti over the whole screen. Returns a function that prevents further shots, while particles in the air still land. Why not
 * canvas-confetti: it has no limit of particles, and its pieces fade from the start, so a burst looks half as bright.
 */
export function celebrate(name: ConfettiPreset, { at, colors }: CelebrateOptions = {}): () => void {
  if (typeof document === 'undefined' || prefersReducedMotion()) return () => {}
  const preset: Preset = PRESETS[name]
  const lite = getPerfMode() === 'lite'
  const box = at?.getBoundingClientRect()
  const center =
    box && (box.width || box.height)
      ? ([(box.left + box.width / 2) / innerWidth, (box.top + box.height / 2) / innerHeight] as const)
      : ([0.5, 0.5] as const)
  let palette: string[] | undefined
  const timers = new Set<ReturnType<typeof setTimeout>>()

  function runAfter(ms: number, run: () => void): void {
    if (!ms) {
      run()
      return
    }
    const timer = setTimeout(() => {
      timers.delete(timer)
      run()
    }, ms)
    timers.add(timer)
  }
  function fireShot(shot: Shot): void {
    getCanvas()
    palette ??= (colors?.length ? colors : preset.colors.map((token) => `var(--kv-${token})`)).map(resolveColor)
    const count = Math.max(1, Math.round(shot.count * (lite ? 0.5 : 1)))
    const [x, y] = shot.origin ?? center
    launch({ ...shot, count }, [x * innerWidth, y * innerHeight], palette, performance.now())
  }

  for (const shot of preset.shots ?? []) runAfter(shot.delay ?? 0, () => fireShot(shot))
  for (const { ms, every, delay = 0, each } of preset.streams ?? [])
    runAfter(delay, () => {
      const end = performance.now() + ms
      const repeatShots = () => {
        each.forEach(fireShot)
        runAfter(every, () => performance.now() < end && repeatShots())
      }
      repeatShots()
    })

  return () => {
    for (const timer of timers) clearTimeout(timer)
    timers.clear()
  }
}
