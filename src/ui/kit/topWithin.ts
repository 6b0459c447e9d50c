/** How far below the start of a scroller's content an element lies, once whatever moves it has come to rest. In px. */
export function topWithin(scroller: HTMLElement, element: HTMLElement): number {
  let top = element.offsetTop
  for (let box = element.offsetParent; box instanceof HTMLElement && box !== scroller; box = box.offsetParent)
    top += box.offsetTop + box.clientTop
  return top
}
