/*
 * Draws one frame of a match from a scene snapshot, without keeping anything between calls.
 * Positions come in pitch units; `toScreen` and the view's scale `s` turn them into canvas units.
 * The layers go from back to front: frame of the current turn, clock, goal flash, aim, discs,
 * ball. The helpers change fonts, line caps and colours freely, because `drawFrame` saves the
 * canvas state first and restores it at the end.
 */
import { localizeDigits } from '#/core/i18n/format'
import { FIELD, PITCH, type Point } from '../rules/pitch'
import { BALL, BALL_RADIUS, DISC_RADIUS, type FootballSide } from '../rules/world'
import type { Drag } from './aim'
import { fillCircle, growRect, radialGradient, roundRect, strokeCircle, tracePolygon } from './brush'
import { discPainter, drawBall } from './drawDisc'
import type { PitchKit } from './drawPitch'
import { type FootballPalette, withAlpha } from './palette'
import { type PitchView, screenRect, toScreen } from './pitchView'

/** The clock of a turn. */
export interface ClockState {
  side: FootballSide
  /** Seconds left, rounded up. */
  seconds: number
  /** The remaining fraction of the turn. */
  frac: number
}

/** The content of one frame. */
export interface FrameScene {
  /** The eleven bodies, in pitch units. */
  at: readonly Point[]
  ballRoll: number
  turn: FootballSide | null
  mySide: FootballSide | null
  drag: Drag | null
  /** The remaining flash after a goal, from 1 to 0, and the side that has scored. */
  flash: number
  flashSide: FootballSide | null
  /** Phase from 0 to 1 of the slow pulse around discs that the user can shoot. */
  pulse: number
  clock: ClockState | null
  lite: boolean
}

const colorOf = (side: FootballSide, { blue, red }: FootballPalette): string => (side === 'a' ? blue : red)

function drawClock(canvas: CanvasRenderingContext2D, view: PitchView, { side, seconds }: ClockState, palette: FootballPalette): void {
  // The number stands 0.42 pitch units from the end of the side whose turn is running, halfway
  // across the pitch.
  const { x, y } = toScreen(view, side === 'a' ? 0.42 : PITCH.w - 0.42, PITCH.h / 2)
  const size = Math.round(0.3 * view.s)
  // From 3 seconds on, the number turns red and about twice as opaque.
  const last = seconds <= 3
  canvas.font = `900 ${size}px ui-sans-serif, system-ui, sans-serif`
  canvas.textAlign = 'center'
  canvas.textBaseline = 'middle'
  canvas.globalAlpha = last ? 0.45 : 0.22
  canvas.fillStyle = last ? palette.red : palette.ballWhite
  canvas.fillText(localizeDigits(String(seconds)), x, y + 0.06 * size)
  canvas.globalAlpha = 1
}

/** Shows the strength and direction of the shot. */
function drawAim(
  canvas: CanvasRenderingContext2D,
  disc: Point,
  finger: Point,
  pull: number,
  r: number,
  palette: FootballPalette,
  lite: boolean,
): void {
  // A pull of 0.3 has the aim colour, 0.45 is already gold, and 0.8 is already red.
  const color = pull < 0.45 ? palette.aim : pull < 0.8 ? palette.gold : palette.red
  if (!lite) {
    canvas.globalAlpha = 0.35 + 0.3 * pull
    const glow = radialGradient(canvas, disc, 0.9 * r, disc, 2.7 * r, [
      [0, color],
      [1, withAlpha(color, 0)],
    ])
    fillCircle(canvas, disc.x, disc.y, 2.7 * r, glow)
  }
  const length = Math.hypot(disc.x - finger.x, disc.y - finger.y)
  // A finger exactly on the disc has no direction, and dividing by a length of 0 would give NaN
  // coordinates. Such a drag shows at most the glow.
  if (pull > 0.02 && length > 0) {
    // The unit vector points from the finger to the disc, so the shot is shown opposite to the
    // drag. With the disc at (100, 50) and the finger at (60, 50) it is (1, 0), and the dots run
    // to the right.
    const ux = (disc.x - finger.x) / length
    const uy = (disc.y - finger.y) / length
    // `along` moves in the direction of the shot and `aside` at a right angle to it, both in
    // canvas units.
    const pointBeside = (from: Point, along: number, aside: number): Point => ({
      x: from.x + ux * along - uy * aside,
      y: from.y + uy * along + ux * aside,
    })

    canvas.fillStyle = canvas.strokeStyle = color
    canvas.globalAlpha = 0.3
    // A band from the disc to the finger, narrowing from 0.95 to 0.3 radii on either side of its
    // axis.
    tracePolygon(canvas, [
      pointBeside(disc, 0, 0.95 * r),
      pointBeside(disc, 0, -0.95 * r),
      pointBeside(finger, 0, -0.3 * r),
      pointBeside(finger, 0, 0.3 * r),
    ])
    canvas.fill()
    canvas.globalAlpha = 0.5
    fillCircle(canvas, finger.x, finger.y, 0.45 * r)
    canvas.globalAlpha = 1
    strokeCircle(canvas, finger.x, finger.y, 0.45 * r, Math.max(1.5, 0.1 * r), color)

    canvas.lineCap = 'round'
    canvas.globalAlpha = 0.9
    strokeCircle(canvas, disc.x, disc.y, 1.35 * r, Math.max(2, 0.14 * r), color)
    canvas.beginPath()
    // The gauge starts at the top and runs clockwise. A pull of 0.5 ends at 0.5π, the bottom, and
    // a pull of 1 closes the circle at 1.5π.
    canvas.arc(disc.x, disc.y, 1.8 * r, -Math.PI / 2, (2 * pull - 0.5) * Math.PI)
    canvas.stroke()

    // From 4 dots up to 13 at full pull. They fade with distance, and the last one keeps an
    // opacity of 0.4.
    const dots = 4 + Math.round(9 * pull)
    for (let k = 1; k <= dots; k++) {
      const { x, y } = pointBeside(disc, (1.9 + 0.6 * k) * r, 0)
      canvas.globalAlpha = 1 - (0.6 * k) / dots
      fillCircle(canvas, x, y, Math.max(1.5, 0.13 * r))
    }
    // The arrowhead's base takes the place that the next dot would have, so it moves away as the
    // pull grows.
    const head = (1.9 + 0.6 * (dots + 1)) * r
    canvas.globalAlpha = 0.85
    tracePolygon(canvas, [pointBeside(disc, head + 0.6 * r, 0), pointBeside(disc, head, 0.33 * r), pointBeside(disc, head, -0.33 * r)])
    canvas.fill()
  }
  canvas.globalAlpha = 1
}

