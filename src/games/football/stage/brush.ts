/*
 * Small helpers around the canvas API. The trace functions and roundRect only replace the current
 * path, so the caller fills, strokes or clips it afterwards; the fill and stroke helpers finish
 * the job, and leave their styles set on the canvas.
 */
import type { Point } from '../rules/pitch'
import type { Rect } from './pitchView'

/** Drawing helpers for all football pictures. */

export type Stops = readonly (readonly [at: number, colour: string])[]

/**
 * Returns the gradient it was given, so that creating one and adding its stops fit in one
 * expression.
 */
const addColorStops = (gradient: CanvasGradient, stops: Stops): CanvasGradient => {
  for (const [at, color] of stops) gradient.addColorStop(at, color)
  return gradient
}

export const linearGradient = (canvas: CanvasRenderingContext2D, from: Point, to: Point, stops: Stops): CanvasGradient =>
  addColorStops(canvas.createLinearGradient(from.x, from.y, to.x, to.y), stops)

/** A gradient between a circle of radius `r0` around the first point and one of `r1` around the second. */
export const radialGradient = (
  canvas: CanvasRenderingContext2D,
  from: Point,
  r0: number,
  to: Point,
  r1: number,
  stops: Stops,
): CanvasGradient => addColorStops(canvas.createRadialGradient(from.x, from.y, r0, to.x, to.y, r1), stops)

export function traceCircle(canvas: CanvasRenderingContext2D, x: number, y: number, r: number): void {
  canvas.beginPath()
  canvas.arc(x, y, r, 0, 2 * Math.PI)
}

export function fillCircle(canvas: CanvasRenderingContext2D, x: number, y: number, r: number, style?: string | CanvasGradient): void {
  // Without a style, the current fillStyle stays in use; the crest patterns rely on this.
  if (style) canvas.fillStyle = style
  traceCircle(canvas, x, y, r)
  canvas.fill()
}

export function strokeCircle(
  canvas: CanvasRenderingContext2D,
  x: number,
  y: number,
  r: number,
  width: number,
  style: string | CanvasGradient,
): void {
  canvas.strokeStyle = style
  canvas.lineWidth = width
  traceCircle(canvas, x, y, r)
  canvas.stroke()
}

export function tracePolygon(canvas: CanvasRenderingContext2D, points: readonly Point[]): void {
  canvas.beginPath()
  // The first lineTo of an empty path acts as a moveTo, so the first point needs no special case.
  for (const { x, y } of points) canvas.lineTo(x, y)
  canvas.closePath()
}

/**
 * Grows on all four sides: by 3, a width of 20 becomes 26 and x moves from 10 to 7. A negative
 * value shrinks.
 */
export const growRect = ({ x, y, w, h }: Rect, by: number): Rect => ({ x: x - by, y: y - by, w: w + 2 * by, h: h + 2 * by })

export function roundRect(canvas: CanvasRenderingContext2D, { x, y, w, h }: Rect, r: number): void {
  canvas.beginPath()
  canvas.roundRect(x, y, w, h, r)
}
