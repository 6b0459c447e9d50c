import { INERT } from '#/core/device/outOfReach'
import { currentEntry } from './screenHistory'

interface Left {
  /**
   * The focused element, if the page still contains it. If the page was rendered anew, an element with the same label or position replaces
   * it.
   */
  element: WeakRef<Element>
  sign: string
  place: number
}

/** The last focused element for each layer of the history. Elements in sheets and dialogs over the page don't count. */
const focusByLayer = new Map<number, Left>()
const REACHABLE = 'a[href], button, [tabindex]'
const reachableIn = (page: Element) =>
  [...page.querySelectorAll<HTMLElement>(REACHABLE)].filter((element) => !element.closest('[data-layer], [role=dialog]'))

const signOf = (element: Element) =>
  [element.tagName, element.getAttribute('href'), element.getAttribute('aria-label') ?? element.textContent].join(' ')

function rememberFocus({ target }: FocusEvent): void {
  if (!(target instanceof HTMLElement) || !target.matches(REACHABLE)) return
  const page = target.closest('[data-page]')
  const place = page ? reachableIn(page).indexOf(target) : -1
  if (place >= 0) focusByLayer.set(currentEntry().layer, { element: new WeakRef(target), sign: signOf(target), place })
}
if (typeof document !== 'undefined') document.addEventListener('focusin', rememberFocus)

const pageInFront = () => [...document.querySelectorAll('[data-page]')].findLast((page) => !page.closest(INERT))

/** The element to focus when the user returns to a page, from another page or from a sheet over it. */
export function findLastFocused(page = pageInFront()): HTMLElement | undefined {
  const before = focusByLayer.get(currentEntry().layer)
  if (!before || !page) return undefined
  const all = reachableIn(page)
  const same = all.find((element) => element === before.element.deref())
  if (same) return same
  // Each post has a button with the same label. The nearest one is the right one.
  const distanceFromLast = (element: HTMLElement) => Math.abs(all.indexOf(element) - before.place)
  const alike = all.filter((element) => signOf(element) === before.sign).sort((a, b) => distanceFromLast(a) - distanceFromLast(b))
  return alike[0] ?? all[before.place]
}

/** For a new page on the same layer. */
export const forgetLastFocused = (): void => void focusByLayer.delete(currentEntry().layer)
