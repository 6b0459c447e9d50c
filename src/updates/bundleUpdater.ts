import { nativePlugin } from '#/core/device/nativeShell'
import type { PluginEvents } from '#/core/device/pluginEvents'

/** A web bundle in the shell's storage. The one that the app was installed with has the id `builtin`. */
export interface BundleRecord {
  id: string
  /** The label given at the download, which is our bundle id, such as "2.1.0+7". */
  version: string
  status: string
  /** The SHA-256 of the downloaded file in hexadecimal. Not every shell reports it. */
  checksum?: string
}

/** The shell's plugin that replaces the web bundle. */
export interface BundleUpdater extends PluginEvents {
  current: () => Promise<{ bundle: BundleRecord }>
  list: () => Promise<{ bundles: BundleRecord[] }>
  /** Fails if the file has another SHA-256. */
  download: (offer: { url: string; version: string; checksum: string }) => Promise<BundleRecord>
  /** Selects the bundle for the next launch or `reload`. */
  next: (bundle: { id: string }) => Promise<unknown>
  reload: () => Promise<unknown>
  /** Returns to the built-in bundle at the next reload or launch. */
  reset: () => Promise<unknown>
  delete: (bundle: { id: string }) => Promise<unknown>
  /** Confirms that the running bundle works. Otherwise the shell restores the previous one. */
  notifyAppReady: () => Promise<unknown>
  /** The bundle that the shell has last replaced because it didn't confirm. */
  getFailedUpdate?: () => Promise<{ bundle?: BundleRecord } | null>
}

export const BUILTIN = 'builtin'

export const bundleUpdater = () => nativePlugin<BundleUpdater>('BundleUpdater')

/** The bundle id of a downloaded bundle; null for the built-in one. */
export const downloadedId = ({ id, version }: BundleRecord): string | null => (id === BUILTIN ? null : version || null)

export const canStart = ({ status }: BundleRecord): boolean => status === 'success' || status === 'pending'
