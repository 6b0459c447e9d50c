/**
 * Focuses the heading of a new page or question, so that screen readers announce it and the keyboard continues from there. Returns false if
 * there is no heading.
 */
export function focusHeading(page: Element): boolean {
  // A hidden heading can't take the focus.
  for (const heading of page.querySelectorAll<HTMLElement>('h1')) {
    heading.tabIndex = -1
    heading.focus({ preventScroll: true })
    if (document.activeElement === heading) return true
  }
  return false
}
