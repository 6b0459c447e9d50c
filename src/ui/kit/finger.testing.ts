import { cdp } from 'vitest/browser'

/** Lays a real finger on the middle of an element, or of a box. `move` takes px from there, `lift` lets go. Times in ms since 1970. */
export async function touch(element: Element | DOMRect, at = Date.now()) {
  // The test page lies in a frame, which may be drawn smaller.
  const frame = window.frameElement!.getBoundingClientRect()
  const drawn = frame.width / innerWidth
  const box = element instanceof Element ? element.getBoundingClientRect() : element
  const send = (type: string, points: { x: number; y: number }[], time: number) =>
    cdp().send('Input.dispatchTouchEvent', {
      type: type as 'touchMove',
      timestamp: time / 1000,
      touchPoints: points.map(({ x, y }) => ({
        x: frame.x + drawn * (box.x + box.width / 2 + x),
        y: frame.y + drawn * (box.y + box.height / 2 + y),
      })),
    })
  await send('touchStart', [{ x: 0, y: 0 }], at)
  return {
    move: (x: number, y: number, time = Date.now()) => send('touchMove', [{ x, y }], time),
    lift: (time = Date.now()) => send('touchEnd', [], time),
  }
}

/** A whole stroke down, or up below zero. It says itself that it took `ms`, so that a busy machine doesn't make it slower. */
export async function swipe(element: Element, down: number, ms = 30): Promise<void> {
  const start = Date.now() - ms
  const finger = await touch(element, start)
  const steps = 5
  for (let step = 1; step <= steps; step++) await finger.move(0, (down * step) / steps, start + (ms * step) / steps)
  await finger.lift(start + ms)
}
