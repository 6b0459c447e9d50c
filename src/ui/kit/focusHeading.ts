/**
 * Focuses the heading of a new page or question, so that screen readers announce it and the keyboard continues from there. Returns false if
 * there is no heading.
 */
export function focusHeading(page: Element): boolean {
  const heading = page.querySelector<HTMLElement>('h1')
  if (!heading) return false
  heading.tabIndex = -1
  heading.focus({ preventScroll: true })
  return true
}
