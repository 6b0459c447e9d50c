import files from 'virtual:remote-files'
import { buildSettings } from '#/core/build/buildSettings'

/** The cache of verified files by their CDN address, which the service worker fills. */
export const ASSET_CACHE = 'kv-assets-v1'

/** Files that are downloaded on first use instead of shipping with the app. The page and the service worker contain the same list. */
export const remoteAssets = {
  on: Object.keys(files).length > 0,
  base: buildSettings.assetBase,
  /** The same files on the API's host, because some networks block only the CDN. */
  mirror: buildSettings.apiRoot.replace(/\/v1$/, '/app/a/'),
  files,
  /** Replacements for files that can't be downloaded. The first matching pattern counts. The replacements ship with the app. */
  fallback: [
    [/^\/game\/football\/stadium\/[^/]+$/, '/game/football/stadium/home.webp'],
    [/^\/game\/football\/ball\/[^/]+$/, '/game/football/ball/classic.webp'],
    [/^\/game\/ludo\/theme\/[^/]+\//, '/game/ludo/theme/courtyard/'],
    [/^\/game\/ludo\/pawns\/[^/]+\//, '/game/ludo/sprites/'],
  ] as [RegExp, string][],
}
