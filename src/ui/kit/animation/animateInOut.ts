import { EASE_KV, T } from './transitions'

/** The style of an element before it enters and after it has left. */
export const BELOW = { transform: 'translateY(100%)' }
export const CLEAR = { opacity: '0' }
type Away = typeof BELOW | typeof CLEAR

const easing = `cubic-bezier(${EASE_KV})`
const MS = { in: T.overlay.duration * 1000, out: T.swap.duration * 1000 }

/**
 * Animates an element in or out, even in the middle of the opposite animation. It starts with the first visible frame, so that a slow phone
 * that is busy with the element's content skips nothing.
 */
export function animateInOut(element: Element, away: Away, way: keyof typeof MS): Promise<unknown> {
  const under = element.getAnimations()
  const [property] = Object.keys(away) as [keyof CSSStyleDeclaration & string]
  const here = under.length ? { [property]: getComputedStyle(element)[property] as string } : way === 'in' ? away : {}
  const moving = element.animate(way === 'in' ? [here, {}] : [here, away], {
    duration: MS[way],
    easing,
    fill: way === 'out' ? 'forwards' : 'none',
  })
  for (const before of under) before.cancel()
  return moving.finished
}
