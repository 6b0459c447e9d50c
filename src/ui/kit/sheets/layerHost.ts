/** Whether the element clips, moves, dims or covers full-screen layers inside it. */
function isConfining(element: Element): boolean {
  const style = getComputedStyle(element)
  return (
    // A scrolling element gets its faded edges only when its content grows.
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
 * The nearest ancestor in which a full-screen layer is completely visible. The nearest one keeps the layer a part of its screen: a screen
 * that opens over it covers the layer too, and a hidden screen hides it.
 */
export function layerHost(from: Element): Element {
  let host = from.parentElement!
  for (let element = host; element !== document.body && element.parentElement; element = element.parentElement) {
    const isScreen = getComputedStyle(element).position === 'fixed' && element.clientHeight >= innerHeight * 0.9
    if (isScreen) break
    if (isConfining(element)) host = element.parentElement
  }
  return host
}
