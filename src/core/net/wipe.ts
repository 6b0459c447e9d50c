/** How somebody is leaving, until all that is theirs is gone. */
export const LEAVING_KEY = 'kv.leaving'

/** What belongs to the phone and not to the person. The session entry is emptied before the wipe, but for the account known to the phone. */
const KEPT = ['kv.settings', 'kv.perf', 'kv.device', 'kv.clock', 'kv.session', LEAVING_KEY]
const KEPT_CACHE = 'kv-assets-v1'

const isOurs = (name: string | undefined): name is string => !!name?.startsWith('kv-')

const deleteDatabase = (name: string) =>
  new Promise<void>((resolve) => {
    const request = indexedDB.deleteDatabase(name)
    request.onsuccess = request.onerror = () => resolve()
  })

/** Deletes the databases and caches: conversations, voice notes. A database goes once every open handle has let go of it. */
export async function deleteLocalFiles(): Promise<void> {
  const databases = (await indexedDB.databases()).map(({ name }) => name).filter(isOurs)
  const files = (await caches.keys()).filter((name) => isOurs(name) && name !== KEPT_CACHE)
  await Promise.all([...databases.map(deleteDatabase), ...files.map((name) => caches.delete(name))])
}

/** Removes every entry of the person. */
export function wipeLocalData(): void {
  try {
    sessionStorage.clear()
    for (const key of Object.keys(localStorage)) if (key.startsWith('kv.') && !KEPT.includes(key)) localStorage.removeItem(key)
  } catch {
    // storage is refused, so there is nothing in it
  }
}

/**
 * From here to the reload nothing can be stored, whatever still runs: a store that saves late, a reply with new tokens, a message
 * that arrives. Only for a page that is about to go.
 */
export function sealStorage(): void {
  const refuse = () => {
    throw new DOMException('signed out', 'InvalidStateError')
  }
  Storage.prototype.setItem = () => {}
  IDBFactory.prototype.open = refuse
  CacheStorage.prototype.open = async () => refuse()
}
