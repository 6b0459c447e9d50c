export interface Region {
  x: number
  y: number
  w: number
  h: number
}

const SMALLEST_SIDE = 448

/**
 * The regions in which small details are checked: the centre and the four corners. Small pictures have none, because the whole picture is
 * detailed enough.
 */
export function cropRegions(width: number, height: number): Region[] {
  const side = Math.min(width, height)
  if (side < SMALLEST_SIDE) return []
  const s = Math.round((side * 2) / 3)
  const [right, bottom] = [width - s, height - s]
  const corners = [
    [Math.round(right / 2), Math.round(bottom / 2)],
    [0, 0],
    [right, 0],
    [0, bottom],
    [right, bottom],
  ]
  return corners.map(([x, y]) => ({ x: x!, y: y!, w: s, h: s }))
}
