import { useShallow } from 'zustand/react/shallow'
import { useAccountStore } from '#/core/access/accountStore'
import { serverNow } from '#/core/clock/serverClock'
import { onSessionChange } from '#/core/session/sessionChange'
import { hasSession } from '#/core/session/tokens'
import { newId } from '#/lib/newId'
import { onReturnOrReconnect } from '../connection/onReturnOrReconnect'
import type { ApiError } from '../request/apiErrors'
import { hasSampleId } from '../request/sampleIds'
import type { Topic } from '../request/topics'
import { addKind, removeReplaced, requestsEnded, sendAfterPause, sendWrites } from './sendWrites'
import {
  acceptedWrites,
  addWrite,
  changeWrite,
  endedWrites,
  errorOf,
  isSameCall,
  latestWrites,
  removeWrites,
  resultOf,
  type StoredWrite,
  useStoredWrites,
  type WriteResult,
  waitingWrites,
  writesLike,
} from './storedWrites'
import type { QueuedWriteName } from './writeNames'

/*
 * The way of a write: `enqueue` stores it (`storedWrites.ts`), and `sendWrites.ts` sends it, by the rules in `unsentQueues.ts`. Once
 * accepted, it is removed. Until then, it is
 *
 * - `waiting`: it is sent, and repeated with the same key. A later write about the same thing replaces it.
 * - `late`: an attempt has timed out, so the server may still execute it. It is repeated all the same, and a later write follows it.
 * - `restricted`: it waits until a restriction of the account has ended.
 * - `refused`: the server has refused it for good. It is removed, unless the phone still shows it.
 * - `expired`: it had no response for a day. It is treated like a refused one, and sent again only by the user.
 */

interface Call {
  /** Default: POST. */
  method?: 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  path: string
  json?: object
}

/** A type of write that must reach the server eventually. `Data` is stored with each entry, so it must be plain data. */
export interface QueuedWriteOptions<Data> {
  call: (data: Data) => Call
  /** See `WriteOptions`. */
  changes: readonly Topic[]
  /** For switches: of several writes about the same thing, only the last one counts. Without it, every write counts. */
  dedupeKey?: (data: Data) => string | number
  /**
   * Runs before each attempt, for a request that could be wrong when it is sent late, or that another one must precede. False cancels it, and
   * a failure postpones it.
   */
  isStillValid?: (data: Data) => Promise<boolean>
  /** Whether the response contains what `onSuccess` reads. Otherwise it counts as lost. */
  isValidResponse?: (response: unknown) => boolean
  /** `isRepeated`: the server may have received an earlier attempt, and repeat its response from then. */
  onSuccess?: (data: Data, response: unknown, isRepeated: boolean) => void
  /** If a restriction of the account refuses it, it waits until that has ended. */
  waitsForRestriction?: true
  /**
   * The server has refused it for good: take back what the phone shows. Null: there is nothing to take back. Doesn't run if the user has
   * changed their mind since. If it returns `'stays'`, the phone still shows the write, which isn't sent again, and this runs once more after
   * each start.
   */
  onRefused: ((data: Data, error: ApiError) => unknown) | null
  /**
   * Runs after a day, in place of the next attempt, because the server may have forgotten the idempotency key and would execute the request
   * again. May return `'stays'`, too. Without it, the write never expires.
   */
  onExpired?: (data: Data) => unknown
  /** Runs after each attempt to send, with any result. */
  onSettled?: () => unknown
  /** For something that changes with each keystroke, such as a text: how long to wait for a later write about the same thing, in ms. */
  pause?: number
}

interface Write<Data> {
  data: Data
  at: number
  /** The time of the last attempt, if the server may have received it. */
  sentAt?: number
  /** The server has refused it, or it has expired. */
  error?: ApiError
}

