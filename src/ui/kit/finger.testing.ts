import { cdp } from 'vitest/browser'

/** When a finger was last heard of, in ms since 1970. */
let lastAt = 0

/**
 * Lays a real finger on the middle of an element, or of a box. `move` takes px from there, `lift` lets go. Times in ms since 1970. Unless it
 * is told when, it comes long after the one before: where that has touched the page of another test, it would be the second tap of a double
 * one.
 */
export async function touch(element: Element | DOMRect, at = Math.max(lastAt, Date.now()) + 2000) {
  const ahead = at - Date.now()
  const now = () => Date.now() + ahead
  // The test page lies in a frame, which may be drawn smaller.
  const frame = window.frameElement!.getBoundingClientRect()
  const drawn = frame.width / innerWidth
  const box = element instanceof Element ? element.getBoundingClientRect() : element
  const send = (type: string, points: { x: number; y: number }[], time: number) => {
    lastAt = Math.max(lastAt, time)
    return cdp().send('Input.dispatchTouchEvent', {
      type: type as 'touchMove',
      timestamp: time / 1000,
      touchPoints: points.map(({ x, y }) => ({
        x: frame.x + drawn * (box.x + box.width / 2 + x),
        y: frame.y + drawn * (box.y + box.height / 2 + y),
      })),
    })
  }
  await send('touchStart', [{ x: 0, y: 0 }], at)
  return {
    at,
    move: (x: number, y: number, time = now()) => send('touchMove', [{ x, y }], time),
    lift: (time = now()) => send('touchEnd', [], time),
  }
}

/** A whole stroke down, or up below zero. It says itself that it took `ms`, so that a busy machine doesn't make it slower. */
export async function swipe(element: Element, down: number, ms = 30): Promise<void> {
  const finger = await touch(element)
  const steps = 5
  for (let step = 1; step <= steps; step++) await finger.move(0, (down * step) / steps, finger.at + (ms * step) / steps)
  await finger.lift(finger.at + ms)
}
