import { perUserMemory } from '#/core/storage/persistedStore'
import { MINUTE } from '#/lib/time'

interface Read {
  startedAt: number
  openedAt: number
}

/** Responses that are being applied. */
const openReads = new Set<Read>()

/**
 * Call this when a response has to wait before it is applied, for example for code, and the returned function once it has been applied.
 * Meanwhile, `recent()` and `isResponseOlder` know that it may lack later changes. `apiRequest` does both for responses that are applied at
 * once. `startedAt`: when it was requested.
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

/**
 * Remembers when things have changed on this phone, so that an older response doesn't undo it. Queued writes don't need this: they have
 * `recent()`. `Id` distinguishes several things, such as posts.
 */
export function trackChanges<Id = void>() {
  const changedAt = perUserMemory(() => new Map<Id, number>())
  return {
    /** Call this once the server has accepted the change. */
    note: (id: Id): void => void changedAt().set(id, performance.now()),
    /** Whether the response that is being applied was requested before the last change. */
    isResponseOlder: (id: Id, requestedAt = oldestOpenRead()): boolean => changedAt().get(id)! > requestedAt,
  }
}
