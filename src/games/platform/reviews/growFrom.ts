import { EASE_KV } from '#/ui/kit/animation/transitions'

/** Animates a card growing out of a small element on the screen, or shrinking back into it. */
export function growFrom(card: Element, small: Element, way: 'out' | 'back', still: boolean): Promise<unknown> {
  const to = card.getBoundingClientRect()
  const from = small.getBoundingClientRect()
  const x = from.left + from.width / 2 - to.left - to.width / 2
  const y = from.top + from.height / 2 - to.top - to.height / 2
  const away = {
    transform: still ? 'none' : `translate(${x}px, ${y}px) scale(${from.width / to.width}, ${from.height / to.height})`,
    opacity: 0,
  }
  const here = { transform: 'none', opacity: 1 }
  return card.animate(way === 'out' ? [away, { opacity: 1, offset: 0.4 }, here] : [here, away], {
    duration: way === 'out' ? 360 : 220,
    easing: `cubic-bezier(${EASE_KV})`,
    fill: way === 'back' ? 'forwards' : 'none',
  }).finished
}
