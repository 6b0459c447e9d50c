import { onPluginEvent } from '#/core/device/pluginEvents'
import { restartApp } from '#/core/net/restartApp'
import { serverNow } from '#/core/net/serverClock'
import { whenAway } from '#/lib/foreground'
import { phoneText } from '#/lib/keptStore'
import { writeText } from '#/lib/storedText'
import { MINUTE, pause, SECOND } from '#/lib/time'
import { blockBundle } from './blockedBundles'
import { BUILTIN, type BundleRecord, type BundleUpdater, bundleUpdater, downloadedId } from './bundleUpdater'
import { readAppInfo, useRunningApp } from './runningApp'
import { readJson } from './storedJson'

const KEY = phoneText('kv.ota.boots')
const OTA_BOOT_WINDOW_MS = 3 * MINUTE
const OTA_MAX_BOOTS = 3
const OTA_STABLE_MS = 10 * SECOND

/** The starts of a downloaded bundle that didn't last. */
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

/** What became of this start: nothing yet, a good picture, a run that lasted, or the crash screen. */
let outcome: 'open' | 'drawn' | 'good' | 'failed' = 'open'

/** The app could not draw itself: this start counts against the bundle, however long the person looks at the crash screen. */
export function noteFailedBoot(): void {
  if (outcome !== 'good') outcome = 'failed'
}

/**
 * The app has drawn itself. It may still freeze right after: only one that has lived for a while, or that the person has put away, has
 * started well.
 */
export function noteGoodPaint(): void {
  if (outcome !== 'open') return
  outcome = 'drawn'
  if (!bundleUpdater()) return
  setTimeout(noteGoodStart, OTA_STABLE_MS)
  // A page that goes is hidden too, and a bad one may reload itself for ever.
  let goes = false
  addEventListener('pagehide', () => {
    goes = true
  })
  whenAway(() => goes || noteGoodStart())
}

function noteGoodStart(): void {
  if (outcome !== 'drawn') return
  outcome = 'good'
  writeBoots(null)
  confirmBundleHealthy()
}

/** Tells the shell that the running bundle works: without this word it goes back to the one before. */
export function confirmBundleHealthy(): void {
  if (outcome !== 'drawn' && outcome !== 'good') return
  bundleUpdater()
    ?.notifyAppReady()
    .catch(() => {})
}

/** The built-in bundle takes over: this one draws nothing more. */
let leaving = false

async function countBoot(updater: BundleUpdater, bundleId: string, startedAt: number, lostAt?: number): Promise<void> {
  if (outcome === 'good') return
  const { id, at } = readBoots()
  const earlier = id === bundleId ? at : []
  const lost = lostAt !== undefined && !earlier.includes(lostAt) ? [lostAt] : []
  const counted = [...earlier, ...lost].filter((time) => startedAt - time < OTA_BOOT_WINDOW_MS).concat(startedAt)
  if (counted.length < OTA_MAX_BOOTS) return writeBoots({ id: bundleId, at: counted, open: startedAt })
  leaving = true
  // Its room is needed for the block.
  writeText(KEY, null)
  blockBundle(bundleId, `booted ${counted.length}× in ${OTA_BOOT_WINDOW_MS / MINUTE} min`)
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
 * Notes this start before anything is drawn. A downloaded bundle that doesn't last three times in a row is blocked, and the app restarts
 * with the bundle that it was installed with. Never fails.
 *
 * What it gives is the moment from which the app may draw: at once, as a rule. After a start that didn't last, this one is counted
 * first, since a bundle that freezes while it draws would not live to be counted. One that makes way for another never draws.
 */
export function guardBundleBoot(): Promise<void> | undefined {
  const updater = bundleUpdater()
  if (!updater || installed) return undefined
  installed = true
  const startedAt = serverNow()
  const { open: lostAt, ...record } = readBoots()
  writeBoots({ ...record, open: startedAt })
  const judged = judge(updater, startedAt, lostAt).catch(() => {})
  if (lostAt === undefined) return undefined
  return new Promise((draw) => void Promise.race([judged, pause(LONGEST_WAIT_MS)]).then(() => leaving || draw()))
}
