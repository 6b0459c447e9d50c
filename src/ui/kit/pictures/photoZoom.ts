import { clamp } from '#/lib/clamp'

/** Scale of a picture on the screen, and its offset from the centre in px. */
export interface View {
  scale: number
  x: number
  y: number
}
interface Point {
  x: number
  y: number
}
interface Size {
  width: number
  height: number
}

export const AT_REST: View = { scale: 1, x: 0, y: 0 }

const MIN_SCALE = 0.6
const MAX_SCALE = 5
/** Up to this scale a picture doesn't count as zoomed. */
const ZOOMED = 1.02
const DISMISS_PX = 110

export const isZoomed = ({ scale }: View): boolean => scale > ZOOMED
/** Whether a picture was dragged far enough to close it. */
export const isDismissed = ({ y }: View): boolean => Math.abs(y) > DISMISS_PX

export const dragView = (view: View, from: Point, to: Point): View => ({ ...view, x: view.x + to.x - from.x, y: view.y + to.y - from.y })

const fingerDistance = ([one, two]: [Point, Point]) => Math.hypot(one.x - two.x, one.y - two.y) || 1

/** The point between the fingers stays in place. */
export function pinchView(view: View, from: [Point, Point], to: [Point, Point], center: Point): View {
  const scale = clamp((view.scale * fingerDistance(to)) / fingerDistance(from), MIN_SCALE, MAX_SCALE)
  const grown = scale / view.scale
  const middle = { x: (from[0].x + from[1].x) / 2 - center.x, y: (from[0].y + from[1].y) / 2 - center.y }
  return { scale, x: middle.x - (middle.x - view.x) * grown, y: middle.y - (middle.y - view.y) * grown }
}

/** Leaves no gap beside a large picture, and centres a small one. */
export function clampWithin(view: View, picture: Size, width: number, height: number): View {
  const clampOffset = (value: number, size: number, room: number) => {
    const limit = Math.max(0, (size * view.scale - room) / 2)
    return clamp(value, -limit, limit)
  }
  return { scale: view.scale, x: clampOffset(view.x, picture.width, width), y: clampOffset(view.y, picture.height, height) }
}

/** The transform that places a centred picture exactly over its thumbnail. */
export function overThumbnail(from: DOMRect, picture: Size, width: number, height: number): string {
  const scale = Math.max(from.width / picture.width, from.height / picture.height)
  return `translate(${from.x + from.width / 2 - width / 2}px, ${from.y + from.height / 2 - height / 2}px) scale(${scale})`
}
