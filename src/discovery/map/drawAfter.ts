import type { LiveMap } from './mapKeeper'

const LOOKS_AGAIN_MS = 80

/** The map draws no frame while something else needs them all. What has come meanwhile is drawn afterwards. */
export function drawAfter(map: LiveMap, busy: () => boolean): () => void {
  const draw = map.triggerRepaint
  let timer: ReturnType<typeof setTimeout> | undefined
  map.triggerRepaint = () => {
    if (!busy()) return draw.call(map)
    timer ??= setTimeout(() => {
      timer = undefined
      map.triggerRepaint()
    }, LOOKS_AGAIN_MS)
  }
  return () => {
    clearTimeout(timer)
    map.triggerRepaint = draw
  }
}
