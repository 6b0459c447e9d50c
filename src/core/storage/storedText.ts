/** The entry where `persistedStore` marks what the server can send again. It is read here when the storage is full. */
export const MARKS_KEY = 'kv.marks'

/** Entries whose latest text didn't fit. The storage has an older text, or none. */
export const outdated = new Set<string>()

/** Plain texts in local storage. Unreadable ones count as missing. */
export function readText(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

/** If the storage is full, what the server can send again is removed to make room. A text that still doesn't fit is dropped. */
export function writeText(key: string, text: string | null | undefined): void {
  if (!text) {
    removeText(key)
    return
  }
  outdated.delete(key)
  try {
    localStorage.setItem(key, text)
  } catch {
    if (isSpare(key)) return
    try {
      for (const other of storedNames()) if (isSpare(other)) removeText(other)
      localStorage.setItem(key, text)
    } catch {
      // full of data that can't be replaced, or refused
      outdated.add(key)
    }
  }
}

export function removeText(key: string): void {
  outdated.delete(key)
  try {
    localStorage.removeItem(key)
  } catch {
    // refused
  }
}

/** Reads a JSON value; null if it is missing or damaged. */
export function readJson(key: string): unknown {
  try {
    return JSON.parse(readText(key) ?? 'null')
  } catch {
    return null
  }
}

export const writeJson = (key: string, value: unknown): void => writeText(key, JSON.stringify(value))

/** The app's own entries. */
export function storedNames(): string[] {
  try {
    return Object.keys(localStorage).filter((name) => name.startsWith('kv.'))
  } catch {
    return []
  }
}

export type Mark = 'phone' | 'firstAccount' | 'account' | 'spare'

/** The marks of all entries, including those whose store isn't loaded yet. */
export const readMarks = (): Record<string, Mark[]> => (readJson(MARKS_KEY) ?? {}) as Record<string, Mark[]>

const isSpare = (key: string) => key === 'kv.crash.q' || !!readMarks()[key]?.includes('spare')
