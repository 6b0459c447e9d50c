/** The distance from the start of a scroller's content to an element, in px. Running animations don't change it. */
export function topWithin(scroller: HTMLElement, element: HTMLElement): number {
  let top = element.offsetTop
  for (let box = element.offsetParent; box instanceof HTMLElement && box !== scroller; box = box.offsetParent)
    top += box.offsetTop + box.clientTop
  return top
}
