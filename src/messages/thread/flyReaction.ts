import { clamp } from '#/lib/clamp'
import { reactionsAnimate } from '#/ui/kit/pictures/lottieFiles'
import { reactionById, reactionImage } from './reactionCatalogue'

const FLIGHT_MS = 300
const RECENT_MS = 500

const flown = new Map<string, { at: number; reaction: string }>()

/** The reaction that is flying to a message. Its chip appears when it has arrived. */
export function recentFlight(messageId: string): string | null {
  const flight = flown.get(messageId)
  if (flight && performance.now() - flight.at <= RECENT_MS) return flight.reaction
  flown.delete(messageId)
  return null
}

/** Where the reaction lands: on its chip, or where the chip will be if it isn't rendered yet. */
function landingPlace(messageId: string, reaction: string, bubble: DOMRect): { x: number; y: number; size: number } {
  const chip = document.querySelector(`[data-mid="${CSS.escape(messageId)}"] [data-react="${reaction}"] img`)?.getBoundingClientRect()
  if (chip?.width) return { x: chip.x, y: chip.y, size: chip.width }
  return { x: bubble.x + bubble.width / 2 - 9, y: bubble.bottom - 18, size: 18 }
}

/** Animates a reaction from the menu to its message. */
export function flyReaction(reaction: string, from: DOMRect, bubble: DOMRect, messageId: string): void {
  if (!reactionsAnimate() || !reactionById(reaction)) return
  const face = Object.assign(new Image(), { src: reactionImage(reaction), alt: '' })
  face.style.cssText = `position:fixed;left:${from.x}px;top:${from.y}px;width:${from.width}px;height:${from.height}px;z-index:90;pointer-events:none;transform-origin:0 0;will-change:transform`
  document.body.append(face)
  const start = performance.now()
  flown.set(messageId, { at: start, reaction })

  const drawFrame = (now: number) => {
    const part = clamp((now - start) / FLIGHT_MS, 0, 1)
    const way = 1 - (1 - part) ** 5
    const { x, y, size } = landingPlace(messageId, reaction, bubble)
    const [dx, dy] = [x - from.x, y - from.y]
    // Like a throw: up first, then down onto the message.
    const bend = 2 * (1 - way) * way
    const [left, top] = [bend * 0.35 * dx + way * way * dx, bend * (0.25 * dy - 36) + way * way * dy]
    face.style.transform = `translate(${left}px, ${top}px) scale(${1 + (size / from.width - 1) * way})`
    if (part < 1) requestAnimationFrame(drawFrame)
    else face.remove()
  }
  requestAnimationFrame(drawFrame)
}
