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
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import type { MapOptions } from './mapKeeper'
import { mapStyle } from './mapStyle'
import { isPrefetched } from './prefetchTiles'
import { backgroundZoom, TILES } from './tileSource'

// The large part of the map's code, loaded on first use.
setMapWorkerUrl(workerUrl)

export { type LiveMap, Marker }

/** On metered connections, further tiles of a background map load only if the user stays for this time. */
const STAYS_MS = 2500

/** Delays tile requests. If the map moves on meanwhile, the tile isn't requested at all. */
const delayTileRequests =
  (isReady: () => boolean): RequestTransformFunction =>
  (url, type) =>
    type === 'Tile' && isReady() && !isOnWifi() && !isPrefetched(url)
      ? new Promise((resolve) => setTimeout(resolve, STAYS_MS, { url }))
      : undefined

/** `isReady`: whether the map was drawn completely before. */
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
    transformRequest: options.background ? delayTileRequests(isReady) : undefined,
    maxTileCacheSize: tileCache,
    refreshExpiredTiles: false,
    canvasContextAttributes: { antialias: false, powerPreference: 'low-power' },
    pixelRatio: Math.min(devicePixelRatio || 1, mapPixelRatio),
    fadeDuration,
    // `MapKeeper` resizes the map, because it ignores boxes that are too small.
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
