/*
 * Paints the static background of a match, from the stands inwards to the goals. `drawPitch`
 * decides between a stadium's picture and drawn stands, depending on whether `footballImage` has a
 * picture at that moment. The helpers then paint over one another, so their order matters: the
 * boards fill the whole field area, and the turf must cover them afterwards. Geometry is given in
 * pitch units and goes through the view, which lets the same code serve the wide and the upright
 * layout. `lite` leaves out the crowd, floodlights, shadow and shading.
 */
import { FIELD, GOAL_HALF_WIDTH, NET_DEPTH, PITCH, type Point } from '../rules/pitch'
import type { FootballSide } from '../rules/world'
import { fillCircle, growRect, linearGradient, radialGradient, roundRect } from './brush'
import { footballImage } from './footballImages'
import type { FootballPalette } from './palette'
import { type PitchView, type Rect, screenRect, toScreen, viewAngle } from './pitchView'

/** The equipped items of a match. */
export interface PitchKit {
  stadium: string
  ball: string
  discA: string
  discB: string
  clubA: string
  clubB: string
  /** A small picture of the stadium is enough. */
  thumb?: boolean
}

/** Width of a stadium's picture in pitch units. The same for small pictures. */
const STADIUM_ART_WIDTH = 3.1
/** Distance between the boards and the lines. */
const LINE_INSET = 0.02
const SIDES: readonly FootballSide[] = ['a', 'b']
const { x0, y0, x1, y1 } = FIELD
/**
 * The goal mouth is centred on 0.5, the middle of the pitch's short side.
 */
const GOAL_Y0 = 0.5 - GOAL_HALF_WIDTH
const GOAL_Y1 = 0.5 + GOAL_HALF_WIDTH

/** Colours of the drawn stands, for a stadium without a picture. */
interface Stands {
  /** Side a's colours, near the halfway line and at the edge. Then the same for side b. */
  a: readonly [string, string]
  b: readonly [string, string]
  floodlights: boolean
  /** Fraction of occupied seats. */
  crowd: number
  ink: string
  board: string
}

const NIGHTS = ['night', 'midnight', 'candlelight', 'neon', 'star-bowl', 'torches', 'checkerboard', 'string-lights', 'moon-cliff']

/**
 * Chooses by stadium id, and an unknown id gets the two-coloured home stands. The result matters
 * with a picture too: the boards use `ink` and `board`, and side a's far colour fills the ground
 * behind the picture.
 */
function standColors(stadium: string, palette: FootballPalette): Stands {
  const { night, night2, sunset, sunset2, arena, arena2, standHome, standHome2, standAway, standAway2, floodlight, ballWhite } = palette
  const sameColors = (near: string, far: string) => ({ a: [near, far], b: [near, far] }) as const
  if (NIGHTS.includes(stadium)) return { ...sameColors(night2, night), floodlights: true, crowd: 0.6, ink: floodlight, board: night2 }
  if (stadium === 'sunset') return { ...sameColors(sunset2, sunset), floodlights: false, crowd: 0.5, ink: ballWhite, board: sunset2 }
  if (stadium === 'arena') return { ...sameColors(arena, arena2), floodlights: true, crowd: 0.7, ink: ballWhite, board: arena2 }
  const halves = { a: [standHome, standHome2], b: [standAway, standAway2] } as const
  return { ...halves, floodlights: true, crowd: 0.55, ink: ballWhite, board: standHome2 }
}

/** Draws each side's half in its colours, darker towards the edge. */
function drawStands(canvas: CanvasRenderingContext2D, width: number, height: number, view: PitchView, stands: Stands): void {
  const center = toScreen(view, PITCH.w / 2, PITCH.h / 2)
  for (const side of SIDES) {
    const goal = toScreen(view, side === 'a' ? 0 : PITCH.w, PITCH.h / 2)
    // Starts as a copy of the centre so that only one coordinate changes below. The gradient then
    // runs straight along the pitch's length.
    const edge: Point = { ...center }
    let half: [number, number, number, number]
    if (view.view === 'wide') {
      // The goal's place on the screen decides which half belongs to the side. With a width of 800
      // and the centre at 400, a goal on the left gives the edge 0 and a half from 0 to 400.
      edge.x = goal.x > center.x ? width : 0
      half = [Math.min(center.x, edge.x), 0, Math.abs(edge.x - center.x), height]
    } else {
      edge.y = goal.y > center.y ? height : 0
      half = [0, Math.min(center.y, edge.y), width, Math.abs(edge.y - center.y)]
    }
    const [near, far] = stands[side]
    canvas.fillStyle = linearGradient(canvas, center, edge, [
      [0, near],
      [1, far],
    ])
    canvas.fillRect(...half)
  }
}

