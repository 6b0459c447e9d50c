import { cdp } from 'vitest/browser'

/** Longer than the time between the two taps of a double tap, and than the time in which new elements ignore taps. */
const APART_MS = 500
/** A test may replace the clock, so the original functions are kept. */
const clock = Date.now
const wait = window.setTimeout
/** The time of the last touch event, in ms since 1970. */
let lastAt = 0

// The first call opens the connection to the browser. Another call sent at the same time could overtake it.
await cdp().send('Input.setIgnoreInputEvents', { ignore: false })

/**
 * The start time of a new touch that has already lasted for `ms`: clearly after the previous touch, and after the touched element has
 * appeared. It must be the real time. The browser predicts where a finger will be when it draws, and with another time it would scroll the
 * page anywhere.
 */
async function newTime(ms = 0): Promise<number> {
  const soonest = Math.max(lastAt, clock()) + APART_MS + ms
  while (clock() < soonest) await new Promise((resolve) => wait(resolve, soonest - clock()))
  return clock() - ms
}

function layDown(element: Element | DOMRect, at: number) {
  const ahead = at - clock()
  const now = () => clock() + ahead
  // The test page is in a frame that may be scaled down.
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
  return {
    at,
    isDown: send('touchStart', [{ x: 0, y: 0 }], at),
    move: (x: number, y: number, time = now()) => send('touchMove', [{ x, y }], time),
    lift: (time = now()) => send('touchEnd', [], time),
  }
}

/**
 * Starts a real touch in the middle of an element or box. `move` takes the distance from there in px, and `lift` ends the touch. Times are
 * in ms since 1970. Without `at`, the touch never counts as the second tap of a double tap.
 */
export async function touch(element: Element | DOMRect, at?: number) {
  const finger = layDown(element, at ?? (await newTime()))
  await finger.isDown
  return finger
}

/**
 * Returns the time of the tap. The touch ends in the same call in which it starts, because on a busy machine it would otherwise last too
 * long.
 */
export async function tap(element: Element | DOMRect, when?: number): Promise<number> {
  const { at, isDown, lift } = layDown(element, when ?? (await newTime(30)))
  await Promise.all([isDown, lift(at + 30)])
  return at
}

/** A whole swipe down, or up with a negative value. The events contain their own times, so a busy machine doesn't make the swipe slower. */
export async function swipe(element: Element, down: number, ms = 30): Promise<void> {
  const { at, isDown, move, lift } = layDown(element, await newTime(ms))
  const steps = [1, 2, 3, 4, 5].map((step) => step / 5)
  await Promise.all([isDown, ...steps.map((part) => move(0, down * part, at + ms * part)), lift(at + ms)])
}
