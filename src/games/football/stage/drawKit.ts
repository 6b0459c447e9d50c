/*
 * Draws shop pictures with the same functions that draw a match, so an item looks the same in both
 * places. A stadium becomes a complete pitch at kickoff, while a disc, ball or crest is centred
 * alone, optionally above a glowing floor. `picturesOf` names the images behind such a drawing,
 * which lets a caller tell whether a loaded image concerns it.
 */
import type { FootballKind } from '../kitCatalogue'
import { kickoffWorld } from '../rules/world'
import { fillCircle, radialGradient } from './brush'
import { drawCrest } from './crest'
import { drawBall, drawDisc } from './drawDisc'
import { drawFrame } from './drawFrame'
import { drawPitch } from './drawPitch'
import { type FootballPalette, withAlpha } from './palette'
import { fitView } from './pitchView'

interface KitArtOptions {
  /** Draws the item on a stage. */
  stage?: boolean
  /** The club whose crest is on a disc. */
  club?: string
  /** A small picture of the stadium is enough. */
  thumb?: boolean
}

/**
 * The kickoff positions are computed once on load and shared by all stadium pictures.
 */
const KICKOFF = kickoffWorld().bodies.map(({ at }) => at)

/** The images that an item's drawing uses, by their `onFootballImage` keys. */
export function picturesOf(kind: FootballKind, id: string, club = 'kivora'): string[] {
  // A stadium's picture also shows turf, ball and discs, so it depends on their images too. For a
  // disc `jade` without a club, the result is `disc/jade` and `club/kivora`.
  if (kind === 'stadium') return [`stadium/${id}`, 'pitch/turf', 'ball/classic', 'disc/classic', 'club/kivora']
  return kind === 'disc' ? [`disc/${id}`, `club/${club}`] : [`${kind}/${id}`]
}

/** A glow on the floor below an item. */
export function drawPedestal(
  canvas: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  palette: FootballPalette,
  lite: boolean,
): void {
  const middle = { x: 0, y: 0 }
  canvas.save()
  canvas.translate(x, y)
  // Flattens the circles below into ellipses: a radius of 100 gives a glow 200 wide and 60 high.
  // The gradients are flattened with them because they are created in the same coordinates.
  canvas.scale(1, 0.3)
  const glow = radialGradient(canvas, middle, 0, middle, radius, [
    [0, withAlpha(palette.brand, lite ? 0.22 : 0.3)],
    [0.55, withAlpha(palette.brand, 0.12)],
    [1, withAlpha(palette.brand, 0)],
  ])
  fillCircle(canvas, 0, 0, radius, glow)
  if (!lite) {
    const core = radialGradient(canvas, middle, 0, middle, 0.52 * radius, [
      [0, 'rgba(0,0,0,0.34)'],
      [1, 'transparent'],
    ])
    fillCircle(canvas, 0, 0, 0.52 * radius, core)
  }
  canvas.restore()
}

function drawMatch(
  canvas: CanvasRenderingContext2D,
  stadium: string,
  width: number,
  height: number,
  palette: FootballPalette,
  lite: boolean,
  thumb?: boolean,
): void {
  const view = fitView(width, height, 'wide', { side: 0.26, end: 0.34 })
  const kit = { stadium, ball: 'classic', discA: 'classic', discB: 'classic', clubA: 'kivora', clubB: 'kivora', thumb }
  // With no turn, clock, flash or drag, `drawFrame` leaves out those layers and draws just the
  // discs, without highlight, and the ball.
  const nobody = { turn: null, mySide: null, drag: null, flash: 0, flashSide: null, clock: null, pulse: 0 }
  drawPitch(canvas, width, height, view, kit, palette, lite)
  drawFrame(canvas, view, kit, palette, { at: KICKOFF, ballRoll: 0, ...nobody, lite })
}

/** Draws an item of the football shop. */
export function drawKitArt(
  canvas: CanvasRenderingContext2D,
  kind: FootballKind,
  id: string,
  width: number,
  height: number,
  palette: FootballPalette,
  lite: boolean,
  { stage = false, club = 'kivora', thumb }: KitArtOptions = {},
): void {
  canvas.clearRect(0, 0, width, height)
  if (kind === 'stadium') return void drawMatch(canvas, id, width, height, palette, lite, thumb)
  const x = width / 2
  // On a stage the item is smaller and higher, to leave room for the glow. On 200 by 200 its
  // radius is 60 and its centre is at 88, with a disc's glow centred at about 152.
  const y = (stage ? 0.44 : 0.5) * height
  const r = Math.min(width, height) * (stage ? 0.3 : 0.34)
  if (stage) drawPedestal(canvas, x, y + r * (kind === 'club' ? 1.2 : 1.06), 1.15 * r, palette, lite)
  if (kind === 'disc') drawDisc(canvas, x, y, r, 'a', id, club, palette, lite)
  else if (kind === 'ball') drawBall(canvas, x, y, r, id, 0, palette, lite)
  else drawCrest(canvas, palette, id, x, y, 1.15 * r)
}

/** Draws a disc skin in the colours of both sides. */
export function drawDiscStrip(
  canvas: CanvasRenderingContext2D,
  width: number,
  height: number,
  skin: string,
  club: string,
  palette: FootballPalette,
  lite: boolean,
): void {
  canvas.clearRect(0, 0, width, height)
  // The centres are 2.6 radii apart, so three discs span 7.2 radii. Dividing the width by 8.2
  // leaves at least half a radius free on both sides.
  const r = Math.min(width / 8.2, 0.42 * height)
  for (const [place, side] of (['a', 'b', 'a'] as const).entries())
    drawDisc(canvas, width / 2 + (place - 1) * 2.6 * r, height / 2, r, side, skin, club, palette, lite)
}
