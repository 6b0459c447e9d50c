/*
 * Measures the cost of drawing the moving layer and the static pitch with shared inputs. The
 * canvas, view, kit, palette and scene are built once on load, so the timed functions contain
 * drawing and not the setup.
 */
import { bench } from 'vitest'
import { kickoffWorld } from '../rules/world'
import { drawFrame, type FrameScene } from './drawFrame'
import { drawPitch } from './drawPitch'
import { footballPalette } from './palette'
import { fitView } from './pitchView'

const [width, height] = [412, 800]
/**
 * The backing store is 824 by 1600 pixels, and the scale by 2 lets the drawing code keep working
 * in units of 412 by 800.
 */
const canvas = Object.assign(document.createElement('canvas'), { width: 2 * width, height: 2 * height }).getContext('2d', { alpha: false })!
canvas.scale(2, 2)
const view = fitView(width, height)
const kit = { stadium: 'home', ball: 'classic', discA: 'classic', discB: 'classic', clubA: 'kivora', clubB: 'paris' }
const scene: FrameScene = {
  at: kickoffWorld().bodies.map(({ at }) => at),
  ballRoll: 0.3,
  turn: 'a',
  mySide: 'a',
  flash: 0,
  flashSide: null,
  pulse: 0.5,
  clock: { side: 'a', seconds: 9, frac: 0.6 },
  lite: false,
  drag: null,
}
const palette = footballPalette()

/** Reads a pixel, because the browser postpones drawing until the result is needed. */
const painted = (draw: () => void) => () => {
  draw()
  canvas.getImageData(0, 0, 1, 1)
}

bench(
  'a frame of play',
  painted(() => drawFrame(canvas, view, kit, palette, scene)),
)
// Disc 3 belongs to side a, whose turn it is. A pull of 0.8 gives 11 dots in the aim.
bench('a frame while the user aims', () =>
  drawFrame(canvas, view, kit, palette, { ...scene, drag: { disc: 3, to: { x: 0.4, y: 0.3 }, pull: 0.8 } }),
)
bench(
  'the pitch in the background',
  painted(() => drawPitch(canvas, width, height, view, kit, palette, false)),
)
