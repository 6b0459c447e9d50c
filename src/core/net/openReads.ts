import { MINUTE } from '#/lib/time'

interface Read {
  startedAt: number
  openedAt: number
}

/** Requests whose response may still have to be applied. */
const openReads = new Set<Read>()

/**
 * Call this when a read begins, and the returned function once its response has been applied. Meanwhile, `recent()` of queued writes includes
 * those that the server has answered since, because the response may lack them. `apiRequest` does both for responses that are applied at
 * once. `startedAt`: for one that arrived earlier.
 */
export function openRead(startedAt = performance.now()): () => void {
  const read = { startedAt, openedAt: performance.now() }
  openReads.add(read)
  return () => void openReads.delete(read)
}

/** When the oldest open read began. Changes made since then may be missing in the response that is being applied. */
export function oldestOpenRead(): number {
  const now = performance.now()
  // Something that takes longer doesn't hold back the changes of other phones.
  return Math.min(...[...openReads].flatMap(({ startedAt, openedAt }) => (now - openedAt < MINUTE ? startedAt : [])))
}
