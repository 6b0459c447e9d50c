import {
  Map as LiveMap,
  Marker,
  type RequestTransformFunction,
  type StyleSpecification,
  setWorkerUrl as setMapWorkerUrl,
} from 'maplibre-gl'
import workerUrl from 'maplibre-gl/dist/maplibre-gl-worker.mjs?worker&url'
import { isOnWifi } from '#/core/device/connection'
import { getPerfProfile } from '#/core/device/perfMode'
import { getLocale } from '#/ui/i18n/locale'
import { translate } from '#/ui/i18n/translate'
import type { MapOptions } from './mapKeeper'
import { mapStyle } from './mapStyle'
import { isFetchedAhead } from './prefetchTiles'
import { backgroundZoom, TILES } from './tileSource'

// The heavy half of the map, fetched on first use.
setMapWorkerUrl(workerUrl)

export { type LiveMap, Marker }

/** Where bytes cost, the edges of somebody's map are for who stays with them so long. */
const STAYS_MS = 2500

/** A tile that waits isn't asked for any more if the map goes on meanwhile. */
const calmly =
  (isReady: () => boolean): RequestTransformFunction =>
  (url, type) =>
    type === 'Tile' && isReady() && !isOnWifi() && !isFetchedAhead(url)
      ? new Promise((resolve) => setTimeout(resolve, STAYS_MS, { url }))
      : undefined

/** `isReady`: it was drawn whole before. */
export function createMap(host: HTMLElement, options: MapOptions, isReady: () => boolean): LiveMap {
  const { center, zoom, minZoom, maxZoom, interactive = false } = options
  const { tileCache, mapPixelRatio, fadeDuration } = getPerfProfile()
  const map = new LiveMap({
    container: host,
    style: styleFor(options),
    center: [...center],
    zoom,
    minZoom,
    maxZoom,
    interactive,
    attributionControl: false,
    locale: { 'Map.Title': translate(getLocale(), 'attribution.title') },
    transformRequest: options.background ? calmly(isReady) : undefined,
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

export function styleFor({ projection = 'mercator', background }: MapOptions): StyleSpecification {
  const style = mapStyle()
  if (background) Object.assign(style.sources[TILES]!, { maxzoom: backgroundZoom() })
  return { ...style, projection: { type: projection } }
}
