import type { FoilColors } from '../gifts/foil'

interface Engraving {
  x: number
  y: number
  /** In px. */
  size: number
  weight?: number
}

/** Draws a text into the foil as if engraved, centred on `x` and `y`. */
export function engraveFoilText(context: CanvasRenderingContext2D, { hi, lo }: FoilColors, text: string, engraving: Engraving): void {
  const { x, y, size, weight = 900 } = engraving
  context.save()
  context.textAlign = 'center'
  context.textBaseline = 'middle'
  context.direction = getComputedStyle(document.documentElement).direction as CanvasDirection
  context.font = `${weight} ${size}px ${getComputedStyle(document.body).fontFamily}`
  for (const [color, alpha, off] of [
    [hi, 0.9, 1],
    [lo, 0.55, 0],
  ] as const) {
    context.globalAlpha = alpha
    context.fillStyle = color
    context.fillText(text, x - off, y - off)
  }
  context.restore()
}
