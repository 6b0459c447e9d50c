/** The nearest ancestor that scrolls vertically. */
export function scrollParent(element: HTMLElement): HTMLElement {
  // Skips the body: if nothing else scrolls, the document element is the answer.
  for (let parent = element.parentElement; parent; parent = parent.parentElement)
    if (parent !== document.body && /auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent
  return document.documentElement
}
