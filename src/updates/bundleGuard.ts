import { serverNow } from '#/core/clock/serverClock'
import { onPluginEvent } from '#/core/device/pluginEvents'
import { restartApp } from '#/core/session/restartApp'
import { phoneKey } from '#/core/storage/persistedStore'
import { readJson, writeText } from '#/core/storage/storedText'
import { onVisibilityChange } from '#/lib/foreground'
import { optionalList } from '#/lib/readFields'
import { MINUTE, pause, SECOND } from '#/lib/time'
import { blockBundle, isBundleBlocked } from './blockedBundles'
import { BUILTIN, type BundleRecord, type BundleUpdater, bundleUpdater, downloadedId } from './bundleUpdater'
import { readAppInfo, useRunningApp } from './runningApp'

const KEY = phoneKey('kv.ota.boots')
const OTA_BOOT_WINDOW_MS = 3 * MINUTE
const OTA_MAX_BOOTS = 3
const OTA_STABLE_MS = 10 * SECOND
const SLOW_START_MS = 5 * SECOND

/** Failed starts of a downloaded bundle. */
interface BootRecord {
  id: string | null
  at: number[]
  /** Time of a start whose outcome is unknown. If it is from an earlier run, that start has failed. */
  open?: number
}

function readBoots(): BootRecord {
  const { id, at, open } = (readJson(KEY) ?? {}) as Partial<BootRecord>
  return { id: id ?? null, at: optionalList(at, 'number'), open: typeof open === 'number' ? open : undefined }
}

/**
 * Full storage rejects entries that grow, but failed starts must be counted there, too. So the entry is padded to the length of the longest
 * record. JSON ignores the spaces.
 */
const writeBoots = (record: BootRecord | null) => writeText(KEY, JSON.stringify(record).padEnd(160))

/** The outcome of this start: `open` is unknown, `drawn` has rendered, `good` has run long enough, `failed` shows the crash screen. */
let outcome: 'open' | 'drawn' | 'good' | 'failed' = 'open'

/** The app failed to render. The start counts as failed, however long the user stays on the crash screen. */
export function noteFailedBoot(): void {
  if (outcome !== 'good') outcome = 'failed'
}

/**
 * The app has rendered, but may still freeze. The start counts as good once it has run for a while, or the user has put the app into the
 * background.
 */
export function noteGoodPaint(): void {
  if (outcome !== 'open') return
  outcome = 'drawn'
  if (!bundleUpdater()) return
  // The shell gives a new bundle only some seconds to report, and a slow phone needs most of them to render.
  setTimeout(confirmBundleHealthy, performance.now() > SLOW_START_MS ? 0 : SECOND)
  setTimeout(noteGoodStart, OTA_STABLE_MS)
  // A page is also hidden when it unloads, and a faulty one may keep reloading.
  let goes = false
  addEventListener('pagehide', () => {
    goes = true
  })
  // Not `onBackground`, which also runs before the app restarts itself after an error.
  onVisibilityChange((isForeground) => isForeground || goes || noteGoodStart())
}

function noteGoodStart(): void {
  if (outcome !== 'drawn') return
  outcome = 'good'
  writeBoots(null)
  confirmBundleHealthy()
}

let isTold = false

/** Tells the shell that the running bundle works. Otherwise the shell restores the previous one. */
export function confirmBundleHealthy(): void {
  if (isTold || (outcome !== 'drawn' && outcome !== 'good')) return
  bundleUpdater()
    ?.notifyAppReady()
    .then(
      () => {
        isTold = true
      },
      () => {},
    )
}

/** The built-in bundle is about to replace this one, which must not render any more. */
let leaving = false

async function countBoot(updater: BundleUpdater, bundleId: string, startedAt: number, lostAt?: number): Promise<void> {
  if (outcome === 'good') return
  const { id, at } = readBoots()
  const earlier = id === bundleId ? at : []
  const lost = lostAt !== undefined && !earlier.includes(lostAt) ? [lostAt] : []
  const counted = [...earlier, ...lost].filter((time) => startedAt - time < OTA_BOOT_WINDOW_MS).concat(startedAt)
  if (counted.length < OTA_MAX_BOOTS) return writeBoots({ id: bundleId, at: counted, open: startedAt })
  leaving = true
  // Frees space for the block's entry.
  writeText(KEY, null)
  blockBundle(bundleId, `booted ${counted.length}× in ${OTA_BOOT_WINDOW_MS / MINUTE} min`)
  await updater.reset()
  restartApp()
}

/** Deletes all downloaded bundles except for the running one, which the built-in one replaces at the next start. */
async function dropBundles(updater: BundleUpdater, running: BundleRecord): Promise<void> {
  const { bundles } = await updater.list()
  await Promise.allSettled(bundles.filter(({ id }) => id !== running.id).map(({ id }) => updater.delete({ id })))
  if (running.id !== BUILTIN) await updater.reset()
}

async function reviewLastStart(updater: BundleUpdater, startedAt: number, lostAt?: number): Promise<void> {
  const blockFailed = (failed: { bundle?: BundleRecord } | null) => {
    const id = failed?.bundle?.version
    if (id && !isBundleBlocked(id)) blockBundle(id, 'updater rolled back')
  }
  onPluginEvent(updater, 'updateFailed', blockFailed)
  // The shell may have restored the previous bundle before this page could listen. It may report that at each start.
  updater.getFailedUpdate?.().then(blockFailed, () => {})
  await readAppInfo()
  const { bundle } = await updater.current()
  const bundleId = downloadedId(bundle)
  if (useRunningApp.getState().dev) await dropBundles(updater, bundle)
  else if (bundleId) await countBoot(updater, bundleId, startedAt, lostAt)
  else writeBoots(null)
}

const MAX_WAIT_MS = 3000
let installed = false

/**
 * Records this start before anything renders. After three failed starts in a row, a downloaded bundle is blocked, and the app restarts with
 * its built-in one. Never fails.
 *
 * Rendering must wait for the returned promise, if there is one. After a failed start, this start is counted before rendering, because a
 * bundle that freezes while rendering would never be counted. The promise of a bundle that is being replaced never resolves.
 */
export function guardBundleBoot(): Promise<void> | undefined {
  const updater = bundleUpdater()
  if (!updater || installed) return undefined
  installed = true
  const startedAt = serverNow()
  const { open: lostAt, ...record } = readBoots()
  writeBoots({ ...record, open: startedAt })
  const judged = reviewLastStart(updater, startedAt, lostAt).catch(() => {})
  if (lostAt === undefined) return undefined
  return new Promise((draw) => void Promise.race([judged, pause(MAX_WAIT_MS)]).then(() => leaving || draw()))
}
