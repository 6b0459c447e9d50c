// Convex shapes on a plane in metres. Cutting them produces a whole city.

export type Point = readonly [x: number, y: number]
export type Shape = Point[]

export const pointBetween = ([ax, ay]: Point, [bx, by]: Point, part: number): Point => [ax + (bx - ax) * part, ay + (by - ay) * part]
export const distance = ([ax, ay]: Point, [bx, by]: Point): number => ((ax - bx) ** 2 + (ay - by) ** 2) ** 0.5

/** The part of a shape behind the line through `at`, on the side away from `normal`. */
export function cutOff(shape: Shape, at: Point, normal: Point): Shape {
  const before = ([x, y]: Point) => (x - at[0]) * normal[0] + (y - at[1]) * normal[1]
  return shape.flatMap((corner, i) => {
    const next = shape[(i + 1) % shape.length]!
    const [here, there] = [before(corner), before(next)]
    const kept = here <= 0 ? [corner] : []
    return here < 0 === there < 0 ? kept : [...kept, pointBetween(corner, next, here / (here - there))]
  })
}

export function areaOf(shape: Shape): number {
  let twice = 0
  for (const [i, [x, y]] of shape.entries()) {
    const [nextX, nextY] = shape[(i + 1) % shape.length]!
    twice += x * nextY - nextX * y
  }
  return Math.abs(twice / 2)
}

export function middleOf(shape: Shape): Point {
  let [x, y] = [0, 0]
  for (const corner of shape) {
    x += corner[0]
    y += corner[1]
  }
  return [x / shape.length, y / shape.length]
}

/** The direction of the longest side, and the shape's extent along and across it. */
function sidesOf(shape: Shape) {
  let [longest, way] = [0, [1, 0] as Point]
  for (const [i, corner] of shape.entries()) {
    const next = shape[(i + 1) % shape.length]!
    const length = distance(corner, next)
    if (length > longest) [longest, way] = [length, [(next[0] - corner[0]) / length, (next[1] - corner[1]) / length]]
  }
  const across: Point = [-way[1], way[0]]
  const reach = (to: Point) => {
    const places = shape.map(([x, y]) => x * to[0] + y * to[1])
    return Math.max(...places) - Math.min(...places)
  }
  return reach(way) >= reach(across) ? way : across
}

/** Cuts a shape across its longer direction, at the given fraction. Returns the halves and the cut. */
export function halveShape(shape: Shape, part: number): { halves: [Shape, Shape]; cut: Shape } {
  const way = sidesOf(shape)
  const places = shape.map(([x, y]) => x * way[0] + y * way[1])
  const at = Math.min(...places) + (Math.max(...places) - Math.min(...places)) * part
  const on: Point = [way[0] * at, way[1] * at]
  const first = cutOff(shape, on, way)
  const cut = first.filter(([x, y]) => Math.abs(x * way[0] + y * way[1] - at) < 0.01)
  return { halves: [first, cutOff(shape, on, [-way[0], -way[1]])], cut }
}

/** The shape with all sides moved inwards. A narrow shape disappears. */
export function shrinkShape(shape: Shape, by: number): Shape {
  const inside = middleOf(shape)
  let rest = shape
  for (const [i, corner] of shape.entries()) {
    const next = shape[(i + 1) % shape.length]!
    const length = distance(corner, next)
    if (length < 0.01) continue
    let normal: Point = [(next[1] - corner[1]) / length, (corner[0] - next[0]) / length]
    if ((inside[0] - corner[0]) * normal[0] + (inside[1] - corner[1]) * normal[1] > 0) normal = [-normal[0], -normal[1]]
    rest = cutOff(rest, [corner[0] - normal[0] * by, corner[1] - normal[1] * by], normal)
  }
  return rest
}
