import { afterPaint } from '#/lib/afterPaint'
import type { LiveMap } from './mapKeeper'
import { runWhenFree } from './runWhenFree'

/**
 * Delays the map's frames while an animation needs the time, and draws the changes afterwards. New content, such as tiles, has already
 * taken time in the current frame, so the map draws it only after the page's next frame.
 */
export function deferRepaints(map: LiveMap, busy: () => boolean): () => void {
  const draw = map.triggerRepaint
  let drawing = false
  let cancel: (() => void) | null = null
  const scheduleOnce = (start: (run: () => void) => () => void, then: () => void) => {
    cancel ??= start(() => {
      cancel = null
      then()
    })
  }
  const whenFree = (run: () => void) => runWhenFree(busy, run)
  const onRender = () => {
    drawing = true
    queueMicrotask(() => {
      drawing = false
    })
  }
  map.on('render', onRender)
  map.triggerRepaint = () => {
    if (busy()) scheduleOnce(whenFree, () => map.triggerRepaint())
    // During a movement, each frame requests the next one.
    else if (drawing) draw.call(map)
    else scheduleOnce(afterPaint, () => (busy() ? map.triggerRepaint() : draw.call(map)))
  }
  return () => {
    cancel?.()
    map.off('render', onRender)
    map.triggerRepaint = draw
  }
}
