/*
 * Draws club crests, from a loaded picture if there is one and otherwise by painting the shield:
 * main colour, pattern in the second colour, then the rim. Patterns draw around the origin and may
 * reach beyond the shield, because paintCrest moves the origin and clips to the outline first.
 */
import { crestPath } from '../crestPath'
import { isClub } from '../kit'
import { CLUB_PATTERNS } from '../kitCatalogue'
import { fillCircle, tracePolygon } from './brush'
import { ART_FILL, footballImage } from './footballImages'
import type { FootballPalette } from './palette'

type Pattern = (typeof CLUB_PATTERNS)[keyof typeof CLUB_PATTERNS]

/** The patterns in a club's second colour, for a shield of size `a`. */
const PATTERNS: Record<Pattern, (canvas: CanvasRenderingContext2D, a: number) => void> = {
  stripes(canvas, a) {
    // Five equal columns, of which the second and fourth are filled. For a = 100, each is 36.8
    // wide, and the filled ones span -55.2 to -18.4 and 18.4 to 55.2.
    const step = (1.84 * a) / 5
    for (const n of [1, 3]) canvas.fillRect(-0.92 * a + n * step, -a, step, 2 * a)
  },
  hoops(canvas, a) {
    // The same in rows, but not centred: for a = 100, they start at -82 and the filled ones span
    // -45.6 to -9.2 and 27.2 to 63.6.
    const step = (1.82 * a) / 5
    for (const n of [1, 3]) canvas.fillRect(-a, -0.82 * a + n * step, 2 * a, step)
  },
  sash(canvas, a) {
    tracePolygon(canvas, [
      { x: 0.5 * a, y: -a },
      { x: 1.1 * a, y: -a },
      { x: -0.5 * a, y: 1.1 * a },
      { x: -1.1 * a, y: 1.1 * a },
    ])
    canvas.fill()
  },
  diag(canvas, a) {
    tracePolygon(canvas, [
      { x: -a, y: -a },
      { x: a, y: a },
      { x: -a, y: a },
    ])
    canvas.fill()
  },
  band: (canvas, a) => canvas.fillRect(-a, -0.18 * a, 2 * a, 0.36 * a),
  centre: (canvas, a) => canvas.fillRect(-0.2 * a, -a, 0.4 * a, 2 * a),
  halves: (canvas, a) => canvas.fillRect(0, -a, a, 2 * a),
  solid(canvas, a) {
    // At least one unit wide, so that the line stays visible on small crests.
    canvas.lineWidth = Math.max(1, 0.13 * a)
    crestPath(canvas, 0.72 * a)
    canvas.stroke()
  },
  mark(canvas, a) {
    fillCircle(canvas, 0, 0, 0.3 * a)
    canvas.lineWidth = Math.max(1, 0.1 * a)
    canvas.beginPath()
    canvas.ellipse(0, 0, 0.62 * a, 0.2 * a, -0.5, 0, 2 * Math.PI)
    canvas.stroke()
  },
}

/** Draws a club's shield in its colours around a point. */
export function paintCrest(
  canvas: CanvasRenderingContext2D,
  palette: FootballPalette,
  club: string,
  x: number,
  y: number,
  size: number,
): void {
  // An unknown club gets this one's colours and pattern, so the lookups below always have a valid
  // key.
  const known = isClub(club) ? club : 'kivora'
  const { main, second, rim } = palette.club[known]!
  canvas.save()
  canvas.translate(x, y)
  canvas.lineJoin = 'round'
  // A second save, so that the clip can be dropped before the rim is drawn while the translation
  // stays. With the clip, the outer half of the rim would be cut off.
  canvas.save()
  crestPath(canvas, size)
  canvas.fillStyle = main
  canvas.fill()
  canvas.clip()
  // Sets both styles, because some patterns fill and others stroke.
  canvas.fillStyle = canvas.strokeStyle = second
  PATTERNS[CLUB_PATTERNS[known as keyof typeof CLUB_PATTERNS]](canvas, size)
  canvas.restore()
  canvas.lineWidth = Math.max(1, 0.12 * size)
  // Traced again, because patterns such as sash replace the current path, and restore doesn't
  // bring a path back.
  crestPath(canvas, size)
  canvas.strokeStyle = rim
  canvas.stroke()
  canvas.restore()
}

export function drawCrest(
  canvas: CanvasRenderingContext2D,
  palette: FootballPalette,
  club: string,
  x: number,
  y: number,
  size: number,
): void {
  const art = footballImage('club', club)
  if (!art) return void paintCrest(canvas, palette, club, x, y, size)
  // Enlarges the picture so that the share ART_FILL of its half-width equals size, the measure
  // that a painted shield gets.
  const half = size / ART_FILL
  canvas.drawImage(art, x - half, y - half, 2 * half, 2 * half)
}
