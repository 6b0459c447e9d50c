import { Map as LiveMap, Marker, setWorkerUrl as setMapWorkerUrl } from 'maplibre-gl'
import workerUrl from 'maplibre-gl/dist/maplibre-gl-worker.mjs?worker&url'
import { getPerfProfile } from '#/core/device/perfMode'
import type { MapOptions } from './mapKeeper'
import { mapStyle } from './mapStyle'

// The heavy half of the map, fetched on first use.
setMapWorkerUrl(workerUrl)

export { type LiveMap, Marker }

export function createMap(host: HTMLElement, { center, zoom, minZoom, maxZoom, interactive = false, projection }: MapOptions): LiveMap {
  const { tileCache, mapPixelRatio, fadeDuration } = getPerfProfile()
  const map = new LiveMap({
    container: host,
    style: styleFor(projection),
    center: [...center],
    zoom,
    minZoom,
    maxZoom,
    interactive,
    attributionControl: false,
    maxTileCacheSize: tileCache,
    refreshExpiredTiles: false,
    canvasContextAttributes: { antialias: false, powerPreference: 'low-power' },
    pixelRatio: Math.min(devicePixelRatio || 1, mapPixelRatio),
    fadeDuration,
    // The keeper knows when a box is too small to be one.
    trackResize: false,
    dragRotate: false,
    touchPitch: false,
    keyboard: false,
  })
  map.touchZoomRotate.disableRotation()
  return map
}

export const styleFor = (projection: MapOptions['projection'] = 'mercator') => ({ ...mapStyle(), projection: { type: projection } })
