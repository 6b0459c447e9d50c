/** Does the element cut, move, dim or cover the full-screen layers inside it? */
function confines(element: Element): boolean {
  const style = getComputedStyle(element)
  return (
    // A scroller has no soft edges until its content grows.
    element.classList.contains('is-fading') ||
    [
      style.transform,
      style.translate,
      style.scale,
      style.rotate,
      style.filter,
      style.backdropFilter,
      style.maskImage,
      style.perspective,
    ].some((value) => value && value !== 'none') ||
    /transform|filter|perspective/.test(style.willChange) ||
    /paint|layout|strict|content/.test(style.contain) ||
    style.opacity !== '1' ||
    style.isolation === 'isolate' ||
    (style.position !== 'static' && style.zIndex !== 'auto')
  )
}

/**
 * The element in which a full-screen layer is whole. It is as near as can be, so that the layer stays a part of its
 * screen: a screen that comes over it covers it, and one that is hidden takes it along.
 */
export function layerHost(from: Element): Element {
  let host = from.parentElement!
  for (let element = host; element !== document.body && element.parentElement; element = element.parentElement) {
    const isScreen = getComputedStyle(element).position === 'fixed' && element.clientHeight >= innerHeight * 0.9
    if (isScreen) break
    if (confines(element)) host = element.parentElement
  }
  return host
}
