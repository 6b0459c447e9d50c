import { isSanctionActive } from '#/core/access/accountStore'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { captureError } from '#/core/crash'
import { hasSession } from '#/core/session/tokens'
import { onBackground } from '#/lib/foreground'
import { fieldsOf } from '#/lib/readFields'
import { DAY } from '#/lib/time'
import { apiRequest } from '../request/apiClient'
import { type ApiError, InvalidResponseError, isRefusal, UnsentError } from '../request/apiErrors'
import { countTries, hasFailedOften, hasResponse } from '../request/attempts'
import {
  changeWrite,
  endedWrites,
  errorOf,
  isReplaced,
  isSameCall,
  isStored,
  rememberResult,
  removeWrites,
  type StoredWrite,
  waitingWrites,
  writesLike,
} from './storedWrites'
import { unsentQueues } from './unsentQueues'
import type { QueuedWriteOptions } from './writeQueue'

/** The options of each kind whose code is loaded. */
const loadedOptions = new Map<string, QueuedWriteOptions<unknown>>()
const optionsOf = (kind: string): Partial<QueuedWriteOptions<unknown>> => loadedOptions.get(kind) ?? {}

let loadCode = async (_kind: string): Promise<boolean> => false
/** Provides the function that loads the code of a write from an earlier start. If it returns false, the write waits. */
export const provideWriteCode = (load: typeof loadCode): void => {
  loadCode = load
}

export function addKind(kind: string, options: QueuedWriteOptions<unknown>): void {
  loadedOptions.set(kind, options)
  // The callbacks may use a store that is declared later in the same file.
  queueMicrotask(() => {
    endedWrites(kind).forEach(reportEnd)
    // The sync of an offline start never comes to the queue, and a comment would look as if it were on its way.
    if (options.isStillValid && hasSession() && waitingWrites(kind).length) void sendWrites(kind)
  })
}

/** Removes earlier writes about the same thing, except those that the server may still execute. */
export const removeReplaced = (write: StoredWrite): void =>
  removeWrites(writesLike(write).filter((other) => isReplaced(other) && other.status !== 'late' && !queues.isOnTheWay(other.key)))

function guard<T>(run: () => T): T | undefined {
  try {
    return run()
  } catch (error) {
    captureError(error)
    return undefined
  }
}

/** Tells the feature that a write was refused or has expired. The phone may still show it. */
function reportEnd(write: StoredWrite): void {
  const { onExpired, onRefused } = optionsOf(write.kind)
  const onEnd = write.status === 'expired' ? onExpired : onRefused
  // Until the code is loaded, it stays.
  if (loadedOptions.has(write.kind) && guard(() => onEnd?.(write.data, errorOf(write)!)) !== 'stays') removeWrites([write])
}

function endWrite(write: StoredWrite, end: Pick<StoredWrite, 'status' | 'refusal'>): void {
  changeWrite(write, end)
  reportEnd({ ...write, ...end })
}

function handleRefusal(write: StoredWrite, error: ApiError): void {
  // `onRefused` would undo what the user has chosen since.
  if (isReplaced(write)) {
    removeWrites([write])
    return
  }
  rememberResult(write, { refusal: error })
  if (error.code === 'sanctioned' && optionsOf(write.kind).waitsForRestriction) {
    changeWrite(write, { status: 'restricted', refusal: error })
    // The server may end the restriction later than it has said. Until then, the pauses between the attempts grow.
    throw error
  }
  endWrite(write, { status: 'refused', refusal: error })
}

const isRestricted = ({ status, refusal }: StoredWrite) =>
  status === 'restricted' && isSanctionActive(Number(fieldsOf(refusal?.body).sanction_id) || 0)

/** No server refuses with this status. */
const EXPIRED = { status: 408, body: null }
const isExpired = ({ kind, at }: StoredWrite) => !!optionsOf(kind).onExpired && elapsedSince(at) >= DAY

/** Kinds whose next write may still be replaced, such as a text that is being typed. */
const paused = new Map<string, ReturnType<typeof setTimeout>>()

