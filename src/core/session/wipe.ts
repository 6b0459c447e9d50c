import { storedOwner, storeLeftAccount } from '#/core/storage/persistedStore'
import { hasAccount } from './sessionStore'

/** The mode of a sign-out in progress. */
export const LEAVING_KEY = 'kv.leaving'

/**
 * Entries that belong to the phone, not to the user. By now, the session entry contains only the account that the phone remembers. Without
 * the others, the app would ask for a refused camera, start a faulty bundle, use the invite code of the installation again, or open this
 * user's notification for the next one.
 */
const KEPT = new Set(
  'kv.settings kv.perf kv.device kv.clock kv.session kv.marks kv.leaving kv.camera kv.ota.blocked kv.forgetting kv.install.opened kv.install.referrer kv.link.answered kv.push.tapped kv.reels.muted'.split(
    ' ',
  ),
)
/**
 * Data that exists only on this phone: games against the computer, the activity log, the count of ads, the settings of Explore, and quiet hours.
 * It stays until another user signs in.
 */
const ONLY_HERE =
  'kv.chess kv.football kv.ludo.match kv.quiz kv.rating kv.yahtzee.best kv.activity kv.ad.gaps kv.explore.settings kv.notifications'.split(
    ' ',
  )
/** The videos for coins that each account has watched today. The server continues its count when the user returns. */
const COUNTS = 'kv.ads.freecoins.'
const KEPT_CACHE = 'kv-assets-v1'

const isOurs = (name: string | undefined): name is string => !!name?.startsWith('kv-')

const deleteDatabase = (name: string) =>
  new Promise<void>((resolve) => {
    const request = indexedDB.deleteDatabase(name)
    request.onsuccess = request.onerror = () => resolve()
  })

/** Deletes databases and caches, such as conversations and voice messages. A database is deleted once all connections to it are closed. */
export async function deleteLocalFiles(): Promise<void> {
  const databases = (await indexedDB.databases()).map(({ name }) => name).filter(isOurs)
  const files = (await caches.keys()).filter((name) => isOurs(name) && name !== KEPT_CACHE)
  await Promise.all([...databases.map(deleteDatabase), ...files.map((name) => caches.delete(name))])
}

/** Removes all stored entries of the user. `isRemembered`: the phone remembers the account, if there is one. */
export function wipeLocalData(isRemembered: boolean): void {
  const returns = isRemembered && hasAccount()
  const isKept = (key: string) => KEPT.has(key) || (returns && (ONLY_HERE.includes(key) || key.startsWith(COUNTS)))
  try {
    sessionStorage.clear()
    for (const key of Object.keys(localStorage)) if (key.startsWith('kv.') && !isKept(key)) localStorage.removeItem(key)
    if (returns) storeLeftAccount(storedOwner())
  } catch {
    // storage is unavailable, so it is empty
  }
}

/**
 * Blocks all writes until the page reloads, because stores, token refreshes and messages could still save data. Only for a page that is
 * about to close.
 */
export function sealStorage(): void {
  const throwSignedOut = () => {
    throw new DOMException('signed out', 'InvalidStateError')
  }
  Storage.prototype.setItem = () => {}
  IDBFactory.prototype.open = throwSignedOut
  CacheStorage.prototype.open = async () => throwSignedOut()
}
