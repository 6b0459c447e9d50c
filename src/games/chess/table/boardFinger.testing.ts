import { touch } from '#/ui/kit/taps/finger.testing'

/** Touches a square of a board. Column and row count from the upper left corner. */
export async function touchSquare(field: Element, column: number, row: number) {
  const { x, y, width } = field.getBoundingClientRect()
  const cell = width / 8
  const spot = document.createElement('i')
  spot.style.cssText = `position:fixed;pointer-events:none;left:${x + (column + 0.5) * cell}px;top:${y + (row + 0.5) * cell}px`
  document.body.append(spot)
  const finger = await touch(spot)
  spot.remove()
  return finger
}
