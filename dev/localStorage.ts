import { vi } from 'vitest'

/** Provides local storage to modules under test in Node. Returns its entries, which the test can set, read and clear. */
export function giveLocalStorage(): Map<string, string> {
  const entries = new Map<string, string>()
  const storage = {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, value: string) => entries.set(key, value),
    removeItem: (key: string) => entries.delete(key),
  }
  // In a browser, the entries are also own properties.
  const listed = new Proxy(storage, {
    ownKeys: () => [...entries.keys()],
    getOwnPropertyDescriptor: (_, key) => ({ value: entries.get(String(key)), configurable: true, enumerable: true }),
  })
  vi.stubGlobal('localStorage', listed)
  return entries
}