interface QueuedWrites<Data> {
  /**
   * Stores the write and sends it as soon as possible, for a guest without an account once they have one. Never fails, and needn't be
   * awaited. A write about a sample is dropped.
   */
  enqueue: (data: Data) => Promise<WriteResult>
  /** Cancels waiting writes about the same thing, because the user has undone it. Resolves after pending requests have finished. */
  cancel: (data: Data) => Promise<void>
  /** Writes without a response, the oldest first. Lay their `data` over what the server sends. */
  pending: () => Write<Data>[]
  /** For a response that doesn't name its topics: pending writes, and those accepted since its request (see `requestTimeOf`). */
  newerThan: (requestedAt: number) => Write<Data>[]
  /** Refused and expired writes that the phone still shows. */
  refused: () => Write<Data>[]
  /** For a component: pending and refused ones. */
  useAll: () => Write<Data>[]
  /** Sends waiting writes now. Resolves after one round, even without a response. */
  send: () => Promise<void>
}

/** Registers a kind of write. The name identifies stored entries. */
export function queuedWrite<Data>(name: QueuedWriteName, options: QueuedWriteOptions<Data>): QueuedWrites<Data> {
  addKind(name, options as QueuedWriteOptions<unknown>)
  const dedupeKeyOf = (data: Data) => {
    const thing = options.dedupeKey?.(data)
    return thing === undefined ? null : String(thing)
  }
  const toWrite = (write: StoredWrite): Write<Data> => ({
    data: write.data as Data,
    at: write.at,
    sentAt: write.sentAt,
    error: errorOf(write),
  })
  return {
    enqueue: async (data) => {
      const write: StoredWrite = { kind: name, dedupeKey: dedupeKeyOf(data), key: newId(), data, at: serverNow(), ...options.call(data) }
      // Actions on samples stay on this phone. All other writes wait for an account if there is none.
      if (hasSampleId(write.path, [write.json, data])) return {}
      const last = writesLike(write).at(-1)
      const isSame = last && last.status !== 'refused' && isSameCall(last, write)
      // If the same write has expired, the server may have executed it, so it keeps its key.
      if (isSame) changeWrite(last, { at: write.at, status: last.status === 'expired' ? undefined : last.status })
      else addWrite(write)
      removeReplaced(write)
      await sendAfterPause(name)
      return resultOf(isSame ? last : write)
    },
    cancel: async (data) => {
      const cancelled = writesLike({ kind: name, dedupeKey: dedupeKeyOf(data) })
      removeWrites(cancelled)
      await requestsEnded(cancelled)
    },
    pending: () => latestWrites(waitingWrites(name)).map(toWrite),
    newerThan: (requestedAt) => latestWrites([...acceptedWrites(name, requestedAt), ...waitingWrites(name)]).map(toWrite),
    refused: () => endedWrites(name).map(toWrite),
    useAll: () => useStoredWrites(useShallow(({ entries }) => entries.filter(({ kind }) => kind === name))).map(toWrite),
    send: () => sendWrites(name),
  }
}

/** The kind of each unanswered write. */
export const queuedKinds = (): string[] => waitingWrites().map(({ kind }) => kind)

/** Sends all waiting writes, including those whose code isn't loaded. */
export async function sendQueuedWrites(): Promise<void> {
  await Promise.all([...new Set(queuedKinds())].map(sendWrites))
}

/** What was done without an account waits for one, however long that takes, and expires only afterwards. */
function beginSession(): void {
  if (hasSession())
    useStoredWrites.setState(({ entries }) => ({ entries: entries.map((write) => (write.sentAt ? write : { ...write, at: serverNow() })) }))
  void sendQueuedWrites()
}
// Until the session change is complete, waiting writes may belong to the previous account.
onSessionChange(() => queueMicrotask(beginSession))
onReturnOrReconnect(sendQueuedWrites)
// A restriction may have ended. The account may be changing, too.
useAccountStore.subscribe(({ sanctions }, before) => {
  if (sanctions !== before.sanctions) queueMicrotask(sendQueuedWrites)
})
