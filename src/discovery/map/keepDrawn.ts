import type { GeoJSONSource, GeoJSONSourceSpecification, LayerSpecification } from 'maplibre-gl'
import type { LiveMap } from './mapKeeper'

type DrawnLayer = Extract<LayerSpecification, { type: 'line' | 'fill' }>
type Unsourced<L> = L extends unknown ? Omit<L, 'source'> : never

export interface Drawing {
  /** The id of its source on the map. */
  id: string
  data: Exclude<GeoJSONSourceSpecification['data'], string>
  /** Called for every drawing, so that the layers get the current colours. */
  layers: () => Unsourced<DrawnLayer>[]
}

const EVENTS = ['load', 'styledata', 'idle'] as const

interface KeptDrawing {
  /** Replaces only the data, which is much cheaper than a new drawing. */
  redraw: (data: Drawing['data']) => void
  removeLayers: () => void
}

/** Keeps a drawing on the map, even after a theme change has removed it. */
export function keepDrawn(map: LiveMap, { id, data, layers }: Drawing): KeptDrawing {
  const ids = layers().map((layer) => layer.id)
  function removeLayers(): void {
    for (const layer of ids) if (map.getLayer(layer)) map.removeLayer(layer)
    if (map.getSource(id)) map.removeSource(id)
  }
  function drawIfMissing(): void {
    try {
      if (map.getSource(id) && ids.every((layer) => map.getLayer(layer))) return
      removeLayers()
      map.addSource(id, { type: 'geojson', data })
      for (const layer of layers()) map.addLayer({ ...layer, source: id } as DrawnLayer)
    } catch {
      // The style hasn't loaded yet. One of the events follows when it has.
    }
  }
  drawIfMissing()
  for (const event of EVENTS) map.on(event, drawIfMissing)
  return {
    redraw(next) {
      data = next
      map.getSource<GeoJSONSource>(id)?.setData(next)
    },
    removeLayers() {
      for (const event of EVENTS) map.off(event, drawIfMissing)
      try {
        removeLayers()
      } catch {
        // the map has already been removed
      }
    },
  }
}
