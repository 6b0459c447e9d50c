import { perUserMemory } from '#/core/storage/persistedStore'
import { pause, SECOND } from '#/lib/time'

/**
 * What requests are about. Each write says which topics it changes, and each read which ones it contains. That is all that their authors have
 * to know: a response that may lack one of the user's changes never reaches its caller, because `apiRequest` reads again.
 */
export type Topic =
  | 'account'
  | 'awards'
  | 'blocks'
  | 'comments'
  | 'cups'
  | 'followers'
  | 'friends'
  | 'games'
  | 'gifts'
  | 'invites'
  | 'leagues'
  | 'likes'
  | 'missions'
  | 'notifications'
  | 'photos'
  | 'posts'
  | 'style'
  | 'tickets'
  | 'wallet'
  | 'wheel'

interface Write {
  changes: readonly Topic[]
  ended: Promise<unknown>
}

const memory = perUserMemory(() => ({
  /** Those on their way to the server. */
  writes: new Set<Write>(),
  /** When the last write about a topic ended, as `performance.now()`. */
  changedAt: new Map<Topic, number>(),
  /** When a caller last got a response about a topic. */
  readAt: new Map<Topic, number>(),
  /** Topics whose last response lacks a write. They are read again once no write about them is on its way. */
  outdated: new Set<Topic>(),
}))

const pendingWrites = (reads?: readonly Topic[]) =>
  [...memory().writes].filter(({ changes }) => changes.some((topic) => !reads || reads.includes(topic)))
const hasChangedSince = (time: number, reads?: readonly Topic[]) =>
  [...memory().changedAt].some(([topic, at]) => at > time && (!reads || reads.includes(topic)))

/**
 * Whether data from this time (`performance.now()`) may lack one of the user's changes. Only needed for a response about nearly everything, such
 * as `/me`, which can't be read again after each change.
 */
export const mayLack = (topics: readonly Topic[], since: number): boolean =>
  pendingWrites(topics).length > 0 || hasChangedSince(since, topics)

/** After this time, a response no longer waits for writes. What it lacks is read again after the last of them. */
const MAX_WAIT_MS = 2 * SECOND

/** Reads something, and again if a write has changed it meanwhile, because the response may lack that. Without `reads`, any write counts. */
export async function readCurrent<T>(read: () => Promise<T>, reads?: readonly Topic[]): Promise<T> {
  let response: T
  let requestedAt: number
  let waitUntil = Number.POSITIVE_INFINITY
  do {
    requestedAt = performance.now()
    response = await read()
    waitUntil = Math.min(waitUntil, performance.now() + MAX_WAIT_MS)
    const writes = pendingWrites(reads)
    if (writes.length) await Promise.race([Promise.all(writes.map(({ ended }) => ended)), pause(waitUntil - performance.now())])
  } while (hasChangedSince(requestedAt, reads) && performance.now() < waitUntil)
  const { readAt, outdated } = memory()
  for (const topic of reads ?? []) {
    readAt.set(topic, performance.now())
    if (hasChangedSince(requestedAt, [topic])) outdated.add(topic)
  }
  // The caller shows the response first.
  setTimeout(readOutdatedAgain)
  return response
}

/**
 * Sends a write. `apiRequest` calls this by itself; only what is sent over the socket needs it. `madeAt`: when the user made the change, as
 * `performance.now()`. What was read since then is read again afterwards.
 */
export async function trackWrite<T>(send: () => Promise<T>, changes: readonly Topic[], madeAt = performance.now()): Promise<T> {
  if (!changes.length) return send()
  // If another user enters meanwhile, it isn't their write.
  const { writes, changedAt, readAt, outdated } = memory()
  const response = send()
  const write = { changes, ended: response.catch(() => {}) }
  writes.add(write)
  try {
    await response
    for (const topic of changes) if (readAt.get(topic)! > madeAt) outdated.add(topic)
    return response
  } finally {
    writes.delete(write)
    for (const topic of changes) changedAt.set(topic, performance.now())
    // Another write about the same may follow at once.
    setTimeout(readOutdatedAgain)
  }
}

/** For changes that are no tracked write, such as an upload, which takes too long to wait for it. */
export function noteChange(...topics: readonly Topic[]): void {
  for (const topic of topics) memory().changedAt.set(topic, performance.now())
}

let readTopicAgain = (_: Topic): void => {}
/** Called by `app/staleLists.ts`, which knows the features behind the topics. */
export const provideTopicReaders = (read: typeof readTopicAgain): void => {
  readTopicAgain = read
}

function readOutdatedAgain(): void {
  const { outdated } = memory()
  for (const topic of outdated) if (!pendingWrites([topic]).length && outdated.delete(topic)) readTopicAgain(topic)
}
