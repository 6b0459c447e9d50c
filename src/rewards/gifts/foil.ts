import { clamp } from '#/lib/clamp'

export interface FoilColors {
  hi: string
  mid: string
  lo: string
}

export function foilColors(): FoilColors {
  const styles = getComputedStyle(document.documentElement)
  const tone = (name: string, fallback: string) => styles.getPropertyValue(`--kv-foil-${name}`).trim() || fallback
  return { hi: tone('hi', 'white'), mid: tone('mid', 'silver'), lo: tone('lo', 'gray') }
}

/** Paints brushed silver with glitter. The context's unit is CSS pixels. */
export function paintFoil(context: CanvasRenderingContext2D, width: number, height: number, { hi, mid, lo }: FoilColors): void {
  context.globalCompositeOperation = 'source-over'
  const sheen = context.createLinearGradient(0, 0, width, height)
  for (const [at, color] of [
    [0, mid],
    [0.35, hi],
    [0.55, mid],
    [0.8, hi],
    [1, lo],
  ] as const)
    sheen.addColorStop(at, color)
  context.fillStyle = sheen
  context.fillRect(0, 0, width, height)
  context.globalAlpha = 0.18
  context.strokeStyle = lo
  context.lineWidth = 0.6
  context.beginPath()
  for (let x = -height; x <= width; x += 3) {
    context.moveTo(x, 0)
    context.lineTo(x + height, height)
  }
  context.stroke()
  context.globalAlpha = 0.9
  context.fillStyle = hi
  for (let left = Math.round((width * height) / 500); left > 0; left--) {
    const side = 0.4 + Math.random() * 1.4
    context.fillRect(Math.random() * width, Math.random() * height, side, side)
  }
  context.globalAlpha = 1
}

/** Draws the outline of a picture into the foil as if engraved. */
export function engraveFoilImage(
  context: CanvasRenderingContext2D,
  { hi, lo }: FoilColors,
  image: CanvasImageSource,
  x: number,
  y: number,
  size: number,
  ratio: number,
): void {
  const side = Math.round(size * ratio)
  const stamp = Object.assign(document.createElement('canvas'), { width: side, height: side })
  const ink = stamp.getContext('2d')!
  ink.drawImage(image, 0, 0, side, side)
  ink.globalCompositeOperation = 'source-in'
  for (const [color, alpha, off] of [
    [hi, 0.7, 1],
    [lo, 0.45, 0],
  ] as const) {
    ink.fillStyle = color
    ink.fillRect(0, 0, side, side)
    context.globalAlpha = alpha
    context.drawImage(stamp, x - size / 2 - off, y - size / 2 - off, size, size)
  }
  context.globalAlpha = 1
}

export const FOIL_GRID = 24

export interface Point {
  x: number
  y: number
}

/** Calculates how much of a foil is scratched off from the strokes, because reading pixels is slow. */
export class Coverage {
  readonly #marked = new Uint8Array(FOIL_GRID * FOIL_GRID)
  #count = 0

  constructor(
    readonly width: number,
    readonly height: number,
    readonly brush: number,
  ) {}

  /** From 0 to 1. */
  get share(): number {
    return this.#count / this.#marked.length
  }

  mark(a: Point, b: Point): void {
    const cell = { x: this.width / FOIL_GRID, y: this.height / FOIL_GRID }
    const r = this.brush / 2
    const first = (axis: 'x' | 'y') => Math.max(0, Math.floor((Math.min(a[axis], b[axis]) - r) / cell[axis]))
    const last = (axis: 'x' | 'y') => Math.min(FOIL_GRID - 1, Math.floor((Math.max(a[axis], b[axis]) + r) / cell[axis]))
    const along = { x: b.x - a.x, y: b.y - a.y }
    const length = along.x ** 2 + along.y ** 2 || 1
    for (let row = first('y'); row <= last('y'); row++)
      for (let column = first('x'); column <= last('x'); column++) {
        const place = row * FOIL_GRID + column
        if (this.#marked[place]) continue
        const x = (column + 0.5) * cell.x
        const y = (row + 0.5) * cell.y
        const t = clamp(((x - a.x) * along.x + (y - a.y) * along.y) / length, 0, 1)
        if (Math.hypot(x - a.x - t * along.x, y - a.y - t * along.y) > r) continue
        this.#marked[place] = 1
        this.#count++
      }
  }
}
