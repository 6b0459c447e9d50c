import { onPluginEvent } from '#/core/device/pluginEvents'
import { restartApp } from '#/core/net/restartApp'
import { writeText } from '#/lib/storedText'
import { blockBundle } from './blockedBundles'
import { BUILTIN, type BundleRecord, type BundleUpdater, bundleUpdater, downloadedId } from './bundleUpdater'
import { readAppInfo, useRunningApp } from './runningApp'
import { readJson } from './storedJson'

const KEY = 'kv.ota.boots'
const OTA_BOOT_WINDOW_MS = 3 * 60_000
const OTA_MAX_BOOTS = 3

/** The starts of a downloaded bundle that never came to a good picture. */
interface BootRecord {
  id: string | null
  at: number[]
  /** The start that is on its way; of a start before this one, that it never arrived. */
  open?: number
}

function readBoots(): BootRecord {
  const { id, at, open } = (readJson(KEY) ?? {}) as Partial<BootRecord>
  return { id: id ?? null, at: Array.isArray(at) ? at : [], open: typeof open === 'number' ? open : undefined }
}

/**
 * A full storage takes no entry that grows, and a bad bundle must be counted there too. So the entry always has the length of the
 * longest record: blanks after a JSON value mean nothing.
 */
const writeBoots = (record: BootRecord | null) => writeText(KEY, JSON.stringify(record).padEnd(160))

/** What became of this start: nothing yet, a good picture, or the crash screen in its place. */
let outcome: 'open' | 'good' | 'failed' = 'open'

/** The app could not draw itself: this start counts against the bundle, however long the person looks at the crash screen. */
export function noteFailedBoot(): void {
  if (outcome === 'open') outcome = 'failed'
}

/** The app has drawn itself. Whatever happens from here on is no failed start, and the shell may keep this bundle. */
export function noteGoodPaint(): void {
  if (outcome !== 'open') return
  outcome = 'good'
  if (bundleUpdater()) writeBoots(null)
  confirmBundleHealthy()
}

/** Tells the shell that the running bundle works: without this word it goes back to the one before. */
export function confirmBundleHealthy(): void {
  if (outcome !== 'good') return
  bundleUpdater()
    ?.notifyAppReady()
    .catch(() => {})
}

async function countBoot(updater: BundleUpdater, bundleId: string, startedAt: number, lostAt?: number): Promise<void> {
  if (outcome === 'good') return
  const { id, at } = readBoots()
  const earlier = id === bundleId ? at : []
  const lost = lostAt !== undefined && !earlier.includes(lostAt) ? [lostAt] : []
  const counted = [...earlier, ...lost].filter((time) => startedAt - time < OTA_BOOT_WINDOW_MS).concat(startedAt)
  if (counted.length < OTA_MAX_BOOTS) return writeBoots({ id: bundleId, at: counted, open: startedAt })
  // Its room is needed for the block.
  writeText(KEY, null)
  blockBundle(bundleId, `booted ${counted.length}× in ${OTA_BOOT_WINDOW_MS / 60_000} min`)
  await updater.reset()
  restartApp()
}

/** Deletes every downloaded bundle but the running one, which the built-in one replaces at the next start. */
async function dropBundles(updater: BundleUpdater, running: BundleRecord): Promise<void> {
  const { bundles } = await updater.list()
  await Promise.allSettled(bundles.filter(({ id }) => id !== running.id).map(({ id }) => updater.delete({ id })))
  if (running.id !== BUILTIN) await updater.reset()
}

async function judge(updater: BundleUpdater, startedAt: number, lostAt?: number): Promise<void> {
  onPluginEvent<{ bundle?: BundleRecord }>(updater, 'updateFailed', ({ bundle }) => {
    if (bundle?.version) blockBundle(bundle.version, 'updater rolled back')
  })
  await readAppInfo()
  const { bundle } = await updater.current()
  const bundleId = downloadedId(bundle)
  if (useRunningApp.getState().dev) await dropBundles(updater, bundle)
  else if (bundleId) await countBoot(updater, bundleId, startedAt, lostAt)
  else writeBoots(null)
}

const LONGEST_WAIT_MS = 3000
let installed = false

/**
 * Notes this start before anything is drawn. A downloaded bundle that fails three times in a row before its first good picture is
 * blocked, and the app restarts with the bundle that it was installed with. Never fails.
 *
 * What it gives is the moment from which the app may draw: at once, as a rule. After a start that never arrived, this one is counted
 * first, since a bundle that freezes while it draws would not live to be counted.
 */
export function guardBundleBoot(): Promise<void> | undefined {
  const updater = bundleUpdater()
  if (!updater || installed) return undefined
  installed = true
  const startedAt = Date.now()
  const { open: lostAt, ...record } = readBoots()
  writeBoots({ ...record, open: startedAt })
  const judged = judge(updater, startedAt, lostAt).catch(() => {})
  return lostAt === undefined ? undefined : Promise.race([judged, new Promise<void>((resolve) => setTimeout(resolve, LONGEST_WAIT_MS))])
}
