import type { Bootstrap } from '#/core/access/bootstrapStore'
import { useBundleStore } from './bundleStore'
import { BUILTIN, type BundleRecord, type BundleUpdater, bundleUpdater, canStart, downloadedId } from './bundleUpdater'
import { currentBundleId, readAppInfo, useRunningApp } from './runningApp'
import { type BundleRelease, updateFromBootstrap } from './updateDecision'

const retiredIds = ({ bundles_retired }: Bootstrap): string[] => bundles_retired ?? []

async function deleteRetiredBundles(updater: BundleUpdater, payload: Bootstrap): Promise<void> {
  const retired = retiredIds(payload)
  if (!retired.length) return
  const [{ bundles }, { bundle: running }] = await Promise.all([updater.list(), updater.current()])
  const retiredBundles = bundles.filter(({ id, version }) => retired.includes(version) && id !== running.id)
  if (retiredBundles.some(({ id }) => id === useBundleStore.getState().pending)) {
    // The deleted bundle was due to start next.
    await (running.id === BUILTIN ? updater.reset() : updater.next({ id: running.id }))
    useBundleStore.setState({ pending: null })
  }
  await Promise.allSettled(retiredBundles.map(({ id }) => updater.delete({ id })))
}

const runningDownload = async (updater: BundleUpdater) => downloadedId((await updater.current()).bundle)

/** Not every record has a checksum. The shell verifies each download against the offered one anyway. */
const isGenuine = ({ checksum }: BundleRecord, offer: BundleRelease) => !checksum || checksum.toLowerCase() === offer.sha256.toLowerCase()

/** Returns the offered bundle, from this device if it is intact, or else downloaded. Other bundles with its label are deleted. */
async function downloadBundle(updater: BundleUpdater, offer: BundleRelease): Promise<BundleRecord> {
  const { bundles } = await updater.list()
  const known = bundles.filter(({ version }) => version === offer.id)
  const sound = known.find((bundle) => canStart(bundle) && isGenuine(bundle, offer))
  if (sound) return sound
  await Promise.allSettled(known.map(({ id }) => updater.delete({ id })))
  const bundle = await updater.download({ url: offer.url, version: offer.id, checksum: offer.sha256 })
  if (isGenuine(bundle, offer)) return bundle
  await updater.delete({ id: bundle.id })
  throw new Error('the bundle is not what was offered')
}

/** The bundle that this run has already staged. After a failure, the next payload tries again. */
let stagedBundleId: string | null = null

async function stage(updater: BundleUpdater, offer: BundleRelease): Promise<void> {
  if (offer.id === stagedBundleId) return
  if ((await runningDownload(updater)) !== offer.id) {
    const { id } = await downloadBundle(updater, offer)
    await updater.next({ id })
    useBundleStore.getState().stage(id)
  }
  stagedBundleId = offer.id
}

async function followRelease(updater: BundleUpdater, payload: Bootstrap): Promise<void> {
  await readAppInfo()
  if (useRunningApp.getState().dev) return
  await deleteRetiredBundles(updater, payload).catch(() => {})

  const { pending, retire } = useBundleStore.getState()
  const retired = retiredIds(payload).includes(currentBundleId())
  // A downloaded bundle can always be replaced by the built-in one. The built-in one needs a staged replacement, or a sheet that can't be
  // closed would lock the user out.
  if (retired) retire(pending !== null || (await runningDownload(updater).catch(() => null)) !== null)

  const decision = updateFromBootstrap(payload)
  if (decision.kind !== 'bundle' || retiredIds(payload).includes(decision.bundle.id)) return
  await stage(updater, decision.bundle)
  if (retired && useBundleStore.getState().pending) retire(true)
}

let busy = false

/** Applies the server's instructions about web bundles: deletes withdrawn ones and stages the offered one. Never fails. */
export async function stageBundle(payload: Bootstrap): Promise<void> {
  const updater = bundleUpdater()
  if (!updater || busy) return
  busy = true
  await followRelease(updater, payload).catch(() => {})
  busy = false
}
