import { isOnWifi } from '#/core/device/connection'
import { loadOnce } from '#/lib/loadOnce'
import { ASSET_CACHE, remoteAssets } from './remoteAssets'

/** The app's only service worker, which notifications also use. */
const WORKER_SCRIPT = '/sw.js'

let hasWaited = false

/**
 * Whether the service worker controls this page, without which the paths of remote assets don't work. After a failure, such as offline, the
 * next call tries again.
 */
export const registerAssetWorker = loadOnce(async (): Promise<boolean> => {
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
})

const known = new Set<string>()

async function ensureCached(path: string): Promise<boolean> {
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

/** Downloads remote assets to this device. Returns true if all are available. Paths of other files are ignored. */
export async function ensureAssets(paths: readonly string[]): Promise<boolean> {
  const wanted = paths.filter((path) => remoteAssets.on && path in remoteAssets.files)
  if (!wanted.length) return true
  if (!(await registerAssetWorker())) return false
  return (await Promise.all(wanted.map(ensureCached))).every(Boolean)
}

const ROOM_BYTES = 24 * 2 ** 20
/** Without enough storage, all files would be downloaded again at every start. */
async function hasRoom(): Promise<boolean> {
  const { quota, usage = 0 } = (await navigator.storage?.estimate?.().catch(() => undefined)) ?? {}
  return quota === undefined || quota - usage > ROOM_BYTES
}

async function fetchAll(): Promise<void> {
  if (!isOnWifi()) return
  await navigator.storage?.persist?.().catch(() => false)
  for (const path of Object.keys(remoteAssets.files)) {
    if (!isOnWifi() || !(await hasRoom())) return
    await ensureCached(path)
  }
}

/** Downloads all remote assets in advance: half a minute after the start, one by one, only on Wi-Fi. */
export async function warmAssetCache(): Promise<void> {
  if (await registerAssetWorker()) setTimeout(fetchAll, 30_000)
}
