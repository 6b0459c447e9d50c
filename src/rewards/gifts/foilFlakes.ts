import type { FoilColors, Point } from './foil'

const MAX_FLAKES = 70

interface Flake extends Point {
  vx: number
  vy: number
  angle: number
  spin: number
  width: number
  height: number
  born: number
  life: number
  tone: 'mid' | 'lo'
}

/** The flakes of a scratched foil, on their own canvas. It renders only while there are any. */
export function foilFlakes(canvas: HTMLCanvasElement, colors: FoilColors) {
  const context = canvas.getContext('2d')!
  let flakes: Flake[] = []
  let frame = 0

  function drawFlakes(now: number): void {
    context.clearRect(0, 0, canvas.width, canvas.height)
    flakes = flakes.filter(({ born, life }) => now - born < life)
    for (const flake of flakes) {
      flake.vy += 0.32
      flake.vx *= 0.97
      flake.x += flake.vx
      flake.y += flake.vy
      flake.angle += flake.spin
      const width = flake.width * Math.abs(Math.cos(flake.angle * 2)) + 0.6
      context.save()
      context.globalAlpha = Math.max(0, 1 - ((now - flake.born) / flake.life) ** 2)
      context.translate(flake.x, flake.y)
      context.rotate(flake.angle)
      context.fillStyle = colors[flake.tone]
      context.fillRect(-width / 2, -flake.height / 2, width, flake.height)
      context.restore()
    }
    frame = flakes.length ? requestAnimationFrame(drawFlakes) : 0
  }

  return {
    spawn({ x, y }: Point, count: number, burst = false): void {
      const { random } = Math
      for (let k = 0; k < count && flakes.length < MAX_FLAKES; k++)
        flakes.push({
          x: x + (random() - 0.5) * 10,
          y: y + (random() - 0.5) * 10,
          vx: (random() - 0.5) * (burst ? 7 : 3.4),
          vy: burst ? -(random() * 4.5 + 1) : -random() * 1.6,
          angle: random() * Math.PI,
          spin: (random() - 0.5) * 0.4,
          width: 3 + random() * 4,
          height: 2 + random() * 2.5,
          born: performance.now(),
          life: (burst ? 520 : 360) + random() * (burst ? 260 : 240),
          tone: random() < 0.5 ? 'mid' : 'lo',
        })
      frame ||= requestAnimationFrame(drawFlakes)
    },
    stop: () => cancelAnimationFrame(frame),
  }
}
