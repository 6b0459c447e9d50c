import { use, useEffect } from 'react'
import { CELL_REACH_M, type LngLat } from '#/lib/geo'
import { keepDrawn } from './keepDrawn'
import { rootColour } from './mapPalette'
import { ring } from './ring'
import { MapContext } from './useMap'

interface FuzzCircleProps {
  at: LngLat | null
  radiusM?: number
  /** Tells it from others on the same map. */
  id?: string
  /** A style variable. */
  colour?: string
}

/** Somewhere in here: the area in which a person is. */
export function FuzzCircle({ at, radiusM = CELL_REACH_M, id = 'sel', colour = '--kv-love' }: FuzzCircleProps) {
  const map = use(MapContext)
  const [lng, lat] = at ?? []
  useEffect(() => {
    if (!map || lng === undefined || lat === undefined) return
    const source = `kv-fuzz-${id}`
    return keepDrawn(map, {
      id: source,
      data: { type: 'Feature', properties: {}, geometry: { type: 'Polygon', coordinates: [ring([lng, lat], radiusM, 48)] } },
      layers: () => {
        const ink = rootColour(colour, '#f43f63')
        return [
          { id: `${source}-fill`, type: 'fill', paint: { 'fill-color': ink, 'fill-opacity': 0.09 } },
          {
            id: `${source}-ring`,
            type: 'line',
            paint: { 'line-color': ink, 'line-width': 1.5, 'line-opacity': 0.5, 'line-dasharray': [3, 3] },
          },
        ]
      },
    })
  }, [map, lng, lat, radiusM, id, colour])
  return null
}
