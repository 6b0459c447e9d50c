import { PITCH, type Point } from '../rules/pitch'

/** Orientation of the pitch on the screen: landscape, or portrait with side a's or b's goal at the bottom. */
export type PitchFacing = 'wide' | 'a' | 'b'

/** Position of the pitch on a canvas: `s` pixels per pitch unit, and the top left corner at (`ox`, `oy`). */
export interface PitchView {
  s: number
  ox: number
  oy: number
  view: PitchFacing
}

/** Space to keep free: px at the canvas's edges, and pitch units beside the boards and behind the goal lines. */
type ViewRoom = Partial<Record<'top' | 'bottom' | 'left' | 'right' | 'side' | 'end', number>>

export interface Rect {
  x: number
  y: number
  w: number
  h: number
}

/** The rotation from a landscape picture to this view, in radians. */
export const viewAngle = ({ view }: PitchView): number => ({ wide: 0, a: -Math.PI / 2, b: Math.PI / 2 })[view]

export function toScreen({ s, ox, oy, view }: PitchView, x: number, y: number): Point {
  if (view === 'wide') return { x: ox + x * s, y: oy + y * s }
  return view === 'a' ? { x: ox + y * s, y: oy + (PITCH.w - x) * s } : { x: ox + (PITCH.h - y) * s, y: oy + x * s }
}

export function toPitch({ s, ox, oy, view }: PitchView, x: number, y: number): Point {
  const across = (x - ox) / s
  const down = (y - oy) / s
  if (view === 'wide') return { x: across, y: down }
  return view === 'a' ? { x: PITCH.w - down, y: across } : { x: down, y: PITCH.h - across }
}

/** The rectangle on the canvas between two points of the pitch. */
export function screenRect(view: PitchView, x0: number, y0: number, x1: number, y1: number): Rect {
  const one = toScreen(view, x0, y0)
  const other = toScreen(view, x1, y1)
  return { x: Math.min(one.x, other.x), y: Math.min(one.y, other.y), w: Math.abs(other.x - one.x), h: Math.abs(other.y - one.y) }
}

/** Returns the largest pitch that fits, centred in the free area. */
export function fitView(
  width: number,
  height: number,
  view: PitchFacing = 'a',
  { top = 0, bottom = 0, left = 0, right = 0, side = 0.06, end = 0.14 }: ViewRoom = {},
): PitchView {
  const freeWidth = Math.max(1, width - left - right)
  const freeHeight = Math.max(1, height - top - bottom)
  const wide = view === 'wide'
  const [w, h] = wide ? [PITCH.w, PITCH.h] : [PITCH.h, PITCH.w]
  const [besideW, besideH] = wide ? [end, side] : [side, end]
  const s = Math.min(freeWidth / (w + 2 * besideW), freeHeight / (h + 2 * besideH))
  return { s, ox: left + (freeWidth - w * s) / 2, oy: top + (freeHeight - h * s) / 2, view }
}
