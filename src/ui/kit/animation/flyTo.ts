import { prefersReducedMotion } from '#/core/device/mediaQueries'
import { EASE_KV } from './transitions'

/** If the browser doesn't report the end of a flight, it counts as landed this long after its planned end. */
const GRACE_MS = 240

interface FlightOptions {
  /** In ms. */
  duration?: number
  /** Called once, when the copy has arrived. */
  onLand?: () => void
}

/**
 * Moves a copy of an element from its position to another element. `fill` draws the copy. The promise resolves when the flight has ended,
 * and at once if there is none, as with reduced motion.
 */
export function flyTo(
  from: Element | null | undefined,
  to: Element | null | undefined,
  fillCopy: (copy: HTMLElement) => void,
  { duration = 340, onLand }: FlightOptions = {},
): Promise<void> {
  if (prefersReducedMotion() || !from || !to || !('animate' in to)) return Promise.resolve()
  const start = from.getBoundingClientRect()
  const end = to.getBoundingClientRect()
  const x = start.left - end.left
  const y = start.top - end.top
  if (!start.width || !start.height || !end.width || !end.height || Math.hypot(x, y) < 6) return Promise.resolve()

  const copy = document.createElement('div')
  copy.setAttribute('aria-hidden', 'true')
  copy.style.cssText = `position:fixed;left:${end.left}px;top:${end.top}px;width:${end.width}px;height:${end.height}px;z-index:120;pointer-events:none;transform-origin:0 0`
  fillCopy(copy)
  document.body.append(copy)

  return new Promise((resolve) => {
    const flight = copy.animate(
      [
        { transform: `translate(${x}px, ${y}px) scale(${start.width / end.width})`, opacity: 0.85 },
        { transform: 'none', opacity: 1 },
      ],
      { duration, easing: `cubic-bezier(${EASE_KV.join()})`, fill: 'both' },
    )
    const finishFlight = () => {
      clearTimeout(late)
      flight.onfinish = flight.oncancel = null
      try {
        onLand?.()
      } finally {
        copy.remove()
        resolve()
      }
    }
    const late = setTimeout(finishFlight, duration + GRACE_MS)
    flight.onfinish = flight.oncancel = finishFlight
  })
}
