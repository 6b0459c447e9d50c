import { isOnWifi } from '#/core/device/connection'
import { buildSettings } from '#/lib/buildSettings'

/** Where the map's data is described (TileJSON, in the OpenMapTiles schema). */
export const tileSource = (): string => import.meta.env.VITE_TILES_URL || `${buildSettings.apiRoot}/tiles.json`

/** The name of that data on the map. */
export const TILES = 'ofm'

/** The closest tiles that a map behind other things asks for. Off Wi-Fi one of them shows as much as four, in a little less detail. */
export const backgroundZoom = (): number => (isOnWifi() ? 14 : 13)
