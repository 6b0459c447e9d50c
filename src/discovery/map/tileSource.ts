import { buildSettings } from '#/lib/buildSettings'

/** Where the map's data is described (TileJSON, in the OpenMapTiles schema). */
export const tileSource = (): string => import.meta.env.VITE_TILES_URL || `${buildSettings.apiRoot}/tiles.json`
