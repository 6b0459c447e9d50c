import { cdp } from 'vitest/browser'

/** Longer than between the two taps of a double one, and than something new takes no tap. */
const APART_MS = 500
/** A test may hold the clock. */
const clock = Date.now
const wait = window.setTimeout
/** When a finger was last heard of, in ms since 1970. */
let lastAt = 0

// With the first call the way to the browser is made, and a second one sent together with it could be there sooner.
await cdp().send('Input.setIgnoreInputEvents', { ignore: false })

/**
 * The time of a new finger that has been there for `ms` already: clearly after the one before, and after what it touches. It is the true one,
 * since the browser foresees where a finger will be when it draws, and would throw the page anywhere for one of another time.
 */
async function newTime(ms = 0): Promise<number> {
  const soonest = Math.max(lastAt, clock()) + APART_MS + ms
  while (clock() < soonest) await new Promise((resolve) => wait(resolve, soonest - clock()))
  return clock() - ms
}

function layDown(element: Element | DOMRect, at: number) {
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
  return {
    at,
    isDown: send('touchStart', [{ x: 0, y: 0 }], at),
    move: (x: number, y: number, time = now()) => send('touchMove', [{ x, y }], time),
    lift: (time = now()) => send('touchEnd', [], time),
  }
}

/**
 * Lays a real finger on the middle of an element, or of a box. `move` takes px from there, `lift` lets go. Times in ms since 1970. Unless it
 * is told when, it is no second tap of the one before.
 */
export async function touch(element: Element | DOMRect, at?: number) {
  const finger = layDown(element, at ?? (await newTime()))
  await finger.isDown
  return finger
}

/** Gives when. The finger goes with the same call with which it comes: on a busy machine it would have lain there for long. */
export async function tap(element: Element | DOMRect, when?: number): Promise<number> {
  const { at, isDown, lift } = layDown(element, when ?? (await newTime(30)))
  await Promise.all([isDown, lift(at + 30)])
  return at
}

/** A whole stroke down, or up below zero. It says itself that it took `ms`, so that a busy machine doesn't make it slower. */
export async function swipe(element: Element, down: number, ms = 30): Promise<void> {
  const { at, isDown, move, lift } = layDown(element, await newTime(ms))
  const steps = [1, 2, 3, 4, 5].map((step) => step / 5)
  await Promise.all([isDown, ...steps.map((part) => move(0, down * part, at + ms * part)), lift(at + ms)])
}
