/*
 * Draws the area around a place as a filled circle with a dashed ring on the map from the context,
 * and renders no element itself. One effect makes the drawing and removes it when the map, the id,
 * the colour or the visibility changes. Another only redraws the shape when the place or the
 * radius changes, and reaches the drawing through a shared ref.
 */
import { use, useEffect, useEffectEvent, useRef } from 'react'
import { CELL_REACH_M, type LngLat } from '#/lib/geo'
import { circlePoints } from './circlePoints'
import { type Drawing, keepDrawn } from './keepDrawn'
import { rootColor } from './mapPalette'
import { MapContext } from './useMap'

interface FuzzCircleProps {
  at: LngLat | null
  radiusM?: number
  /** Must be unique on its map. */
  id?: string
  /** The name of a CSS variable. */
  color?: string
}

const areaOf = (at: LngLat, radiusM: number): Drawing['data'] => ({
  type: 'Feature',
  properties: {},
  geometry: { type: 'Polygon', coordinates: [circlePoints(at, radiusM, 48)] },
})

/** The approximate area in which a person is. */
export function FuzzCircle({ at, radiusM = CELL_REACH_M, id = 'sel', color = '--kv-love' }: FuzzCircleProps) {
  const map = use(MapContext)
  const drawing = useRef<ReturnType<typeof keepDrawn> | null>(null)
  // Split into numbers, because effects compare arrays by identity: a new array for the same place
  // would run the second effect again.
  const [lng, lat] = at ?? []
  const isShown = at !== null
  const drawCircle = useEffectEvent((onto: NonNullable<typeof map>) => {
    // The layer ids build on this one: `sel` gives `kv-fuzz-sel`, `kv-fuzz-sel-fill` and
    // `kv-fuzz-sel-ring`.
    const source = `kv-fuzz-${id}`
    return keepDrawn(onto, {
      id: source,
      data: areaOf(at!, radiusM),
      layers: () => {
        const ink = rootColor(color, '#f43f63')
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
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each id and colour needs a drawing of its own
  useEffect(() => {
    if (!map || !isShown) return
    drawing.current = drawCircle(map)
    return () => {
      drawing.current?.removeLayers()
      drawing.current = null
    }
  }, [map, isShown, id, color])
  const drawn = useRef<string | null>(null)
  useEffect(() => {
    if (lng === undefined || lat === undefined) return
    const place = `${lng} ${lat} ${radiusM}`
    // The first place is already in the drawing.
    if (drawn.current !== null && drawn.current !== place) drawing.current?.redraw(areaOf([lng, lat], radiusM))
    // Also noted while there is no drawing, since one that is made later starts from the latest
    // place anyway.
    drawn.current = place
  }, [lng, lat, radiusM])
  return null
}
