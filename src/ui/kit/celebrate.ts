import { getPerfMode } from '#/core/device/perfMode'
import { type ConfettiPreset, type ConfettiShape, PRESETS, type Preset, type Shot } from './confettiPresets'

const MOST_PARTICLES = 180
const TICK_MS = 1000 / 60

const STAR = 'polygon(50% 0, 61% 35%, 98% 35%, 68% 57%, 79% 91%, 50% 70%, 21% 91%, 32% 57%, 2% 35%, 39% 35%)'
/** Width and height in px, and what cuts the box to the shape. */
const SHAPES: Record<ConfettiShape, { width: number; height: number; cut: Partial<CSSStyleDeclaration> }> = {
  circle: { width: 9, height: 9, cut: { borderRadius: '50%' } },
  square: { width: 9, height: 9 * 0.62, cut: { borderRadius: '1px' } },
  star: { width: 12, height: 12, cut: { clipPath: STAR } },
}

/** Shared by all celebrations that run. */
let live = 0
let layer: HTMLElement | null = null

function takeLayer(): HTMLElement {
  if (!layer?.isConnected) {
    layer = document.createElement('div')
    layer.setAttribute('aria-hidden', 'true')
    layer.dataset.kvConfetti = ''
    // By day the same names are inks, and too dark to fly.
    layer.dataset.theme = 'dark'
    layer.style.cssText = 'position:fixed;inset:0;z-index:100;overflow:hidden;pointer-events:none;contain:strict'
    document.body.append(layer)
  }
  return layer
}

const anyOf = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)]!

const FADE = { offset: [0, 0.55, 1], opacity: [1, 1, 0] }

/** The whole flight, worked out ahead: the browser then plays it without a line of our code a frame. */
function flight(shot: Shot, shape: ConfettiShape, keyTicks: number): PropertyIndexedKeyframes {
  const { angle = 90, spread = 45, startVelocity = 45, decay = 0.9, gravity = 1, drift = 0, ticks = 200 } = shot
  const direction = ((-angle + spread * (0.5 - Math.random())) * Math.PI) / 180
  const acrossShare = Math.cos(direction)
  const downShare = Math.sin(direction)
  let speed = startVelocity * (0.5 + Math.random())
  let wobble = Math.random() * 10
  const wobbleStep = Math.min(0.11, 0.05 + Math.random() * 0.1)
  let turn = Math.random() * Math.PI
  let x = 0
  let y = 0
  const offset: number[] = []
  const transform: string[] = []
  for (let tick = 0; tick <= ticks; tick++) {
    if (tick % keyTicks === 0 || tick === ticks) {
      const flip = shape === 'square' ? ` scaleY(${Math.max(0.12, Math.abs(Math.cos(wobble))).toFixed(2)})` : ''
      offset.push(tick / ticks)
      transform.push(`translate(${x.toFixed(1)}px,${y.toFixed(1)}px) rotate(${turn.toFixed(2)}rad)${flip}`)
    }
    x += speed * acrossShare + drift
    y += speed * downShare + gravity * 3
    speed *= decay
    wobble += wobbleStep
    turn += 0.1
  }
  return { offset, transform }
}

function launch(shot: Shot, [startX, startY]: readonly [number, number], color: string, keyTicks: number): void {
  const { ticks = 200, scalar = 1, shapes = ['square', 'circle'] } = shot
  const shape = anyOf(shapes)
  const width = SHAPES[shape].width * scalar
  const height = SHAPES[shape].height * scalar
  const particle = document.createElement('i')
  Object.assign(particle.style, SHAPES[shape].cut, {
    position: 'absolute',
    left: `${(startX - width / 2).toFixed(1)}px`,
    top: `${(startY - height / 2).toFixed(1)}px`,
    width: `${width}px`,
    height: `${height}px`,
    background: color,
  })
  takeLayer().append(particle)
  live++
  const timing = { duration: ticks * TICK_MS, fill: 'both' } as const
  // Apart from the flight: three keys of opacity cost a tenth of what they cost in each of its keys.
  particle.animate(FADE, timing)
  const animation = particle.animate(flight(shot, shape, keyTicks), timing)
  animation.onfinish = animation.oncancel = () => {
    animation.onfinish = animation.oncancel = null
    particle.remove()
    live--
    if (live > 0) return
    layer?.remove()
    layer = null
  }
}

export interface CelebrateOptions {
  /** Shots without a place of their own start at its centre. */
  at?: Element | null
  colors?: readonly string[]
}

/** Throws confetti over the screen. The answer stops what is still to come; what flies lands. */
export function celebrate(name: ConfettiPreset, { at, colors }: CelebrateOptions = {}): () => void {
  if (typeof document === 'undefined' || matchMedia('(prefers-reduced-motion: reduce)').matches) return () => {}
  const preset: Preset = PRESETS[name]
  const lite = getPerfMode() === 'lite'
  const palette = colors?.length ? colors : preset.colors.map((token) => `var(--kv-${token})`)
  const box = at?.getBoundingClientRect()
  const centre =
    box && (box.width || box.height)
      ? ([(box.left + box.width / 2) / innerWidth, (box.top + box.height / 2) / innerHeight] as const)
      : ([0.5, 0.5] as const)
  const timers = new Set<ReturnType<typeof setTimeout>>()

  function after(ms: number, run: () => void): void {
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
  function fire(shot: Shot): void {
    const wanted = Math.max(1, Math.round(shot.count * (lite ? 0.5 : 1)))
    const count = Math.min(wanted, MOST_PARTICLES - live)
    // Read once: after each new particle these would lay out the page again.
    const [x, y] = shot.origin ?? centre
    const start = [x * innerWidth, y * innerHeight] as const
    for (let k = 0; k < count; k++) launch(shot, start, anyOf(palette), lite ? 10 : 6)
  }

  for (const shot of preset.shots ?? []) after(shot.delay ?? 0, () => fire(shot))
  for (const { ms, every, delay = 0, each } of preset.streams ?? [])
    after(delay, () => {
      const end = performance.now() + ms
      const burst = () => {
        each.forEach(fire)
        after(every, () => performance.now() < end && burst())
      }
      burst()
    })

  return () => {
    for (const timer of timers) clearTimeout(timer)
    timers.clear()
  }
}
