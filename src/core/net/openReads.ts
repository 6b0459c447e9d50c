import { MINUTE } from '#/lib/time'

interface Read {
  startedAt: number
  openedAt: number
}

/** Responses that are being applied. */
const openReads = new Set<Read>()

/**
 * Call this when a response has to wait before it is applied, for example for code, and the returned function once it has been applied.
 * Meanwhile, `recent()` and `mayLack` know that it may lack later changes. `apiRequest` does both for responses that are applied at once. `startedAt`: when it was requested.
 */
export function openRead(startedAt = performance.now()): () => void {
  const read = { startedAt, openedAt: performance.now() }
  openReads.add(read)
  return () => void openReads.delete(read)
}

/** When the response that is being applied was requested. Of several ones, the oldest counts. */
export function oldestOpenRead(): number {
  const now = performance.now()
  // Something that takes longer doesn't hold back the changes of other phones.
  return Math.min(...[...openReads].flatMap(({ startedAt, openedAt }) => (now - openedAt < MINUTE ? startedAt : [])))
}
