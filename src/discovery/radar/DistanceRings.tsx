/*
 * Draws dashed circles around a point on the map from `MapContext`, and takes them off again when
 * the point or map changes or the component goes away.
 */
import { use, useEffect } from 'react'
import type { LngLat } from '#/lib/geo'
import { circlePoints } from '../map/circlePoints'
import { keepDrawn } from '../map/keepDrawn'
import { rootColor } from '../map/mapPalette'
import { MapContext } from '../map/useMap'

export const RING_RADII_M = [1000, 3000, 5000]

/** Rings at one, three and five kilometres. */
export function DistanceRings({ at: [lng, lat] }: { at: LngLat }) {
  const map = use(MapContext)
  // Depends on the two numbers, not on the array, so a new array with the same position doesn't
  // redraw the rings.
  useEffect(() => {
    if (!map) return
    const drawing = keepDrawn(map, {
      id: 'kv-rings',
      data: {
        type: 'FeatureCollection',
        features: RING_RADII_M.map((radius) => ({
          type: 'Feature',
          properties: {},
          geometry: { type: 'LineString', coordinates: circlePoints([lng, lat], radius, 64) },
        })),
      },
      // A function, so the colour is read when the layers are made. The opacity is 0 up to zoom
      // 10, peaks at 0.42 at 12.5 and falls to 0.22 from 15.
      layers: () => [
        {
          id: 'kv-rings-line',
          type: 'line',
          paint: {
            'line-color': rootColor('--kv-brand', '#7c5cff'),
            'line-width': 1,
            'line-dasharray': [2, 4],
            'line-opacity': ['interpolate', ['linear'], ['zoom'], 10, 0, 12.5, 0.42, 15, 0.22],
          },
        },
      ],
    })
    return drawing.removeLayers
  }, [map, lng, lat])
  return null
}
