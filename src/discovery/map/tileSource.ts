import { buildSettings } from '#/core/build/buildSettings'
import { isOnWifi } from '#/core/device/connection'

/** Address of the map data's description (TileJSON, in the OpenMapTiles schema). */
export const tileSource = (): string => import.meta.env.VITE_TILES_URL || `${buildSettings.apiRoot}/tiles.json`

/** The id of this source on the map. */
export const TILES = 'ofm'

/** The highest zoom level whose tiles a background map loads. Without Wi-Fi, one tile replaces four, with a little less detail. */
export const backgroundZoom = (): number => (isOnWifi() ? 14 : 13)
