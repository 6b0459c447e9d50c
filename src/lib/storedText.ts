/** Where kept stores name what the server can tell again: `keptStore` writes it, and a full storage reads it. */
export const MARKS_KEY = 'kv.marks'

/** Entries whose newest text found no room: an older one stands there, or none. */
export const outdated = new Set<string>()

/** Plain texts in local storage. What can't be read counts as absent. */
export function readText(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

/** Where storage is full, what the server can tell again makes room. What still can't be written is dropped. */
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
      // full of what nobody can give back, or refused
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

/** The app's own entries. */
export function storedNames(): string[] {
  try {
    return Object.keys(localStorage).filter((name) => name.startsWith('kv.'))
  } catch {
    return []
  }
}

export type Mark = 'phone' | 'account' | 'spare'

/** What the stores said of their entries, also those whose code isn't loaded yet. */
export function readMarks(): Record<string, Mark[]> {
  try {
    return JSON.parse(readText(MARKS_KEY) ?? '{}') ?? {}
  } catch {
    return {}
  }
}

const isSpare = (key: string) => key === 'kv.crash.q' || !!readMarks()[key]?.includes('spare')