/**
 * Hashes a seat's column and row to a number from 0 up to but not including 1. The same seat gets
 * the same number in each drawing, so the crowd doesn't change when the pitch is redrawn.
 * `Math.imul` and `>>> 0` keep the steps in 32 bits, where ordinary multiplication would lose low
 * digits.
 */
function crowdNoise(n: number, m: number): number {
  let v = (Math.imul(n, 374761393) + Math.imul(m, 668265263)) >>> 0
  v = Math.imul(v ^ (v >>> 13), 1274126177) >>> 0
  return ((v ^ (v >>> 16)) >>> 0) / 4294967296
}

function drawCrowd(
  canvas: CanvasRenderingContext2D,
  width: number,
  height: number,
  s: number,
  field: Rect,
  taken: number,
  color: string,
): void {
  const seat = Math.max(4, 0.028 * s)
  // Seats within the field and a margin around it are skipped, since boards and turf cover that
  // area.
  const free = growRect(field, 0.04 * s)
  canvas.fillStyle = color
  for (let m = 0, y = seat / 2; y < height; m++, y += seat) {
    for (let n = 0, x = seat / 2; x < width; n++, x += seat) {
      if (x > free.x && x < free.x + free.w && y > free.y && y < free.y + free.h) continue
      const h = crowdNoise(n, m)
      // With `taken` at 0.6, about 40% of the seats stay empty. The same number then sets the
      // opacity and size of the person, so both vary without further hashing.
      if (h > taken) continue
      canvas.globalAlpha = 0.55 + 0.45 * h
      // Swapping row and column gives a second number for the vertical shift. Both shifts stay
      // within 0.15 of a seat, which breaks up the grid.
      fillCircle(canvas, x + (h - 0.5) * 0.3 * seat, y + (crowdNoise(m, n) - 0.5) * 0.3 * seat, seat * (0.18 + 0.16 * h))
    }
  }
  canvas.globalAlpha = 1
}

function drawFloodlights(canvas: CanvasRenderingContext2D, width: number, height: number, light: string): void {
  // Replaces the last number before the closing bracket, so `light` must end in its opacity:
  // `rgba(255,255,255,0.5)` becomes `rgba(255,255,255,0.16)`.
  const dim = light.replace(/[\d.]+\s*\)$/, '0.16)')
  // One light per canvas corner. The four gradients are transparent further out, so they can be
  // laid over one another across the whole canvas.
  for (const x of [0, width]) {
    for (const y of [0, height]) {
      canvas.fillStyle = radialGradient(canvas, { x, y }, 0, { x, y }, 0.42 * Math.max(width, height), [
        [0, light],
        [0.25, dim],
        [1, 'transparent'],
      ])
      canvas.fillRect(0, 0, width, height)
    }
  }
}

function drawBoards(canvas: CanvasRenderingContext2D, view: PitchView, field: Rect, { ink, board }: Stands, lite: boolean): void {
  const { s } = view
  const thick = 0.05 * s
  const boards = growRect(field, thick)
  canvas.save()
  // The shadow is set between its own save and restore, otherwise the text and lines drawn later
  // would cast one too.
  if (!lite) {
    canvas.shadowColor = 'rgba(0,0,0,0.45)'
    canvas.shadowBlur = thick
    canvas.shadowOffsetY = 0.012 * s
  }
  canvas.fillStyle = board
  roundRect(canvas, boards, 0.03 * s)
  canvas.fill()
  canvas.restore()

  const size = Math.max(9, 0.032 * s)
  // In a small picture, the text would be higher than the boards.
  if (size > thick) return
  canvas.save()
  canvas.fillStyle = ink
  canvas.globalAlpha = 0.92
  canvas.font = `800 ${size.toFixed(1)}px ui-sans-serif, system-ui, sans-serif`
  canvas.textAlign = 'center'
  canvas.textBaseline = 'middle'
  const wide = view.view === 'wide'
  // slightly outwards, because the frame of the current turn covers the inner edge
  const middle = 0.6 * thick
  // `far` is the bottom or right row, otherwise the top or left one. The four texts of a row are
  // centred at 1/8, 3/8, 5/8 and 7/8 of its length.
  for (const far of [false, true]) {
    for (let i = 0; i < 4; i++) {
      const along = (i + 0.5) / 4
      const x = wide ? boards.x + along * boards.w : far ? field.x + field.w + middle : field.x - middle
      const y = wide ? (far ? field.y + field.h + middle : field.y - middle) : boards.y + along * boards.h
      canvas.save()
      canvas.translate(x, y)
      // rotated so that it can be read from the stands
      canvas.rotate(wide ? (far ? Math.PI : 0) : ((far ? 1 : -1) * Math.PI) / 2)
      canvas.fillText('KIVORA', 0, 0)
      canvas.restore()
    }
  }
  canvas.restore()
}

