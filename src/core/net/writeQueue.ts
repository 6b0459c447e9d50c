import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import type { QueuedWriteName } from '#/app/queuedWrites'
import { isSanctionActive } from '#/core/access/accountStore'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { captureError } from '#/core/crash'
import { namesSample } from '#/core/net/sampleIds'
import { onSessionChange } from '#/core/session/sessionChange'
import { hasSession } from '#/core/session/tokens'
import { persisted, perUserMemory } from '#/core/storage/persistedStore'
import { onBackground } from '#/lib/foreground'
import { newId } from '#/lib/newId'
import { fieldsOf } from '#/lib/readFields'
import { array, boolean, fields, nullable, number, object, oneOf, optional, type Schema, string, unknown } from '#/lib/schema'
import { DAY, MINUTE, SECOND } from '#/lib/time'
import { ApiError, apiRequest, InvalidResponseError, isRefusal, UnsentError } from './apiClient'
import { countAttempt, hasResponse, timesPutBack } from './attempts'
import { onReturnOrReconnect } from './onReturnOrReconnect'
import { oldestOpenRead } from './openReads'

interface Call {
  /** Default: POST. */
  method?: 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  path: string
  json?: object
}

/** A type of write that must reach the server eventually. `Data` is stored with each entry, so it must be plain data. */
interface QueuedWriteOptions<Data> {
  call: (data: Data) => Call
  /** For switches: of several writes about the same thing, only the last one counts. Without it, every write counts. */
  dedupeKey?: (data: Data) => string | number
  /**
   * Runs before each attempt, for a request that could be wrong when it is sent late, or that another one must precede. False cancels it, and
   * a failure postpones it.
   */
  isStillValid?: (data: Data) => Promise<boolean>
  /** Whether the response contains what `onSuccess` reads. Otherwise it counts as lost. */
  isValidResponse?: (response: unknown) => boolean
  /** `requestedAt` (`performance.now()`) is null if the request was repeated, because the server may repeat an older reply. */
  onSuccess?: (data: Data, response: unknown, requestedAt: number | null) => void
  /** If a restriction of the account refuses it, it waits until that has ended. */
  waitsForRestriction?: true
  /**
   * The server has refused it for good. Doesn't run if the user has changed their mind since. If it returns `'stays'`, the phone still shows
   * the write, which isn't sent again, and this runs once more after each start.
   */
  onRefused?: (data: Data, error: ApiError) => unknown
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

/** What the first attempt to send has brought. Neither: the server hasn't responded to this write, and may never get it. */
interface WriteResult {
  response?: unknown
  refusal?: ApiError
}

interface Write<Data> {
  data: Data
  at: number
  /** The time of the last attempt, so the server may have it. */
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
  /**
   * What a response that is being applied may lack, the oldest first: pending writes, and those answered while it was on its way. Lay them
   * over every list from the server. One too many does no harm if the result is a state, such as "liked", and not a sum.
   */
  recent: () => Write<Data>[]
  /**
   * Writes without a response, the oldest first: what hasn't been sent yet. `requestedAt` is for purchases only, which must be counted
   * exactly once: it adds those answered since then.
   */
  pending: (requestedAt?: number) => Write<Data>[]
  /** Refused and expired writes that the phone still shows. */
  refused: () => Write<Data>[]
  /** For a component: pending and refused ones. */
  useAll: () => Write<Data>[]
  /** Sends waiting writes now. Resolves after one round, even without a response. */
  send: () => Promise<void>
}

const parseEntry = object({
  kind: string,
  dedupeKey: nullable(string),
  /** The idempotency key, the same for every attempt. */
  key: string,
  data: unknown,
  at: number,
  method: optional(oneOf(['POST', 'PUT', 'PATCH', 'DELETE'])),
  path: string,
  json: unknown as Schema<object | undefined>,
  /** The restriction that it waits for. */
  sanction: optional(number),
  /** The time of the last attempt, which may have reached the server. */
  sentAt: optional(number),
  /**
   * An attempt has timed out, so the server may still execute it, and undo a later write. So it is repeated with its key until there is a
   * response. After any other failure, a later write replaces it, and nobody is notified of a like that was taken back.
   */
  isLate: optional(boolean),
  /** The refusal of a write that stays, or whose code wasn't loaded when the response arrived. */
  refused: optional(object({ status: number, body: unknown })),
})
type Stored = ReturnType<typeof parseEntry>
type Entry = Partial<Stored> & Pick<Stored, 'kind' | 'dedupeKey' | 'key' | 'data' | 'at' | 'path'>

/** In the order of the taps. Persisted, and removed with its account. */
const useWriteQueue = create<{ entries: Entry[] }>()(
  persisted((): { entries: Entry[] } => ({ entries: [] }), {
    name: 'kv.writes',
    scope: 'firstAccount',
    read: fields({ entries: array(parseEntry) }),
  }),
)
const entriesOf = (kind: string) => useWriteQueue.getState().entries.filter((entry) => entry.kind === kind)
const unansweredOf = (kind: string) => entriesOf(kind).filter(({ refused }) => !refused)
/** Recently answered writes, with the time of the response. */
const answered = perUserMemory(() => new Map<Entry, number>())
/** No response takes longer than this. */
const REMEMBERED_MS = MINUTE
function rememberAnswered(entry: Entry): void {
  const now = performance.now()
  for (const [other, at] of answered()) if (now - at > REMEMBERED_MS) answered().delete(other)
  answered().set(entry, now)
}
const answeredSince = (requestedAt: number, kind: string) =>
  [...answered()].flatMap(([entry, at]) => (entry.kind === kind && at > requestedAt ? entry : []))
/** Without those that a later one about the same thing has replaced. */
const latestOf = (entries: Entry[]) => entries.filter((entry, k) => !entries.slice(k + 1).some((later) => hasSameKey(entry, later)))
const isQueued = ({ key }: Entry) => useWriteQueue.getState().entries.some((entry) => entry.key === key)
const change = ({ key }: Entry, fields: Partial<Entry>) =>
  useWriteQueue.setState(({ entries }) => ({ entries: entries.map((entry) => (entry.key === key ? { ...entry, ...fields } : entry)) }))
const hasSameKey = (a: Entry, b: Entry) => a.kind === b.kind && a.dedupeKey !== null && a.dedupeKey === b.dedupeKey
/** Writes about the same thing, before and after this one. */
function others(entry: Entry): { earlier: Entry[]; later: Entry | undefined } {
  const all = useWriteQueue.getState().entries.filter((other) => hasSameKey(other, entry))
  const place = all.findIndex(({ key }) => key === entry.key)
  return { earlier: all.slice(0, place), later: all[place + 1] }
}
const callOf = ({ method = 'POST', path, json }: Entry) => JSON.stringify([method, path, json])
const isSameCall = (a: Entry, b: Entry) => callOf(a) === callOf(b)

const types = new Map<string, QueuedWriteOptions<unknown>>()
/** Callers that wait for the first attempt, by key. */
const listeners = new Map<string, ((result: WriteResult) => void)[]>()

function resolveCallers({ key }: Entry, result: WriteResult = {}): void {
  for (const resolve of listeners.get(key) ?? []) resolve(result)
  listeners.delete(key)
}

/** Removes writes from the queue. */
function close(gone: readonly Entry[], result?: WriteResult): void {
  if (gone.length) useWriteQueue.setState(({ entries }) => ({ entries: entries.filter(({ key }) => !gone.some((one) => one.key === key)) }))
  for (const entry of gone) resolveCallers(entry, result)
}

function guard<T>(run: () => T): T | undefined {
  try {
    return run()
  } catch (error) {
    captureError(error)
    return undefined
  }
}

/** Registers a kind of write. The name identifies stored entries. */
export function queuedWrite<Data>(name: QueuedWriteName, kind: QueuedWriteOptions<Data>): QueuedWrites<Data> {
  types.set(name, kind as QueuedWriteOptions<unknown>)
  const dedupeKeyOf = (data: Data) => {
    const thing = kind.dedupeKey?.(data)
    return thing === undefined ? null : String(thing)
  }
  const toWrite = ({ data, at, sentAt, refused }: Entry): Write<Data> => ({
    data: data as Data,
    at,
    sentAt,
    error: refused && errorOf(refused),
  })
  // The callbacks may use a store that is declared later in the same file.
  queueMicrotask(() => {
    for (const entry of entriesOf(name)) if (entry.refused) handleRefusal(entry, entry.refused)
    // The sync of an offline start never comes to the queue, and a comment would look as if it were on its way.
    if (kind.isStillValid && hasSession() && unansweredOf(name).length) void send(name)
  })
  return {
    enqueue: async (data) => {
      const entry: Entry = {
        kind: name,
        dedupeKey: dedupeKeyOf(data),
        key: newId(),
        data,
        at: serverNow(),
        ...kind.call(data),
      }
      // Actions on samples stay on this phone. All other writes wait for an account if there is none.
      if (namesSample(entry.path, [entry.json, data])) return {}
      const before = useWriteQueue.getState().entries.filter((other) => hasSameKey(other, entry))
      const last = before.at(-1)
      // The same write again. If it has expired, the server may have executed it, so it keeps its key.
      if (last && isSameCall(last, entry) && (!last.refused || last.refused.status === EXPIRED)) {
        change(last, { refused: undefined, at: entry.at })
        return waitForResult(last)
      }
      close(before.filter((other) => !sending.has(other.key) && (!other.isLate || other.refused)))
      useWriteQueue.setState(({ entries }) => ({ entries: [...entries, entry] }))
      return waitForResult(entry)
    },
    cancel: async (data) => {
      const thing = dedupeKeyOf(data)
      const dropped = entriesOf(name).filter(({ dedupeKey }) => dedupeKey !== null && dedupeKey === thing)
      close(dropped)
      if (dropped.some(({ key }) => sending.has(key))) await rounds.get(name)
    },
    recent: () => latestOf([...answeredSince(oldestOpenRead(), name), ...unansweredOf(name)]).map(toWrite),
    pending: (requestedAt = Number.POSITIVE_INFINITY) =>
      [...answeredSince(requestedAt, name), ...latestOf(unansweredOf(name))].map(toWrite),
    refused: () =>
      entriesOf(name)
        .filter(({ refused }) => refused)
        .map(toWrite),
    useAll: () => useWriteQueue(useShallow(({ entries }) => entries.filter(({ kind }) => kind === name))).map(toWrite),
    send: () => send(name),
  }
}

function waitForResult({ kind, key }: Entry): Promise<WriteResult> {
  return new Promise((resolve) => {
    listeners.set(key, [...(listeners.get(key) ?? []), resolve])
    const { pause } = types.get(kind) ?? {}
    clearTimeout(paused.get(kind))
    if (pause) paused.set(kind, setTimeout(send, pause, kind))
    else void send(kind)
  })
}
/** Kinds whose next write may still be replaced. */
const paused = new Map<string, ReturnType<typeof setTimeout>>()
// Somebody who hides something and leaves the app at once should be hidden already.
onBackground(() => {
  for (const kind of paused.keys()) void send(kind)
})

/** The status of a write that has expired. No server refuses with it. */
const EXPIRED = 408
type Refusal = Pick<ApiError, 'status' | 'body'>
const errorOf = ({ status, body }: Refusal) => new ApiError(status, body)

/** Ends a write without success. The phone may still show it. */
function handleRefusal(entry: Entry, { status, body }: Refusal): void {
  const kind = types.get(entry.kind)
  const { error, sanction_id } = fieldsOf(body)
  if (error === 'sanctioned' && kind?.waitsForRestriction) {
    change(entry, { refused: undefined, sanction: Number(sanction_id) || 0 })
    return
  }
  change(entry, { refused: { status, body } })
  const onEnd = status === EXPIRED ? kind?.onExpired : kind?.onRefused
  if (kind && guard(() => onEnd?.(entry.data, errorOf({ status, body }))) !== 'stays') close([entry])
}

/** Keys of pending requests. */
const sending = new Set<string>()
/** By key: see `countAttempt`. */
const tries = new Map<string, number>()
const rounds = new Map<string, Promise<void>>()
/** Kinds to be sent, perhaps again after their current round. */
const requested = new Set<string>()

function send(kind: string): Promise<void> {
  clearTimeout(paused.get(kind))
  paused.delete(kind)
  requested.add(kind)
  const round = rounds.get(kind) ?? runRound(kind)
  rounds.set(kind, round)
  return round
}

const isRestricted = ({ sanction }: Entry) => sanction !== undefined && isSanctionActive(sanction)

const rankOf = ({ key }: Entry) => timesPutBack(tries.get(key))

let loadCode = async (_name: string): Promise<boolean> => false
/** Provides the function that loads the code of a write from an earlier start. If it returns false, the write waits. */
export const provideWriteCode = (load: typeof loadCode): void => {
  loadCode = load
}

async function runRound(kind: string): Promise<void> {
  do {
    requested.delete(kind)
    // The write may have to be checked before it is sent.
    if (hasSession() && !types.has(kind) && !(await loadCode(kind))) break
    const isExpired = ({ at }: Entry) => hasSession() && types.get(kind)?.onExpired && elapsedSince(at) >= DAY
    for (const entry of unansweredOf(kind).filter(isExpired)) handleRefusal(entry, { status: EXPIRED, body: null })
    await sendEach(kind)
    // The network may have returned while a request was still waiting on the old connection.
  } while (requested.has(kind) && hasSession() && unansweredOf(kind).length)
  for (const entry of unansweredOf(kind)) resolveCallers(entry)
  rounds.delete(kind)
  planNext()
  await Promise.resolve(guard(() => types.get(kind)?.onSettled?.())).catch(captureError)
}

async function sendEach(kind: string): Promise<void> {
  const tried = new Set<string>()
  // Half a text isn't sent while the user is typing the rest.
  while (hasSession() && !paused.has(kind)) {
    const next = unansweredOf(kind)
      .filter((entry) => !tried.has(entry.key) && !isRestricted(entry))
      .sort((a, b) => rankOf(a) - rankOf(b))[0]
    if (!next || !(await attempt(next))) break
    tried.add(next.key)
  }
}

/** Returns false if the server can't be reached. */
async function attempt(entry: Entry): Promise<boolean> {
  const { kind, key, data, sentAt, isLate } = entry
  sending.add(key)
  try {
    const { isStillValid, call, isValidResponse } = types.get(kind) ?? {}
    const isCancelled = isStillValid && !(await isStillValid(data))
    // Another user may have signed in, and the request would be made in their name.
    if (!isQueued(entry)) return true
    // Or the user has changed their mind.
    if (isCancelled || (!isLate && others(entry).later)) {
      close([entry])
      return true
    }
    change(entry, { sentAt: serverNow() })
    const requestedAt = performance.now()
    // Data that the request needs, such as the server's list of cities, may have arrived meanwhile.
    const { method = 'POST', path, json } = (isStillValid && call?.(data)) ?? entry
    const response = await apiRequest(path, { method, json, idempotencyKey: key })
    if (!isQueued(entry)) return true
    if (isValidResponse && !isValidResponse(response)) throw new InvalidResponseError(`api: no answer in the reply at ${path}`)
    rememberAnswered(entry)
    // The server responds again, so the other writes needn't wait for a long pause.
    pause = FIRST_PAUSE_MS
    clearTimeout(timer)
    timer = undefined
    const { earlier, later } = others(entry)
    // If the user has switched back meanwhile, the server's state is already right.
    const isBack = later && isSameCall(later, entry)
    close(earlier)
    close(isBack ? [entry, later] : [entry], { response })
    if (isBack || !later) guard(() => types.get(kind)?.onSuccess?.(data, response, sentAt ? null : requestedAt))
    return true
  } catch (error) {
    if (!isQueued(entry)) return true
    if (error instanceof UnsentError) change(entry, { sentAt })
    const isRefused = isRefusal(error)
    const isTimeout = error instanceof DOMException && error.name === 'TimeoutError'
    if (isTimeout) change(entry, { isLate: true })
    if (others(entry).later && (isRefused || !(isLate || isTimeout))) close([entry])
    else if (isRefused) {
      resolveCallers(entry, { refusal: error })
      handleRefusal(entry, error)
    } else tries.set(key, countAttempt(tries.get(key), error))
    return hasResponse(error)
  } finally {
    sending.delete(key)
  }
}

const FIRST_PAUSE_MS = SECOND
const MAX_PAUSE_MS = MINUTE
let pause = FIRST_PAUSE_MS
let timer: ReturnType<typeof setTimeout> | undefined

/** Several kinds of writes fail at the same time, and share the next attempt. */
function planNext(): void {
  // Kinds that are paused have a timer of their own.
  const waitingKinds = () => queuedKinds().filter((kind) => !paused.has(kind))
  if (timer !== undefined || !hasSession() || !waitingKinds().length) return
  timer = setTimeout(() => {
    timer = undefined
    for (const kind of new Set(waitingKinds())) void send(kind)
  }, pause)
  pause = Math.min(MAX_PAUSE_MS, pause * 2)
}

/** The kind of each unanswered write. */
export const queuedKinds = (): string[] => useWriteQueue.getState().entries.flatMap(({ kind, refused }) => (refused ? [] : kind))

/** Sends all waiting writes, including those whose code isn't loaded. */
export async function sendQueuedWrites(): Promise<void> {
  await Promise.all([...new Set(queuedKinds())].map(send))
}

/** What was done without an account waits for one, however long that takes, and expires only afterwards. */
function beginSession(): void {
  if (hasSession())
    useWriteQueue.setState(({ entries }) => ({ entries: entries.map((entry) => (entry.sentAt ? entry : { ...entry, at: serverNow() })) }))
  void sendQueuedWrites()
}
// Until the session change is complete, waiting writes may belong to the previous account.
onSessionChange(() => queueMicrotask(beginSession))
onReturnOrReconnect(sendQueuedWrites)
