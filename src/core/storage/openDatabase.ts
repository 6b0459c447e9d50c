import { SECOND } from '#/lib/time'

type Entry = [key: string, value: unknown]

export interface Database {
  read: (range?: IDBKeyRange) => Promise<Entry[]>
  /** Writes everything or nothing. Resolves to false if nothing was written, for example because the phone is full. */
  write: (put: readonly Entry[], remove?: readonly (string | IDBKeyRange)[]) => Promise<boolean>
  /** Closes the connection, so that the database can be deleted. */
  close: () => void
}

/** Some phones never respond. Those that are only slow need less than this. */
const MAX_OPENING_MS = 10 * SECOND

/**
 * A table of the phone's database. It never fails: without a database, reads return nothing and writes are dropped. Why not idb: it only
 * adds promises. Timeouts and full phones would still be handled here.
 */
export function openDatabase(name: string, table: string): Database {
  let opening: Promise<IDBDatabase | null> | null = null

  const openOnce = () =>
    new Promise<IDBDatabase | null>((resolve) => {
      let isLate = false
      const giveUpOpening = () => {
        clearTimeout(timer)
        isLate = true
        opening = null
        resolve(null)
      }
      const timer = setTimeout(giveUpOpening, MAX_OPENING_MS)
      try {
        const request = indexedDB.open(name, 1)
        request.onupgradeneeded = () => {
          if (!request.result.objectStoreNames.contains(table)) request.result.createObjectStore(table)
        }
        request.onerror = request.onblocked = giveUpOpening
        request.onsuccess = () => {
          clearTimeout(timer)
          if (isLate) return request.result.close()
          // The database is about to be deleted, or changed by a newer version of the app.
          request.result.onversionchange = close
          request.result.onclose = () => {
            opening = null
          }
          resolve(request.result)
        }
      } catch {
        giveUpOpening()
      }
    })

  function close(): void {
    void opening?.then((database) => database?.close())
    opening = null
  }

  async function runTransaction<T>(mode: IDBTransactionMode, none: T, work: (store: IDBObjectStore) => () => T): Promise<T> {
    opening ??= openOnce()
    const database = await opening
    if (!database) return none
    return new Promise((resolve) => {
      try {
        const transaction = database.transaction(table, mode)
        const result = work(transaction.objectStore(table))
        transaction.oncomplete = () => resolve(result())
        transaction.onerror = transaction.onabort = () => resolve(none)
      } catch {
        resolve(none)
      }
    })
  }

  return {
    close,
    read: (range) =>
      runTransaction<Entry[]>('readonly', [], (store) => {
        const [keys, values] = [store.getAllKeys(range), store.getAll(range)]
        return () => keys.result.map((key, k) => [String(key), values.result[k]])
      }),
    write: (put, remove = []) =>
      runTransaction('readwrite', false, (store) => {
        for (const [key, value] of put) store.put(value, key)
        for (const key of remove) store.delete(key)
        return () => true
      }),
  }
}