function drawTurf(canvas: CanvasRenderingContext2D, view: PitchView, field: Rect, { pitch, pitchAlt }: FootballPalette): void {
  const turf = footballImage('pitch', 'turf')
  if (turf) {
    // The picture is laid out lengthwise around the field's centre and then turned by a quarter
    // for an upright view. Its size is therefore given as long by short, before the rotation.
    const long = Math.max(field.w, field.h)
    const short = Math.min(field.w, field.h)
    canvas.save()
    canvas.translate(field.x + field.w / 2, field.y + field.h / 2)
    if (view.view !== 'wide') canvas.rotate(-Math.PI / 2)
    canvas.drawImage(turf, -long / 2, -short / 2, long, short)
    canvas.restore()
    return
  }
  // Until the picture is available, twelve stripes across the pitch's length replace it.
  for (let i = 0; i < 12; i++) {
    const stripe = screenRect(view, x0 + (i / 12) * (x1 - x0), y0, x0 + ((i + 1) / 12) * (x1 - x0), y1)
    canvas.fillStyle = i % 2 ? pitchAlt : pitch
    // Rounding outwards with an extra pixel makes neighbouring stripes overlap, so no thin gaps
    // show between them.
    canvas.fillRect(Math.floor(stripe.x), Math.floor(stripe.y), Math.ceil(stripe.w) + 1, Math.ceil(stripe.h) + 1)
  }
}

function drawLines(canvas: CanvasRenderingContext2D, view: PitchView, color: string): void {
  const { s } = view
  // `toScreen` turns only points, so the angles of arcs need the view's rotation added.
  const turned = viewAngle(view)
  const drawSpot = (x: number, y: number, r: number) => {
    const at = toScreen(view, x, y)
    fillCircle(canvas, at.x, at.y, Math.max(1.5, r * s), color)
  }
  const drawBox = (fromX: number, fromY: number, toX: number, toY: number) => {
    const { x, y, w, h } = screenRect(view, fromX, fromY, toX, toY)
    canvas.strokeRect(x, y, w, h)
  }
  // The angles `from` and `to` are multiples of π, so 0 to 2 is a full circle.
  const drawArc = (x: number, y: number, r: number, from: number, to: number) => {
    const at = toScreen(view, x, y)
    canvas.beginPath()
    canvas.arc(at.x, at.y, r * s, from * Math.PI + turned, to * Math.PI + turned)
    canvas.stroke()
  }
  canvas.strokeStyle = color
  canvas.lineWidth = Math.max(1, 0.006 * s)
  canvas.lineCap = 'butt'
  const top = y0 + LINE_INSET
  const bottom = y1 - LINE_INSET
  drawBox(x0 + LINE_INSET, top, x1 - LINE_INSET, bottom)
  // A box without width is stroked as a single line, here the halfway line.
  drawBox(PITCH.w / 2, top, PITCH.w / 2, bottom)
  drawArc(PITCH.w / 2, 0.5, 0.14, 0, 2)
  drawSpot(PITCH.w / 2, 0.5, 0.008)
  for (const side of SIDES) {
    // `into` points from the goal line towards the middle, so both ends share the same
    // measurements.
    const [line, into] = side === 'a' ? [x0 + LINE_INSET, 1] : [x1 - LINE_INSET, -1]
    drawBox(line, GOAL_Y0 - 0.11, line + 0.24 * into, GOAL_Y1 + 0.11)
    drawBox(line, GOAL_Y0 - 0.03, line + 0.09 * into, GOAL_Y1 + 0.03)
    drawSpot(line + 0.17 * into, 0.5, 0.007)
    // The arc faces the middle of the pitch: around angle 0 for side a and around π for side b.
    // The box ends 0.07 beyond the spot, and a circle of radius 0.12 crosses that line at roughly
    // 0.32π to either side, so only the part outside the box is drawn.
    const away = side === 'a' ? 0 : 1
    drawArc(line + 0.17 * into, 0.5, 0.12, away - 0.32, away + 0.32)
    // a quarter circle in each corner
    drawArc(line, top, 0.03, side === 'a' ? 0 : 0.5, side === 'a' ? 0.5 : 1)
    drawArc(line, bottom, 0.03, side === 'a' ? 1.5 : 1, side === 'a' ? 2 : 1.5)
  }
}

