import { onceDrawn } from '#/lib/onceDrawn'
import type { LiveMap } from './mapKeeper'
import { onceFree } from './onceFree'

/**
 * The map draws no frame while something else needs them all. What has come meanwhile is drawn afterwards. What is new to it,
 * such as tiles, has taken time already: the page's next frame is without the map, which follows.
 */
export function drawAfter(map: LiveMap, busy: () => boolean): () => void {
  const draw = map.triggerRepaint
  let drawing = false
  let callOff: (() => void) | null = null
  const wait = (start: (run: () => void) => () => void, then: () => void) => {
    callOff ??= start(() => {
      callOff = null
      then()
    })
  }
  const free = (run: () => void) => onceFree(busy, run)
  const onRender = () => {
    drawing = true
    queueMicrotask(() => {
      drawing = false
    })
  }
  map.on('render', onRender)
  map.triggerRepaint = () => {
    if (busy()) wait(free, () => map.triggerRepaint())
    // A frame asks for the next one while something moves.
    else if (drawing) draw.call(map)
    else wait(onceDrawn, () => (busy() ? map.triggerRepaint() : draw.call(map)))
  }
  return () => {
    callOff?.()
    map.off('render', onRender)
    map.triggerRepaint = draw
  }
}
