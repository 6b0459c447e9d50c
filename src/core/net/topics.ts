import { perUserMemory } from '#/core/storage/persistedStore'
import { pause, SECOND } from '#/lib/time'
import { oldestOpenRead } from './openReads'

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
}))

const pendingWrites = (reads?: readonly Topic[]) =>
  [...memory().writes].filter(({ changes }) => changes.some((topic) => !reads || reads.includes(topic)))
const hasChangedSince = (time: number, reads?: readonly Topic[]) =>
  [...memory().changedAt].some(([topic, at]) => at > time && (!reads || reads.includes(topic)))

/**
 * Whether data may lack one of the user's changes. `since`: when it was current, as `performance.now()`. By default, it is the response that is
 * being applied. That is only needed for one about nearly everything, such as `/me`, which can't be read again after each change.
 */
export const mayLack = (topics: readonly Topic[], since = oldestOpenRead()): boolean =>
  pendingWrites(topics).length > 0 || hasChangedSince(since, topics)

/** A read doesn't wait longer than this for a write. If the write arrives after that, the topic is read again. */
const MAX_WAIT_MS = 2 * SECOND

/** Reads something, and again if a write has changed it meanwhile, because the response may lack that. Without `reads`, any write counts. */
export async function readCurrent<T>(read: () => Promise<T>, reads?: readonly Topic[]): Promise<T> {
  const requestedAt = performance.now()
  const response = await read()
  const writes = pendingWrites(reads)
  if (writes.length) await Promise.race([Promise.all(writes.map(({ ended }) => ended)), pause(MAX_WAIT_MS)])
  if (hasChangedSince(requestedAt, reads)) return readCurrent(read, reads)
  for (const topic of reads ?? []) memory().readAt.set(topic, performance.now())
  return response
}

/**
 * Sends a write. `apiRequest` calls this by itself; only what is sent over the socket needs it. `madeAt`: when the user made the change, as
 * `performance.now()`. What was read since then is read again afterwards.
 */
export async function trackWrite<T>(send: () => Promise<T>, changes: readonly Topic[], madeAt = performance.now()): Promise<T> {
  if (!changes.length) return send()
  const { writes } = memory()
  const response = send()
  const write = { changes, ended: response.catch(() => {}) }
  writes.add(write)
  try {
    await response
    // Another write about the same may follow at once.
    setTimeout(readAgainSince, 0, madeAt, changes)
    return response
  } finally {
    writes.delete(write)
    noteChange(...changes)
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

function readAgainSince(time: number, changes: readonly Topic[]): void {
  const { readAt } = memory()
  for (const topic of changes) if (readAt.get(topic)! > time && !pendingWrites([topic]).length) readTopicAgain(topic)
}
