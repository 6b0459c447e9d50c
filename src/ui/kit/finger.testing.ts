import { cdp } from 'vitest/browser'

/** Longer than between the two taps of a double one. */
const APART_MS = 500
/** A test may hold the clock. */
const clock = Date.now
const wait = window.setTimeout
/** When a finger was last heard of, in ms since 1970: the tests before these may have ended with one. */
let lastAt = clock()

/**
 * The time of a new finger that has been there for `ms` already. It is the true one: the browser foresees where a finger will be when it draws,
 * and would throw the page anywhere for one of another time.
 */
async function newTime(ms = 0): Promise<number> {
  const soonest = lastAt + APART_MS + ms
  while (clock() < soonest) await new Promise((resolve) => wait(resolve, soonest - clock()))
  return clock() - ms
}

/**
 * Lays a real finger on the middle of an element, or of a box. `move` takes px from there, `lift` lets go. Times in ms since 1970. Unless it
 * is told when, it is no second tap of the one before.
 */
export async function touch(element: Element | DOMRect, when?: number) {
  const at = when ?? (await newTime())
  const ahead = at - clock()
  const now = () => clock() + ahead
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
  const finger = await touch(element, await newTime(ms))
  const steps = 5
  for (let step = 1; step <= steps; step++) await finger.move(0, (down * step) / steps, finger.at + (ms * step) / steps)
  await finger.lift(finger.at + ms)
}
