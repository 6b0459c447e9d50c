import { vi } from 'vitest'

/** Gives the modules under a test in Node a local storage. What it returns are its entries, to be set, read and cleared. */
export function giveLocalStorage(): Map<string, string> {
  const entries = new Map<string, string>()
  const storage = {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, value: string) => entries.set(key, value),
    removeItem: (key: string) => entries.delete(key),
  }
  // A browser's lists its entries as its own properties.
  const listed = new Proxy(storage, {
    ownKeys: () => [...entries.keys()],
    getOwnPropertyDescriptor: (_, key) => ({ value: entries.get(String(key)), configurable: true, enumerable: true }),
  })
  vi.stubGlobal('localStorage', listed)
  return entries
}
