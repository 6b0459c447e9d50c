/** The addresses of the app's services, set at build time. Without them the page's own origin is used, which never happens in a release. */
const env = import.meta.env

const here = typeof location === 'undefined' ? '' : location.origin

export const buildSettings = {
  /** Root of the API: https, the host, /v1. */
  apiRoot: env.VITE_API_HOST ? `https://${env.VITE_API_HOST}/v1` : `${here}/v1`,
  /** Origin of the realtime service, with http(s) for ws(s). */
  realtimeOrigin: env.VITE_REALTIME_HOST ? `https://${env.VITE_REALTIME_HOST}` : here,
  /** The realtime application's key: 20 hexadecimal digits. */
  realtimeKey: env.VITE_REALTIME_KEY || '0123456789abcdef0123',
  /** Host of the links that people share. */
  publicWebHost: env.VITE_PUBLIC_WEB_HOST || 'kivora.app',
  /** Where the content-addressed assets are served. */
  assetBase: env.VITE_ASSET_CDN ? `https://${env.VITE_ASSET_CDN}/app/a/` : `${here}/app/a/`,
}
