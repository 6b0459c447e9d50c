import type { GeoJSONSource, GeoJSONSourceSpecification, LayerSpecification } from 'maplibre-gl'
import type { LiveMap } from './mapKeeper'

type DrawnLayer = Extract<LayerSpecification, { type: 'line' | 'fill' }>
type Unsourced<L> = L extends unknown ? Omit<L, 'source'> : never

export interface Drawing {
  /** Its source on the map. */
  id: string
  data: Exclude<GeoJSONSourceSpecification['data'], string>
  /** Made anew each time, in the colours of that moment. */
  layers: () => Unsourced<DrawnLayer>[]
}

const EVENTS = ['load', 'styledata', 'idle'] as const

interface KeptDrawing {
  /** The same drawing with other data: much cheaper than another one. */
  redraw: (data: Drawing['data']) => void
  erase: () => void
}

/** Keeps a drawing on the map, also when a change of theme has wiped it away. */
export function keepDrawn(map: LiveMap, { id, data, layers }: Drawing): KeptDrawing {
  const ids = layers().map((layer) => layer.id)
  function erase(): void {
    for (const layer of ids) if (map.getLayer(layer)) map.removeLayer(layer)
    if (map.getSource(id)) map.removeSource(id)
  }
  function ensure(): void {
    try {
      if (map.getSource(id) && ids.every((layer) => map.getLayer(layer))) return
      erase()
      map.addSource(id, { type: 'geojson', data })
      for (const layer of layers()) map.addLayer({ ...layer, source: id } as DrawnLayer)
    } catch {
      // The style isn't there yet: one of the events comes when it is.
    }
  }
  ensure()
  for (const event of EVENTS) map.on(event, ensure)
  return {
    redraw(next) {
      data = next
      map.getSource<GeoJSONSource>(id)?.setData(next)
    },
    erase() {
      for (const event of EVENTS) map.off(event, ensure)
      try {
        erase()
      } catch {
        // it went with its map
      }
    },
  }
}
