import files from 'virtual:remote-files'
import { buildSettings } from '#/lib/buildSettings'

/** The cache of verified files, each under its address on the CDN. The worker fills it. */
export const ASSET_CACHE = 'kv-assets-v1'

/** What is fetched on first use and not shipped with the app. The page and the service worker carry the same copy. */
export const remoteAssets = {
  on: Object.keys(files).length > 0,
  base: buildSettings.assetBase,
  files,
  /** What stands in for a file that can't be had; the first pattern that fits. These files are a part of the app. */
  fallback: [
    [/^\/game\/football\/stadium\/[^/]+$/, '/game/football/stadium/home.webp'],
    [/^\/game\/football\/ball\/[^/]+$/, '/game/football/ball/classic.webp'],
    [/^\/game\/ludo\/theme\/[^/]+\//, '/game/ludo/theme/courtyard/'],
    [/^\/game\/ludo\/pawns\/[^/]+\//, '/game/ludo/sprites/'],
  ] as [RegExp, string][],
}
