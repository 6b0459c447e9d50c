/** The databases of a phone in memory, by name. Each has one table. */
export type Databases = Map<string, Map<string, unknown>>

interface Range {
  includes: (key: string) => boolean
}

/** The ranges of keys that the app uses. */
export const keyRanges = {
  bound: (from: string, to: string): Range => ({ includes: (key) => from <= key && key <= to }),
  upperBound: (to: string, isOpen = false): Range => ({ includes: (key) => key < to || (key === to && !isOpen) }),
  lowerBound: (from: string, isOpen = false): Range => ({ includes: (key) => key > from || (key === from && !isOpen) }),
}

interface Request {
  result: unknown
  onsuccess?: () => void
}
interface Transaction {
  objectStore: () => object
  oncomplete?: () => void
  onabort?: () => void
}

/**
 * The part of IndexedDB that `core/storage/openDatabase` uses. A transaction that has begun is completed even if the app is killed, and a full
 * phone accepts those that only delete. Why not fake-indexeddb: it can't be full, and can't be read synchronously.
 */
export function databasesIn(databases: Databases, phone: () => { isDead: boolean; isFull: boolean }) {
  function transaction(table: Map<string, unknown>): Transaction {
    const changes: (() => void)[] = []
    let needsRoom = false
    const { isDead } = phone()
    const readings: (() => void)[] = []
    const reading = (find: () => unknown) => {
      const request: Request = { result: undefined }
      readings.push(() => {
        request.result = find()
      })
      return request
    }
    const keysIn = (range?: Range) => [...table.keys()].filter((key) => range?.includes(key) ?? true).sort()
    const store = {
      getAllKeys: (range?: Range) => reading(() => keysIn(range)),
      getAll: (range?: Range) => reading(() => keysIn(range).map((key) => structuredClone(table.get(key)))),
      put: (value: unknown, key: string) => {
        const copy = structuredClone(value)
        needsRoom = true
        changes.push(() => table.set(key, copy))
      },
      delete: (key: string | Range) =>
        changes.push(() => {
          for (const name of typeof key === 'string' ? [key] : keysIn(key)) table.delete(name)
        }),
    }
    const own: Transaction = { objectStore: () => store }
    // After all earlier transactions, as in a browser.
    setImmediate(() => {
      for (const read of readings) read()
      if (changes.length && (isDead || (needsRoom && phone().isFull))) return own.onabort?.()
      for (const change of changes) change()
      own.oncomplete?.()
    })
    return own
  }
  const answer = (result: unknown) => {
    const request: Request = { result }
    setImmediate(() => request.onsuccess?.())
    return request
  }
  return {
    databases: async () => [...databases.keys()].map((name) => ({ name })),
    deleteDatabase: (name: string) => answer(databases.delete(name)),
    open: (name: string) => {
      const table = databases.get(name) ?? new Map<string, unknown>()
      databases.set(name, table)
      return answer({ close: () => {}, transaction: () => transaction(table) })
    },
  }
}
