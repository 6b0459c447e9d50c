import { EASE_KV, T } from './motion'

/** How an element looks while it isn't there yet, or no more. */
export const BELOW = { transform: 'translateY(100%)' }
export const CLEAR = { opacity: '0' }
type Away = typeof BELOW | typeof CLEAR

const easing = `cubic-bezier(${EASE_KV})`
const MS = { in: T.overlay.duration * 1000, out: T.swap.duration * 1000 }

/**
 * Brings an element to its place, or takes it away from there, also in the middle of the other movement. It begins with the first
 * frame that shows it: a slow phone, busy with what is in it, skips nothing of the way.
 */
export function comeAndGo(element: Element, away: Away, way: keyof typeof MS): Promise<unknown> {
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
