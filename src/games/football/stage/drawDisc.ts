import { BALL_RADIUS, type FootballSide } from '../rules/world'
import { fillCircle, linearGradient, radialGradient, type Stops, strokeCircle, tracePolygon } from './brush'
import { drawCrest } from './crest'
import { ART_FILL, footballImage, onFootballImage } from './footballImages'
import { type FootballPalette, withAlpha } from './palette'

/** Sizes of a disc's parts, as multiples of its radius. */
const CREST_SCALE = 0.58
const CAP_SCALE = 0.72
/** Width of the metal or wooden edge outside of the coloured ring. */
const EDGE_SCALE = 0.1

/** Colours of the metal or wooden ring around a disc. */
const FINISHES: Record<string, (palette: FootballPalette) => [ring: string, ring2: string]> = {
  wood: ({ discWood, discWood2 }) => [discWood, discWood2],
  chrome: ({ discChrome, discChrome2 }) => [discChrome, discChrome2],
  gold: ({ discGold, discGold2 }) => [discGold, discGold2],
  neon: ({ discNeon, discNeon2 }) => [discNeon, discNeon2],
}

function drawShadow(canvas: CanvasRenderingContext2D, x: number, y: number, rx: number, ry: number, color: string): void {
  canvas.fillStyle = color
  canvas.beginPath()
  canvas.ellipse(x, y, rx, ry, 0, 0, 2 * Math.PI)
  canvas.fill()
}

/** A diagonal gradient, because the light comes from the upper left. */
const diagonalGradient = (canvas: CanvasRenderingContext2D, x: number, y: number, r: number, stops: Stops): CanvasGradient =>
  linearGradient(canvas, { x: x - 0.7 * r, y: y - 0.7 * r }, { x: x + 0.7 * r, y: y + 0.7 * r }, stops)

/** The light centre of a disc, on which the crest is drawn. */
export function drawDiscCap(
  canvas: CanvasRenderingContext2D,
  x: number,
  y: number,
  r: number,
  color: string,
  palette: FootballPalette,
  lite: boolean,
): void {
  fillCircle(canvas, x, y, CAP_SCALE * r, palette.ballWhite)
  fillCircle(canvas, x, y, CAP_SCALE * r, withAlpha(color, 0.2))
  if (lite) return
  const bevel = diagonalGradient(canvas, x, y, r, [
    [0, 'rgba(0,0,0,0.30)'],
    [0.5, 'rgba(0,0,0,0)'],
    [1, 'rgba(255,255,255,0.55)'],
  ])
  strokeCircle(canvas, x, y, 0.69 * r, Math.max(1, 0.08 * r), bevel)
}

function paintBody(
  canvas: CanvasRenderingContext2D,
  x: number,
  y: number,
  r: number,
  skin: string,
  color: string,
  palette: FootballPalette,
  lite: boolean,
): void {
  const finish = Object.hasOwn(FINISHES, skin) ? FINISHES[skin]!(palette) : null
  const glows = skin === 'neon' && !lite
  if (glows) {
    canvas.shadowColor = palette.discNeon
    canvas.shadowBlur = 0.9 * r
  }
  fillCircle(canvas, x, y, r, color)
  if (glows) canvas.shadowBlur = 0
  if (!lite) {
    const dome = radialGradient(canvas, { x: x - 0.35 * r, y: y - 0.4 * r }, 0.1 * r, { x, y }, r, [
      [0, 'rgba(255,255,255,0.55)'],
      [0.18, color],
      [1, 'rgba(0,0,0,0.35)'],
    ])
    fillCircle(canvas, x, y, r, dome)
  }
  if (!finish) return
  const [ring, ring2] = finish
  const metal = lite
    ? ring
    : diagonalGradient(canvas, x, y, r, [
        [0, ring],
        [0.5, ring2],
        [1, ring],
      ])
  strokeCircle(canvas, x, y, 0.86 * r, 0.2 * r, metal)
}

/** How far a disc's picture extends from its centre, as a multiple of its radius. Neon has a glow. */
const discReach = (skin: string): number => (skin === 'neon' ? 2.2 : 1.2)
/** Enough for both sides of a match and the pictures that a shop shows beside them. */
const MAX_FACES = 8
const faces = new Map<string, HTMLCanvasElement>()
let facePalette: FootballPalette | undefined
export const forgetDiscFaces = (): void => faces.clear()
// The free item's picture may have taken the place of one that had failed to load.
onFootballImage(forgetDiscFaces)

/** A disc with its crest, without its shadow. Cached, because a match draws ten of them in every frame. */
function discFace(
  pixels: number,
  r: number,
  side: FootballSide,
  skin: string,
  club: string,
  palette: FootballPalette,
  lite: boolean,
): HTMLCanvasElement {
  if (palette !== facePalette) faces.clear()
  facePalette = palette
  const art = footballImage('disc', skin, side)
  const key = [side, skin, club, r * pixels, lite].join()
  const known = faces.get(key)
  if (known) return known
  const face = document.createElement('canvas')
  const half = discReach(skin) * r
  face.width = face.height = Math.ceil(2 * half * pixels)
  const canvas = face.getContext('2d')!
  canvas.scale(face.width / (2 * half), face.width / (2 * half))
  canvas.translate(half, half)
  const color = side === 'a' ? palette.blue : palette.red
  if (art) canvas.drawImage(art, -r / ART_FILL, -r / ART_FILL, (2 * r) / ART_FILL, (2 * r) / ART_FILL)
  else paintBody(canvas, 0, 0, r, skin, color, palette, lite)
  // A ring in the side's colour, which distinguishes the sides on a small pitch.
  if (skin !== 'neon' && Object.hasOwn(FINISHES, skin)) strokeCircle(canvas, 0, 0, (0.9 - EDGE_SCALE) * r, 0.2 * r, color)
  drawDiscCap(canvas, 0, 0, r, color, palette, lite)
  drawCrest(canvas, palette, club, 0, 0, CREST_SCALE * r)
  if (faces.size >= MAX_FACES) faces.delete(faces.keys().next().value!)
  faces.set(key, face)
  return face
}

