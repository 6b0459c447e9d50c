import { cdp } from 'vitest/browser'

/** Lays a real finger on the middle of an element. `move` takes px from there, `lift` lets go. */
export async function touch(element: Element) {
  // The test page lies in a frame, which may be drawn smaller.
  const frame = window.frameElement!.getBoundingClientRect()
  const drawn = frame.width / innerWidth
  const box = element.getBoundingClientRect()
  const send = (type: string, points: { x: number; y: number }[]) =>
    cdp().send('Input.dispatchTouchEvent', {
      type: type as 'touchMove',
      touchPoints: points.map(({ x, y }) => ({
        x: frame.x + drawn * (box.x + box.width / 2 + x),
        y: frame.y + drawn * (box.y + box.height / 2 + y),
      })),
    })
  await send('touchStart', [{ x: 0, y: 0 }])
  return {
    move: (x: number, y: number) => send('touchMove', [{ x, y }]),
    lift: () => send('touchEnd', []),
  }
}

/** A whole stroke down, or up below zero. `ms` is about how long it takes. */
export async function swipe(element: Element, down: number, ms = 0): Promise<void> {
  const finger = await touch(element)
  const steps = ms ? 5 : 2
  for (let step = 1; step <= steps; step++) {
    await new Promise((resolve) => setTimeout(resolve, ms / steps))
    await finger.move(0, (down * step) / steps)
  }
  await finger.lift()
}