/** Each kind has its own queue: see `unsentQueues.ts`. */
const queues = unsentQueues<string, StoredWrite>({
  unsent: waitingWrites,
  keyOf: ({ key }) => key,
  prepare: async (kind) => {
    // The write may have to be checked before it is sent.
    if (!hasSession() || !(loadedOptions.has(kind) || (await loadCode(kind)))) return false
    for (const write of waitingWrites(kind).filter(isExpired)) endWrite(write, { status: 'expired', refusal: EXPIRED })
    return true
  },
  mustWait: (write) => !hasSession() || paused.has(write.kind) || isRestricted(write),
  send: sendWrite,
  onFailure: (write, error) => {
    const tries = countTries(write, error)
    changeWrite(write, { tries })
    removeReplaced(write)
    return hasResponse(error) || hasFailedOften({ tries })
  },
  onRoundEnd: (kind) => Promise.resolve(guard(() => optionsOf(kind).onSettled?.())).catch(captureError),
})

/** Sends all writes of a kind. Resolves after each was tried once, even without a response. */
export function sendWrites(kind: string): Promise<void> {
  clearTimeout(paused.get(kind))
  paused.delete(kind)
  return queues.sendAll(kind)
}

/** Sends new writes, after the pause that their kind may have. */
export async function sendAfterPause(kind: string): Promise<void> {
  const { pause } = optionsOf(kind)
  if (!pause) return sendWrites(kind)
  clearTimeout(paused.get(kind))
  paused.set(kind, setTimeout(sendWrites, pause, kind))
}
// Somebody who hides something and leaves the app at once should be hidden already.
onBackground(() => {
  for (const kind of paused.keys()) void sendWrites(kind)
})

/** Resolves once the requests of these writes have ended. */
export async function requestsEnded(writes: readonly StoredWrite[]): Promise<void> {
  for (const { kind, key } of writes) if (queues.isOnTheWay(key)) await queues.sendNew(kind)
}

async function sendWrite(write: StoredWrite): Promise<void> {
  const { isStillValid } = optionsOf(write.kind)
  try {
    const isCancelled = isStillValid && !(await isStillValid(write.data))
    // Meanwhile, the user may have changed their mind, or another one may have signed in, in whose name the request would be made.
    if (isCancelled || (isReplaced(write) && write.status !== 'late')) removeWrites([write])
    else if (isStored(write)) await request(write)
  } catch (error) {
    if (!isStored(write)) return
    if (!isRefusal(error)) throw error
    handleRefusal(write, error)
  }
}

async function request(write: StoredWrite): Promise<void> {
  const { kind, key, data, sentAt } = write
  const { isStillValid, call, isValidResponse, changes = [], onRefused, waitsForRestriction } = optionsOf(kind)
  /** The user doesn't notice a refusal, such as that of a read mark. So no sheet explains it. */
  const unnoticed = onRefused === null && !waitsForRestriction && ({ fireAndForget: true } as const)
  // Data that the request needs, such as the server's list of cities, may have arrived meanwhile.
  const { method = 'POST', path, json } = (isStillValid && call?.(data)) ?? write
  changeWrite(write, { sentAt: serverNow() })
  try {
    const madeAt = performance.now() - elapsedSince(write.at)
    const response = await apiRequest(path, { method, json, idempotencyKey: key, changes, madeAt, ...unnoticed })
    if (isValidResponse && !isValidResponse(response)) throw new InvalidResponseError(`api: no answer in the reply at ${path}`)
    if (isStored(write)) handleResponse(write, response)
  } catch (error) {
    if (error instanceof UnsentError) changeWrite(write, { sentAt })
    if (error instanceof DOMException && error.name === 'TimeoutError') changeWrite(write, { status: 'late' })
    throw error
  }
}

function handleResponse(write: StoredWrite, response: unknown): void {
  rememberResult(write, { response })
  const all = writesLike(write)
  const place = all.findIndex(({ key }) => key === write.key)
  const later = all[place + 1]
  // If the user has switched back meanwhile, the server's state is already right.
  const isBack = later && isSameCall(later, write)
  removeWrites(all.slice(0, isBack ? place + 2 : place + 1))
  if (isBack || !later) guard(() => optionsOf(write.kind).onSuccess?.(write.data, response, write.sentAt !== undefined))
}
