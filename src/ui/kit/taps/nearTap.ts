/*
 * A finger is wider than some controls. A control smaller than 44 px has the class `hit`: a touch close to it activates it, unless another
 * control is there, since the box of each control belongs to it alone. A small control on top of another one, such as a cross on a picture,
 * shares the other's area. The touch then belongs to the nearer of the two: the small control, or the middle of the large one.
 *
 * The whole touch is redirected, so handlers below the finger don't receive it.
 */
import { INERT } from '#/core/device/outOfReach'
import { layerOf } from './secondTap'

const FINGER = 44
const TOUCHABLE = [
  'a[href], button, input, select, textarea, label, summary, [contenteditable]',
  '[role="button"], [role="link"], [role="slider"], [role="switch"], [role="tab"], [role="radio"], [role="checkbox"], [role="option"]',
  // Elements that follow the finger themselves, and messages.
  '[data-own-touch], [data-bubble]',
].join()

const RESTING = ':disabled, [aria-disabled="true"]'

/** The distance from a box to a point. */
const distanceTo = ({ left, right, top, bottom }: DOMRect, x: number, y: number): number =>
  Math.hypot(Math.max(left - x, 0, x - right), Math.max(top - y, 0, y - bottom))

/** The area that a control takes up. The name in a row can be tapped anywhere on the row, and so lies under everything else in it. */
function getTouchArea(control: HTMLElement, x: number, y: number): DOMRect {
  const box = control.getBoundingClientRect()
  return distanceTo(box, x, y) > 0 && control.offsetParent ? control.offsetParent.getBoundingClientRect() : box
}

/** The small control that a touch on `target` is meant for. */
function findControlNear(target: Element, x: number, y: number): HTMLElement | null {
  const touched = target.closest<HTMLElement>(TOUCHABLE)
  const ground = touched && getTouchArea(touched, x, y)
  const middle = ground && { x: ground.x + ground.width / 2, y: ground.y + ground.height / 2 }
  const layer = layerOf(target)
  let nearest = { by: middle ? Math.hypot(middle.x - x, middle.y - y) : FINGER, control: null as HTMLElement | null }
  for (const control of document.querySelectorAll<HTMLElement>(`.hit:not(:is(${INERT}) *)`)) {
    const box = control.getBoundingClientRect()
    const [spareX, spareY] = [Math.max(0, FINGER - box.width) / 2, Math.max(0, FINGER - box.height) / 2]
    const isReached = x > box.left - spareX && x < box.right + spareX && y > box.top - spareY && y < box.bottom + spareY
    const [midX, midY] = [box.x + box.width / 2, box.y + box.height / 2]
    // On a thumbnail, the distances to both middles are compared. Otherwise, its cross would take half of it.
    const by = ground && Math.max(ground.width, ground.height) < 2 * FINGER ? Math.hypot(midX - x, midY - y) : distanceTo(box, x, y)
    if (!isReached || by >= nearest.by || control.contains(target)) continue
    if (ground && distanceTo(ground, midX, midY) > 0) continue
    // A notice may cover only a part of the control.
    if (layer && !layer.contains(control)) continue
    // The control may be under a sheet, or scrolled out of view. A disabled control still keeps the touches close to it from others.
    const isThere = control.matches(RESTING) || control.contains(document.elementFromPoint(midX, midY))
    if (isThere) nearest = { by, control }
  }
  return nearest.control?.matches(RESTING) ? null : nearest.control
}

let meant: HTMLElement | null = null

function redirectTap(event: PointerEvent | MouseEvent): void {
  // The event belongs to the previous tap.
  if (event.defaultPrevented) return
  if (event.type === 'pointerdown') {
    const { pointerType, isPrimary, pointerId, clientX, clientY } = event as PointerEvent
    // The redirected event arrives here again.
    if (!event.isTrusted || !isPrimary) return
    meant = pointerType === 'touch' ? findControlNear(event.target as Element, clientX, clientY) : null
    if (!meant) return
    event.stopPropagation()
    meant.setPointerCapture(pointerId)
    if (!meant.dispatchEvent(new PointerEvent('pointerdown', event as PointerEvent))) event.preventDefault()
    return
  }
  if (!meant || !event.isTrusted || event.detail === 0) return
  event.stopPropagation()
  event.preventDefault()
  if (event.type === 'mousedown') meant.focus({ preventScroll: true })
  if (event.type !== 'click') return
  meant.click()
  meant = null
}

if (typeof document !== 'undefined')
  for (const type of ['pointerdown', 'mousedown', 'mouseup', 'click'] as const) addEventListener(type, redirectTap, { capture: true })
