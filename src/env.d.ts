interface ImportMetaEnv {
  readonly VITE_API_HOST?: string
  readonly VITE_REALTIME_HOST?: string
  readonly VITE_REALTIME_KEY?: string
  readonly VITE_PUBLIC_WEB_HOST?: string
  readonly VITE_ASSET_CDN?: string
  readonly VITE_CHANNEL?: string
  /** The day of the build, as a timestamp. Only builds have it. */
  readonly VITE_BUILT_AT?: string
}