/** Returns a function that draws discs of the same look. `highlight`: 0 to 1, invites a touch. `active`: the disc is held. */
export function discPainter(
  canvas: CanvasRenderingContext2D,
  r: number,
  side: FootballSide,
  skin: string,
  club: string,
  palette: FootballPalette,
  lite: boolean,
) {
  const face = discFace(canvas.getTransform().a, r, side, skin, club, palette, lite)
  const half = discReach(skin) * r
  return (x: number, y: number, highlight = 0, active = false): void => {
    if (!lite) drawShadow(canvas, x + 0.1 * r, y + 0.24 * r, 1.02 * r, 0.86 * r, 'rgba(0,0,0,0.35)')
    if (highlight > 0) {
      canvas.globalAlpha = active ? 1 : 0.5 + 0.5 * highlight
      strokeCircle(canvas, x, y, (active ? 1.42 : 1.28) * r, (active ? 0.22 : 0.14) * r, active ? palette.aim : palette.aimSoft)
      canvas.globalAlpha = 1
    }
    canvas.drawImage(face, x - half, y - half, 2 * half, 2 * half)
  }
}

/** Draws a single disc. */
export const drawDisc = (
  canvas: CanvasRenderingContext2D,
  x: number,
  y: number,
  r: number,
  side: FootballSide,
  skin: string,
  club: string,
  palette: FootballPalette,
  lite: boolean,
  highlight = 0,
  active = false,
): void => discPainter(canvas, r, side, skin, club, palette, lite)(x, y, highlight, active)

function drawPentagon(canvas: CanvasRenderingContext2D, x: number, y: number, r: number, turn: number, color: string): void {
  tracePolygon(
    canvas,
    [0, 1, 2, 3, 4].map((k) => {
      const angle = turn + (k * 2 * Math.PI) / 5
      return { x: x + r * Math.cos(angle), y: y + r * Math.sin(angle) }
    }),
  )
  canvas.fillStyle = color
  canvas.fill()
}

function paintBall(
  canvas: CanvasRenderingContext2D,
  x: number,
  y: number,
  r: number,
  skin: string,
  spin: number,
  palette: FootballPalette,
): void {
  const { ballWhite, ballInk, ballIce, ballIce2, ballGold, ballGold2, ballRetro, ballRetro2, love, gold, live, brand, prize } = palette
  const [base, ink] = { ice: [ballIce, ballIce2], gold: [ballGold, ballGold2], retro: [ballRetro, ballRetro2] }[skin] ?? [
    ballWhite,
    ballInk,
  ]
  canvas.save()
  fillCircle(canvas, x, y, r, base)
  canvas.beginPath()
  canvas.arc(x, y, 0.98 * r, 0, 2 * Math.PI)
  canvas.clip()
  const rainbow = [love, gold, live, brand, prize]
  for (let i = 0; i < 5; i++) {
    const angle = spin + (i * 2 * Math.PI) / 5
    const color = skin === 'rainbow' ? rainbow[i]! : ink!
    drawPentagon(canvas, x + 0.62 * r * Math.cos(angle), y + 0.62 * r * Math.sin(angle), 0.3 * r, angle, color)
  }
  if (skin === 'retro') {
    const lean = 0.3 * r * Math.sin(spin)
    canvas.strokeStyle = ink!
    canvas.lineWidth = Math.max(0.8, 0.08 * r)
    canvas.beginPath()
    canvas.moveTo(x - r, y + lean)
    canvas.lineTo(x + r, y - lean)
    canvas.stroke()
  } else drawPentagon(canvas, x, y, 0.28 * r, spin + Math.PI / 5, ink!)
  canvas.restore()
}

/** Draws the ball. `roll`: the distance that it has rolled, in pitch units. */
export function drawBall(
  canvas: CanvasRenderingContext2D,
  x: number,
  y: number,
  r: number,
  skin: string,
  roll: number,
  palette: FootballPalette,
  lite: boolean,
): void {
  // Half of the real rotation, so that the eye can follow the pattern.
  const spin = roll / BALL_RADIUS / 2
  if (!lite) drawShadow(canvas, x + 0.15 * r, y + 0.3 * r, r, 0.8 * r, 'rgba(0,0,0,0.32)')
  const art = footballImage('ball', skin)
  if (art) {
    const half = r / ART_FILL
    canvas.save()
    canvas.translate(x, y)
    canvas.rotate(spin)
    canvas.drawImage(art, -half, -half, 2 * half, 2 * half)
    canvas.restore()
  } else paintBall(canvas, x, y, r, skin, spin, palette)
  if (lite) return
  const shine = art
    ? radialGradient(canvas, { x: x - 0.35 * r, y: y - 0.4 * r }, 0.1 * r, { x, y }, r, [
        [0, 'rgba(255,255,255,0.22)'],
        [0.55, 'rgba(255,255,255,0)'],
        [1, 'rgba(0,0,0,0.38)'],
      ])
    : radialGradient(canvas, { x: x - 0.4 * r, y: y - 0.45 * r }, 0, { x, y }, r, [
        [0, 'rgba(255,255,255,0.75)'],
        [0.35, 'rgba(255,255,255,0.08)'],
        [1, 'rgba(0,0,0,0.28)'],
      ])
  fillCircle(canvas, x, y, art ? 0.98 * r : r, shine)
}
