import { currentEntry } from '#/core/device/screenHistory'

/** What had the focus last on each layer of the history: where somebody returns to. Its page may be drawn anew by then. */
const left = new Map<number, string>()
const REACHABLE = 'a[href], button, [tabindex]'

const signOf = (element: Element) =>
  [element.tagName, element.getAttribute('href'), element.getAttribute('aria-label') ?? element.textContent].join(' ')

document.addEventListener('focusin', ({ target }) => {
  if (target instanceof Element && target.matches(REACHABLE)) left.set(currentEntry().layer, signOf(target))
})

/**
 * A page has come to the front. The focus goes to its heading, and a screen reader tells where one is; whoever comes back is where they
 * were. Somebody who writes already isn't interrupted, and nobody is asked at the start.
 */
export function arrive(page: Element, isBack: boolean): void {
  const { layer } = currentEntry()
  const now = document.activeElement
  if (page.contains(now) || now?.closest('[role=dialog]')) return
  const sign = isBack && left.get(layer)
  const before = sign && [...page.querySelectorAll<HTMLElement>(REACHABLE)].find((element) => signOf(element) === sign)
  const heading = layer > 0 && page.querySelector<HTMLElement>('h1')
  const to = before || heading || (layer > 0 && page.querySelector<HTMLElement>('button'))
  if (!to) return
  if (to === heading) to.tabIndex = -1
  to.focus({ preventScroll: true })
}
