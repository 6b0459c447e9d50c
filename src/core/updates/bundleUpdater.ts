import { nativePlugin } from '#/core/device/nativeShell'
import type { PluginEvents } from '#/core/device/pluginEvents'

/** A web bundle as the shell keeps it. The one inside the app has the id `builtin`. */
export interface BundleRecord {
  id: string
  /** The label it was downloaded under: our bundle id, such as "2.1.0+7". */
  version: string
  status: string
  /** The SHA-256 of the downloaded file, in hexadecimal, from a shell that tells it. */
  checksum?: string
}

/** The shell's plugin that swaps the web bundle under the app. */
export interface BundleUpdater extends PluginEvents {
  current: () => Promise<{ bundle: BundleRecord }>
  list: () => Promise<{ bundles: BundleRecord[] }>
  /** Fails when the file isn't the one with this SHA-256. */
  download: (offer: { url: string; version: string; checksum: string }) => Promise<BundleRecord>
  /** It starts at the next launch, or at a `reload`. */
  next: (bundle: { id: string }) => Promise<unknown>
  reload: () => Promise<unknown>
  /** Back to the built-in bundle, from the next reload or launch on. */
  reset: () => Promise<unknown>
  delete: (bundle: { id: string }) => Promise<unknown>
  /** The running bundle started well. Without this word the shell goes back to the one before. */
  notifyAppReady: () => Promise<unknown>
}

export const BUILTIN = 'builtin'

export const bundleUpdater = () => nativePlugin<BundleUpdater>('BundleUpdater')

/** The bundle id of a downloaded bundle; null for the built-in one. */
export const downloadedId = ({ id, version }: BundleRecord): string | null => (id === BUILTIN ? null : version || null)

export const canStart = ({ status }: BundleRecord): boolean => status === 'success' || status === 'pending'
