/** A new page or question has come: a screen reader tells which, and the keyboard goes on from there. False where it has no heading. */
export function focusHeading(page: Element): boolean {
  const heading = page.querySelector<HTMLElement>('h1')
  if (!heading) return false
  heading.tabIndex = -1
  heading.focus({ preventScroll: true })
  return true
}
