import type { Bootstrap } from '#/core/net/bootstrapStore'
import { isBundleBlocked } from './blockedBundles'
import { useBundleStore } from './bundleStore'
import { BUILTIN, type BundleRecord, type BundleUpdater, bundleUpdater, canStart, downloadedId } from './bundleUpdater'
import { currentBundleId, readAppInfo, useRunningApp } from './runningApp'
import { type BundleRelease, updateFromBootstrap } from './updateDecision'

const retiredIds = ({ bundles_retired }: Bootstrap): string[] => (Array.isArray(bundles_retired) ? bundles_retired : [])

async function deleteRetiredBundles(updater: BundleUpdater, payload: Bootstrap): Promise<void> {
  const retired = retiredIds(payload)
  if (!retired.length) return
  const [{ bundles }, { bundle: running }] = await Promise.all([updater.list(), updater.current()])
  const gone = bundles.filter(({ id, version }) => retired.includes(version) && id !== running.id)
  if (gone.some(({ id }) => id === useBundleStore.getState().pending)) {
    // It would have been the next to start.
    await (running.id === BUILTIN ? updater.reset() : updater.next({ id: running.id }))
    useBundleStore.setState({ pending: null })
  }
  await Promise.allSettled(gone.map(({ id }) => updater.delete({ id })))
}

const runningDownload = async (updater: BundleUpdater) => downloadedId((await updater.current()).bundle)

/** A record needn't tell its digest: the shell is given the right one with the download, and compares it by itself. */
const isGenuine = ({ checksum }: BundleRecord, offer: BundleRelease) => !checksum || checksum.toLowerCase() === offer.sha256.toLowerCase()

/** A bundle on this device that is what the server offers, byte for byte. Others under its label are deleted. */
async function obtain(updater: BundleUpdater, offer: BundleRelease): Promise<BundleRecord> {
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

/** The bundle id that this run has dealt with. After a failure the next payload tries again. */
let stagedBundleId: string | null = null

async function stage(updater: BundleUpdater, offer: BundleRelease): Promise<void> {
  if (offer.id === stagedBundleId) return
  if ((await runningDownload(updater)) !== offer.id) {
    const { id } = await obtain(updater, offer)
    await updater.next({ id })
    useBundleStore.getState().stage(id)
  }
  stagedBundleId = offer.id
}

async function follow(updater: BundleUpdater, payload: Bootstrap): Promise<void> {
  await readAppInfo()
  if (useRunningApp.getState().dev) return
  await deleteRetiredBundles(updater, payload).catch(() => {})

  const { pending, retire } = useBundleStore.getState()
  const retired = retiredIds(payload).includes(currentBundleId())
  // Whoever runs a downloaded bundle can always go back to the built-in one. The built-in one itself is left only for a
  // replacement that is ready: without one, a sheet that can't be closed would lock the person out.
  if (retired) retire(pending !== null || (await runningDownload(updater).catch(() => null)) !== null)

  const decision = updateFromBootstrap(payload)
  if (decision.kind !== 'bundle' || isBundleBlocked(decision.bundle.id) || retiredIds(payload).includes(decision.bundle.id)) return
  await stage(updater, decision.bundle)
  if (retired && useBundleStore.getState().pending) retire(true)
}

let busy = false

/** Follows the server's word on web bundles: drops what is withdrawn and makes what is offered ready to start. Never fails. */
export async function stageBundle(payload: Bootstrap): Promise<void> {
  const updater = bundleUpdater()
  if (!updater || busy) return
  busy = true
  await follow(updater, payload).catch(() => {})
  busy = false
}
