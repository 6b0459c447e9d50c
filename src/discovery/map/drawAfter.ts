import { onceDrawn } from '#/lib/onceDrawn'
import type { LiveMap } from './mapKeeper'
import { onceFree } from './onceFree'

/** Without a frame for so long, the map has come to rest. */
const REST_MS = 100

/**
 * The map draws no frame while something else needs them all. What has come meanwhile is drawn afterwards. Its first frame after a rest
 * is its longest: that one waits until what has set it off is drawn.
 */
export function drawAfter(map: LiveMap, busy: () => boolean): () => void {
  const draw = map.triggerRepaint
  let drawn = 0
  let callOff: (() => void) | null = null
  const wait = (start: (run: () => void) => () => void, then: () => void) => {
    callOff ??= start(() => {
      callOff = null
      then()
    })
  }
  const free = (run: () => void) => onceFree(busy, run)
  const onRender = () => {
    drawn = performance.now()
  }
  map.on('render', onRender)
  map.triggerRepaint = () => {
    if (busy()) wait(free, () => map.triggerRepaint())
    else if (performance.now() - drawn > REST_MS) wait(onceDrawn, () => (busy() ? map.triggerRepaint() : draw.call(map)))
    else draw.call(map)
  }
  return () => {
    callOff?.()
    map.off('render', onRender)
    map.triggerRepaint = draw
  }
}
