/*
 * Takes one view through a pinch, a drag and the final clamp.
 */
import { expect, test } from 'vitest'
import { clampWithin, dragView, pinchView } from './photoZoom'

test('a pinch keeps the point between the fingers in place', () => {
  const center = { x: 200, y: 400 }
  const view = pinchView(
    { scale: 1, x: 0, y: 0 },
    [
      { x: 100, y: 300 },
      { x: 200, y: 300 },
    ],
    [
      { x: 50, y: 300 },
      { x: 250, y: 300 },
    ],
    center,
  )
  // The fingers' middle is (-50, -100) from the centre, so doubling gives x = -50 + 50 * 2.
  expect(view).toEqual({ scale: 2, x: 50, y: 100 })
  const far = pinchView(
    view,
    [
      { x: 0, y: 0 },
      { x: 1, y: 0 },
    ],
    [
      { x: 0, y: 0 },
      { x: 400, y: 0 },
    ],
    center,
  )
  expect(far.scale).toBe(5)
  const moved = dragView(view, { x: 0, y: 0 }, { x: 900, y: 900 })
  // The doubled width exceeds 400 by 200 per side; the doubled height of 600 fits into 800, so y
  // returns to 0.
  expect(clampWithin(moved, { width: 400, height: 300 }, 400, 800)).toEqual({ scale: 2, x: 200, y: 0 })
})
