const MEBIBYTE = 1_048_576

/** How much room something takes, as a person would say it. */
export function formatStorageSize(bytes: number, num: (value: number) => string, megabytes: string, gigabytes: string): string {
  const size = bytes / MEBIBYTE
  return size >= 1024 ? `${num(Math.round((size / 1024) * 10) / 10)} ${gigabytes}` : `${num(Math.round(size))} ${megabytes}`
}

/** Too little to count. */
export const isTiny = (bytes: number): boolean => bytes > 0 && bytes < MEBIBYTE

/** What the app's data takes on this device; null where nobody knows. */
export async function measureStorage(): Promise<number | null> {
  try {
    return (await navigator.storage.estimate()).usage ?? null
  } catch {
    return null
  }
}

/** Empties every cache. False when one of them stayed. */
export async function clearCaches(): Promise<boolean> {
  try {
    const names = 'caches' in globalThis ? await caches.keys() : []
    await Promise.all(names.map((name) => caches.delete(name)))
    return true
  } catch {
    return false
  }
}
