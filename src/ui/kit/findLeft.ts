import { currentEntry } from '#/core/device/screenHistory'

interface Left {
  /** Where the page is still the same, it has it. One that was drawn anew has another that says the same, or stands in the same place. */
  element: WeakRef<Element>
  sign: string
  place: number
}

/** What had the focus last on each layer of the history, apart from what lay over its page. */
const left = new Map<number, Left>()
const REACHABLE = 'a[href], button, [tabindex]'
const reachableIn = (page: Element) =>
  [...page.querySelectorAll<HTMLElement>(REACHABLE)].filter((one) => !one.closest('[data-layer], [role=dialog]'))

const signOf = (element: Element) =>
  [element.tagName, element.getAttribute('href'), element.getAttribute('aria-label') ?? element.textContent].join(' ')

function remember({ target }: FocusEvent): void {
  if (!(target instanceof HTMLElement) || !target.matches(REACHABLE)) return
  const page = target.closest('[data-page]')
  const place = page ? reachableIn(page).indexOf(target) : -1
  if (place >= 0) left.set(currentEntry().layer, { element: new WeakRef(target), sign: signOf(target), place })
}
if (typeof document !== 'undefined') document.addEventListener('focusin', remember)

const pageInFront = () => [...document.querySelectorAll('[data-page]')].findLast((page) => !page.closest('[inert]'))

/** Where somebody was who comes back to a page, from another one or from what lay over it. */
export function findLeft(page = pageInFront()): HTMLElement | undefined {
  const before = left.get(currentEntry().layer)
  if (!before || !page) return undefined
  const all = reachableIn(page)
  const same = all.find((one) => one === before.element.deref())
  if (same) return same
  // Each post has a button that says the same: theirs is the nearest one.
  const away = (one: HTMLElement) => Math.abs(all.indexOf(one) - before.place)
  const alike = all.filter((one) => signOf(one) === before.sign).sort((a, b) => away(a) - away(b))
  return alike[0] ?? all[before.place]
}

/** For a page that is new there. */
export const forgetLeft = (): void => void left.delete(currentEntry().layer)
