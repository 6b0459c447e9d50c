import type { LudoCell } from '../rules/ludoGrid'
import { type LudoMotion, STEP_MS } from './ludoMotion'
import { turnPoint } from './placePawns'

/** Time between a capture and the pawn's return to its yard. */
const GONE_MS = 300
const DROP_MS = 380

const UP = 'cubic-bezier(0.2, 0.6, 0.5, 1)'
const DOWN = 'cubic-bezier(0.5, 0, 0.8, 0.4)'

/** Time in ms until the pawns are captured, which is when the moving pawn lands. */
export const captureDelay = ({ walk }: LudoMotion): number => (walk ? (walk.cells.length - 1) * STEP_MS : 0)

/**
 * Animates pawns from their old to their new places. Uses only transforms in px, which run on the compositor. `cell`: width of a field in
 * px. `onLanding`: called when the moving pawn has arrived. Returns a function that stops the animations and leaves the pawns at their new
 * places.
 */
export function animatePawns(layer: HTMLElement, cell: number, motion: LudoMotion, spin: number, onLanding: () => void): () => void {
  const started: Animation[] = []
  const startAnimation = (element: Element, frames: Keyframe[], duration: number) => started.push(element.animate(frames, duration))
  const findPawn = (key: string) => {
    const button = layer.querySelector<HTMLElement>(`[data-pawn="${key}"]`)
    return button && { button, art: button.querySelector('.pawn-art')!, shade: button.querySelector('.pawn-shade')! }
  }
  const positionAt = ([column, row]: LudoCell): Keyframe => {
    const [u, v] = turnPoint([(column + 0.5) / 15, (row + 0.5) / 15], spin)
    return { translate: `${(u * 15 - 0.5) * cell}px ${(v * 15 - 0.5) * cell}px` }
  }
  const liftKeyframe = (height: number, scale = '1 1', easing?: string): Keyframe => ({
    transform: `translateY(${-height * cell}px) scale(${scale.replace(' ', ',')})`,
    ...(easing && { easing }),
  })

  const { walk, taken, entered } = motion
  const walker = walk && findPawn(walk.key)
  if (walker) {
    const steps = walk.cells.length - 1
    const whole = steps * STEP_MS
    walker.button.dataset.walks = ''
    startAnimation(walker.button, walk.cells.map(positionAt), whole)
    const hops = Array.from({ length: steps }, () => [liftKeyframe(0, '1.06 0.92', UP), liftKeyframe(0.62, '0.97 1.05', DOWN)]).flat()
    startAnimation(walker.art, [...hops, liftKeyframe(0, '1.06 0.92')], whole)
    startAnimation(walker.shade, [...hops.map((_, k) => ({ scale: k % 2 ? '0.72' : '1' })), { scale: '1' }], whole)
    started[0]!.onfinish = () => {
      delete walker.button.dataset.walks
      onLanding()
      startAnimation(walker.art, [liftKeyframe(0, '1.16 0.82', UP), liftKeyframe(0.1, '0.96 1.06', DOWN), liftKeyframe(0)], 260)
    }
  }

  const dropPawn = (art: Element) =>
    startAnimation(
      art,
      [
        { ...liftKeyframe(2.2, '0.9 1.1', DOWN), opacity: 0 },
        { ...liftKeyframe(0, '1.18 0.8', UP), opacity: 1, offset: 0.55 },
        liftKeyframe(0.22),
        liftKeyframe(0),
      ],
      DROP_MS,
    )
  for (const key of entered) {
    const pawn = findPawn(key)
    if (pawn) dropPawn(pawn.art)
  }

  const hit = captureDelay(motion)
  for (const { key, cell: stood } of taken) {
    const pawn = findPawn(key)
    if (!pawn) continue
    const stay = hit + GONE_MS
    startAnimation(pawn.button, [positionAt(stood), positionAt(stood)], stay)
    const gone = { offset: hit / stay, opacity: 1 }
    const fade = [{ opacity: 1, offset: 0 }, gone, { opacity: 0, offset: Math.min(1, (hit + 40) / stay) }, { opacity: 0, offset: 1 }]
    startAnimation(pawn.shade, fade, stay)
    startAnimation(pawn.art, fade, stay)
    started.at(-1)!.onfinish = () => dropPawn(pawn.art)
  }

  return () => {
    if (walker) delete walker.button.dataset.walks
    for (const animation of started) {
      animation.onfinish = null
      animation.cancel()
    }
  }
}