function drawGoals(canvas: CanvasRenderingContext2D, view: PitchView, palette: FootballPalette, floor: string): void {
  const { s } = view
  const drawPath = (...points: [x: number, y: number][]) => {
    canvas.beginPath()
    for (const [x, y] of points) {
      const at = toScreen(view, x, y)
      // After `beginPath`, the first `lineTo` only sets the starting point.
      canvas.lineTo(at.x, at.y)
    }
    canvas.stroke()
  }
  for (const side of SIDES) {
    // `out` points away from the pitch, so the net lies behind the goal line at both ends.
    const [line, out] = side === 'a' ? [x0, -1] : [x1, 1]
    const back = line + NET_DEPTH * out
    const ground = screenRect(view, back + 0.03 * out, GOAL_Y0, line, GOAL_Y1)
    canvas.fillStyle = floor
    canvas.fillRect(ground.x, ground.y, ground.w, ground.h)
    const net = screenRect(view, back, GOAL_Y0, line, GOAL_Y1)
    canvas.save()
    canvas.beginPath()
    canvas.rect(net.x, net.y, net.w, net.h)
    // Keeps the mesh inside the net. The clip has to end before the posts are drawn, because they
    // run along its edge and would lose half their width.
    canvas.clip()
    canvas.strokeStyle = 'rgba(255,255,255,0.55)'
    canvas.lineWidth = Math.max(0.6, 0.0025 * s)
    canvas.beginPath()
    const mesh = Math.max(3, 0.016 * s)
    for (let x = net.x; x <= net.x + net.w; x += mesh) {
      canvas.moveTo(x, net.y)
      canvas.lineTo(x, net.y + net.h)
    }
    for (let y = net.y; y <= net.y + net.h; y += mesh) {
      canvas.moveTo(net.x, y)
      canvas.lineTo(net.x + net.w, y)
    }
    canvas.stroke()
    canvas.restore()

    canvas.lineCap = canvas.lineJoin = 'round'
    canvas.strokeStyle = palette.ballWhite
    canvas.lineWidth = Math.max(2, 0.012 * s)
    drawPath([line, GOAL_Y0], [back, GOAL_Y0], [back, GOAL_Y1], [line, GOAL_Y1])
    // The goal line is painted last in its side's colour and covers the ends of the white posts.
    canvas.strokeStyle = side === 'a' ? palette.blue : palette.red
    canvas.lineWidth = Math.max(3, 0.018 * s)
    drawPath([line, GOAL_Y0], [line, GOAL_Y1])
  }
}

/** Draws everything that doesn't move: stadium, boards, turf with its lines, and goals. */
export function drawPitch(
  canvas: CanvasRenderingContext2D,
  width: number,
  height: number,
  view: PitchView,
  kit: PitchKit,
  palette: FootballPalette,
  lite: boolean,
): void {
  const { s } = view
  const field = screenRect(view, x0, y0, x1, y1)
  const stands = standColors(kit.stadium, palette)
  const art = footballImage('stadium', kit.stadium, 'a', kit.thumb)
  const drawArt = (image: CanvasImageSource & { width: number; height: number }) => {
    const center = toScreen(view, PITCH.w / 2, PITCH.h / 2)
    canvas.save()
    canvas.translate(center.x, center.y)
    canvas.rotate(viewAngle(view))
    // The width is fixed in pitch units and the height follows from the picture's proportions. At
    // a scale of 100, a picture of 3100 by 2000 is drawn 310 by 200.
    const w = STADIUM_ART_WIDTH * s
    const h = (w * image.height) / image.width
    canvas.drawImage(image, -w / 2, -h / 2, w, h)
    canvas.restore()
  }
  canvas.save()
  if (art) {
    // Fills whatever the picture doesn't reach, for example on a canvas with other proportions.
    canvas.fillStyle = stands.a[1]
    canvas.fillRect(0, 0, width, height)
    drawArt(art)
  } else {
    drawStands(canvas, width, height, view, stands)
    if (!lite) {
      drawCrowd(canvas, width, height, s, field, stands.crowd, palette.crowdDot)
      if (stands.floodlights) drawFloodlights(canvas, width, height, palette.floodlight)
    }
  }
  drawBoards(canvas, view, field, stands, lite)
  // The boards have just covered the picture's own field. Drawing it a second time at the same
  // place, clipped to the field, brings that back and leaves the boards around it.
  if (art) {
    canvas.save()
    canvas.beginPath()
    canvas.rect(field.x, field.y, field.w, field.h)
    canvas.clip()
    drawArt(art)
    canvas.restore()
  } else drawTurf(canvas, view, field, palette)
  // A light shading from top to bottom, only in the upright view. It lies below the lines and
  // goals, which keep their full colours.
  if (view.view !== 'wide' && !lite) {
    canvas.fillStyle = linearGradient(canvas, field, { x: field.x, y: field.y + field.h }, [
      [0, 'rgba(0,0,0,0.12)'],
      [0.55, 'rgba(255,255,255,0)'],
      [1, 'rgba(255,255,255,0.05)'],
    ])
    canvas.fillRect(field.x, field.y, field.w, field.h)
  }
  drawLines(canvas, view, palette.line)
  // the pictures need a dark ground below the nets
  drawGoals(canvas, view, palette, art ? 'rgba(5,32,18,0.8)' : palette.pitchAlt)
  canvas.restore()
}
