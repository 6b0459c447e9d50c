import type { ConfettiShape, Shot } from './confettiPresets'

const MAX_PARTICLES = 180
const TICK_MS = 1000 / 60
/** The share of its flight after which a particle fades. */
const FADE_FROM = 0.55

/** Width and height, in px. */
const SIZES: Record<ConfettiShape, readonly [number, number]> = { circle: [9, 9], square: [9, 5.6], star: [12, 12] }

interface Particle {
  x: number
  y: number
  /** The speed in the first tick, in px. */
  across: number
  down: number
  decay: number
  drift: number
  fall: number
  turn: number
  wobble: number
  wobbleStep: number
  ticks: number
  shape: ConfettiShape
  scale: number
  color: string
  from: number
}

const pickRandom = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)]!

function createParticle(shot: Shot, [x, y]: readonly [number, number], color: string, from: number): Particle {
  const { angle = 90, spread = 45, startVelocity = 45, decay = 0.9, gravity = 1, drift = 0, ticks = 200, scalar = 1 } = shot
  const direction = ((-angle + spread * (0.5 - Math.random())) * Math.PI) / 180
  const speed = startVelocity * (0.5 + Math.random())
  return {
    x,
    y,
    across: Math.cos(direction) * speed,
    down: Math.sin(direction) * speed,
    decay,
    drift,
    fall: gravity * 3,
    turn: Math.random() * Math.PI,
    wobble: Math.random() * 10,
    wobbleStep: Math.min(0.11, 0.05 + Math.random() * 0.1),
    ticks,
    shape: pickRandom(shot.shapes ?? ['square', 'circle']),
    scale: scalar,
    color,
    from,
  }
}

/**
 * The position of a particle after a number of ticks. It is calculated from the start and not step by step, so that a late frame doesn't
 * change its path.
 */
function particlePosition({ x, y, across, down, decay, drift, fall }: Particle, tick: number): [x: number, y: number] {
  const way = (1 - decay ** tick) / (1 - decay)
  return [x + across * way + drift * tick, y + down * way + fall * tick]
}

function star(): Path2D {
  const path = new Path2D()
  for (let k = 0; k < 10; k++) {
    const [far, angle] = [k % 2 ? 2.5 : 6, (k * Math.PI) / 5 - Math.PI / 2]
    path.lineTo(Math.cos(angle) * far, Math.sin(angle) * far)
  }
  return path
}

/** All particles that are in the air. */
export const flying: Particle[] = []

/** `now` is measured like the time of animation frames. */
export function addParticles(shot: Shot, start: readonly [number, number], colors: readonly string[], now: number): void {
  const count = Math.min(shot.count, MAX_PARTICLES - flying.length)
  for (let k = 0; k < count; k++) flying.push(createParticle(shot, start, pickRandom(colors), now))
}

let starPath: Path2D | undefined

/** Draws all particles, with their positions in px multiplied by `ratio`. Returns false when all have landed. */
export function drawConfetti(context: CanvasRenderingContext2D, ratio: number, now: number): boolean {
  flying.splice(0, flying.length, ...flying.filter(({ from, ticks }) => now - from < ticks * TICK_MS))
  context.setTransform(1, 0, 0, 1, 0, 0)
  context.clearRect(0, 0, context.canvas.width, context.canvas.height)
  for (const particle of flying) {
    const { ticks, shape, scale, color, from } = particle
    const tick = Math.max(0, now - from) / TICK_MS
    const [x, y] = particlePosition(particle, tick)
    const turn = particle.turn + 0.1 * tick
    const [sin, cos] = [Math.sin(turn) * scale * ratio, Math.cos(turn) * scale * ratio]
    const flip = shape === 'square' ? Math.max(0.12, Math.abs(Math.cos(particle.wobble + particle.wobbleStep * tick))) : 1
    context.setTransform(cos, sin, -sin * flip, cos * flip, x * ratio, y * ratio)
    context.globalAlpha = Math.min(1, (1 - tick / ticks) / (1 - FADE_FROM))
    context.fillStyle = color
    const [width, height] = SIZES[shape]
    if (shape === 'square') context.fillRect(-width / 2, -height / 2, width, height)
    else if (shape === 'star') {
      starPath ??= star()
      context.fill(starPath)
    } else {
      context.beginPath()
      context.arc(0, 0, width / 2, 0, 7)
      context.fill()
    }
  }
  return flying.length > 0
}
