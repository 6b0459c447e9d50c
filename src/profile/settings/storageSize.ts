const MEBIBYTE = 1_048_576

/** Formats a size in megabytes or gigabytes. */
export function formatStorageSize(bytes: number, num: (value: number) => string, megabytes: string, gigabytes: string): string {
  const size = bytes / MEBIBYTE
  return size >= 1024 ? `${num(Math.round((size / 1024) * 10) / 10)} ${gigabytes}` : `${num(Math.round(size))} ${megabytes}`
}

/** Would be rounded to almost nothing. */
export const isTiny = (bytes: number): boolean => bytes > 0 && bytes < MEBIBYTE

/** The storage used by the app on this device; null if unknown. */
export async function measureStorage(): Promise<number | null> {
  try {
    return (await navigator.storage.estimate()).usage ?? null
  } catch {
    return null
  }
}

/** Deletes all caches. Returns false if that fails. */
export async function clearCaches(): Promise<boolean> {
  try {
    const names = 'caches' in globalThis ? await caches.keys() : []
    await Promise.all(names.map((name) => caches.delete(name)))
    return true
  } catch {
    return false
  }
}
