import { onPluginEvent } from '#/core/device/pluginEvents'
import { writeText } from '#/core/net/storedText'
import { blockBundle } from './blockedBundles'
import { BUILTIN, type BundleRecord, type BundleUpdater, bundleUpdater, downloadedId } from './bundleUpdater'
import { readAppInfo, useRunningApp } from './runningApp'
import { readJson } from './storedJson'

const KEY = 'kv.ota.boots'
const OTA_BOOT_WINDOW_MS = 3 * 60_000
const OTA_MAX_BOOTS = 3
/** A start that lasts this long was a good one. */
const OTA_STABLE_MS = 10_000

/** The starts of a downloaded bundle that still count against it. */
interface BootRecord {
  id: string
  at: number[]
}

function readBoots(bundleId: string): number[] {
  const record = readJson(KEY) as Partial<BootRecord> | null
  return record?.id === bundleId && Array.isArray(record.at) ? record.at : []
}

/**
 * A full storage takes no entry that grows, and a bad bundle must be counted there too. So the entry always has the length of the
 * longest record: blanks after a JSON value mean nothing.
 */
const writeBoots = (record: BootRecord | null) => writeText(KEY, JSON.stringify(record).padEnd(160))

let failed = false
/** The app could not draw itself: this start counts against the bundle, however long the person looks at the crash screen. */
export const noteFailedBoot = (): void => {
  failed = true
}

async function countBoot(updater: BundleUpdater, bundleId: string): Promise<void> {
  const now = Date.now()
  const at = [...readBoots(bundleId).filter((time) => now - time < OTA_BOOT_WINDOW_MS), now]
  if (at.length >= OTA_MAX_BOOTS) {
    // Its room is needed for the block.
    writeText(KEY, null)
    blockBundle(bundleId, `booted ${at.length}× in ${OTA_BOOT_WINDOW_MS / 60_000} min`)
    await updater.reset()
    return
  }
  writeBoots({ id: bundleId, at })
  setTimeout(() => {
    if (!failed && readBoots(bundleId).length) writeBoots(null)
  }, OTA_STABLE_MS)
}

/** Deletes every downloaded bundle but the running one, which the built-in one replaces at the next start. */
async function dropBundles(updater: BundleUpdater, running: BundleRecord): Promise<void> {
  const { bundles } = await updater.list()
  await Promise.allSettled(bundles.filter(({ id }) => id !== running.id).map(({ id }) => updater.delete({ id })))
  if (running.id !== BUILTIN) await updater.reset()
}

let installed = false

/**
 * Counts this start of a downloaded bundle. One that dies young three times in a row is blocked, and the app goes back to the
 * bundle that it was installed with. Never fails.
 */
export async function guardBundleBoot(): Promise<void> {
  const updater = bundleUpdater()
  if (!updater || installed) return
  installed = true
  onPluginEvent<{ bundle?: BundleRecord }>(updater, 'updateFailed', ({ bundle }) => {
    if (bundle?.version) blockBundle(bundle.version, 'updater rolled back')
  })
  try {
    await readAppInfo()
    const { bundle } = await updater.current()
    const bundleId = downloadedId(bundle)
    if (useRunningApp.getState().dev) await dropBundles(updater, bundle)
    else if (bundleId) await countBoot(updater, bundleId)
    else writeBoots(null)
  } catch {
    // the app runs all the same
  }
}

/** Tells the shell that the running bundle works. */
export function confirmBundleHealthy(): void {
  bundleUpdater()
    ?.notifyAppReady()
    .catch(() => {})
}