/** Draws everything that moves, on top of the static pitch. */
export function drawFrame(
  canvas: CanvasRenderingContext2D,
  view: PitchView,
  kit: PitchKit,
  palette: FootballPalette,
  scene: FrameScene,
): void {
  const { s } = view
  const { at, turn, mySide, drag, flash, flashSide, pulse, clock, lite } = scene
  const field = screenRect(view, FIELD.x0, FIELD.y0, FIELD.x1, FIELD.y1)
  const r = DISC_RADIUS * s
  canvas.save()
  if (turn) {
    // The frame pulses between 0.55 and 0.95 on the user's own turn and stays at 0.5 on the other
    // side's.
    canvas.globalAlpha = turn === mySide ? 0.55 + 0.4 * pulse : 0.5
    canvas.strokeStyle = colorOf(turn, palette)
    canvas.lineWidth = Math.max(2, 0.012 * s)
    roundRect(canvas, growRect(field, 0.014 * s), 0.03 * s)
    canvas.stroke()
    canvas.globalAlpha = 1
  }
  if (clock && clock.seconds > 0) drawClock(canvas, view, clock, palette)
  if (flash > 0 && flashSide) {
    canvas.globalAlpha = 0.35 * flash
    canvas.fillStyle = colorOf(flashSide, palette)
    canvas.fillRect(field.x, field.y, field.w, field.h)
    canvas.globalAlpha = 1
  }
  if (drag) {
    const disc = at[drag.disc]!
    // Drawn before the discs, so that they cover the wide end of the band.
    drawAim(canvas, toScreen(view, disc.x, disc.y), toScreen(view, drag.to.x, drag.to.y), drag.pull, r, palette, lite)
  }
  // One painter per side is prepared for the frame and then used for all discs of that side.
  const paint = {
    a: discPainter(canvas, r, 'a', kit.discA, kit.clubA, palette, lite),
    b: discPainter(canvas, r, 'b', kit.discB, kit.clubB, palette, lite),
  }
  // The order of `at` matters: indexes 0 to 4 are side a, the following ones side b, and the ball
  // is at `BALL`.
  for (let disc = 0; disc < BALL; disc++) {
    const side = disc < 5 ? 'a' : 'b'
    const { x, y } = toScreen(view, at[disc]!.x, at[disc]!.y)
    const isDragged = drag?.disc === disc
    // During a drag no disc waits, so only the dragged one is highlighted, at full strength.
    // Otherwise the user's discs pulse between 0.5 and 1 on their own turn.
    const waits = !drag && side === turn && side === mySide
    const highlight = isDragged ? 1 : waits ? 0.5 + 0.5 * pulse : 0
    paint[side](x, y, highlight, isDragged)
  }
  // The ball comes last and therefore stays visible where it overlaps a disc.
  const ball = toScreen(view, at[BALL]!.x, at[BALL]!.y)
  drawBall(canvas, ball.x, ball.y, BALL_RADIUS * s, kit.ball, scene.ballRoll, palette, lite)
  canvas.restore()
}
