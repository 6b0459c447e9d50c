import { isOnWifi } from '#/core/device/connection'
import { ASSET_CACHE, remoteAssets } from './remoteAssets'

/** The app's one service worker. Notifications register the same script. */
const WORKER_SCRIPT = '/sw.js'

let hasWaited = false

async function takeControl(): Promise<boolean> {
  if (!remoteAssets.on || !('serviceWorker' in navigator)) return false
  const workers = navigator.serviceWorker
  try {
    await workers.register(WORKER_SCRIPT, { scope: '/' })
  } catch {
    return false
  }
  if (!workers.controller && !hasWaited) {
    hasWaited = true
    await new Promise((resolve) => {
      workers.addEventListener('controllerchange', resolve, { once: true })
      setTimeout(resolve, 8000)
    })
  }
  return workers.controller !== null
}

let control: Promise<boolean> | undefined

/** Whether the worker serves this page, so that the paths of remote assets lead somewhere. A no, as without a network, isn't the last word. */
export function registerAssetWorker(): Promise<boolean> {
  control ??= takeControl().then((has) => {
    if (!has) control = undefined
    return has
  })
  return control
}

const known = new Set<string>()

async function ensure(path: string): Promise<boolean> {
  if (known.has(path)) return true
  try {
    const cache = await caches.open(ASSET_CACHE)
    const isKept = async () => (await cache.match(remoteAssets.base + remoteAssets.files[path])) !== undefined
    if (!(await isKept())) {
      const reply = await fetch(path)
      await reply.body?.cancel()
      if (!(await isKept())) return false
    }
    known.add(path)
    return true
  } catch {
    return false
  }
}

/** Brings remote assets to this device. True when all of them are here; paths that are no remote assets don't matter. */
export async function ensureAssets(paths: readonly string[]): Promise<boolean> {
  const wanted = paths.filter((path) => remoteAssets.on && path in remoteAssets.files)
  if (!wanted.length) return true
  if (!(await registerAssetWorker())) return false
  return (await Promise.all(wanted.map(ensure))).every(Boolean)
}

const ROOM_BYTES = 24 * 2 ** 20
/** A phone that can't keep the files would fetch all of them again at every start. */
async function hasRoom(): Promise<boolean> {
  const { quota, usage = 0 } = (await navigator.storage?.estimate?.().catch(() => undefined)) ?? {}
  return quota === undefined || quota - usage > ROOM_BYTES
}

async function fetchAll(): Promise<void> {
  if (!isOnWifi()) return
  await navigator.storage?.persist?.().catch(() => false)
  for (const path of Object.keys(remoteAssets.files)) {
    if (!isOnWifi() || !(await hasRoom())) return
    await ensure(path)
  }
}

/** Fetches every remote asset ahead of its use: half a minute after the start, one by one, and on Wi-Fi only. */
export async function warmAssetCache(): Promise<void> {
  if (await registerAssetWorker()) setTimeout(fetchAll, 30_000)
}
