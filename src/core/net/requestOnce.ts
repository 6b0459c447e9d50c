import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { isSessionEnded, onSessionChange, SessionEnded } from '#/core/session/sessionChange'
import { currentSessionId } from '#/core/session/tokens'
import { persisted } from '#/core/storage/persistedStore'
import { newId } from '#/lib/newId'
import { fields, number, object, optional, record, string } from '#/lib/schema'
import { MINUTE, pause } from '#/lib/time'
import { ApiError, isRateLimited, isRefusal, UnsentError } from './apiErrors'
import { hasNetwork } from './reachability'

const parseOperation = object({
  /** The idempotency key. */
  key: string,
  /** The time of the last attempt. */
  at: number,
  /** The server must get the same request again. */
  body: optional(string),
})

interface Operation extends ReturnType<typeof parseOperation> {
  /** A response may still arrive. Otherwise, nobody knows whether it was executed. */
  isPending?: boolean
}

/** Requests with `once` that have no definite response, by name. */
export const useOperations = create(
  persisted((): { named: Readonly<Record<string, Operation>> } => ({ named: {} }), {
    name: 'kv.asked',
    scope: 'account',
    version: 1,
    partialize: ({ named }) => ({
      named: Object.fromEntries(Object.entries(named).map(([name, { key, at, body }]) => [name, { key, at, body }])),
    }),
    read: fields({ named: record(parseOperation) }),
  }),
)
/** The same for those without a name, by request. They aren't stored, because they may contain a password. */
const unnamed = new Map<string, Operation & Pick<OnceRequest, 'method' | 'path'>>()
onSessionChange(() => {
  unnamed.clear()
  useOperations.setState({ named: {} })
})

/** After this time, the same tap is a new operation. */
export const SAME_OPERATION_MS = 10 * MINUTE
export const isSameOperation = ({ at }: Operation): boolean => elapsedSince(at) < SAME_OPERATION_MS

interface OnceRequest {
  method: string
  path: string
  body?: BodyInit | null
  /** See `WriteOptions`. */
  once?: true | string
  idempotencyKey?: string
  signal?: AbortSignal
}

/** Where the operation of a request is remembered. Null if each call is a new one. */
function memoryFor({ method, path, body, once }: OnceRequest) {
  if (!once) return null
  const request = `${method} ${path} ${body ?? ''}`
  if (once === true) {
    // Another choice at the same address replaces the earlier one. Only several POSTs can be independent, such as two purchases.
    for (const [other, { method: earlier, path: address }] of unnamed)
      if (other !== request && address === path && (method !== 'POST' || earlier !== 'POST')) unnamed.delete(other)
    return {
      get: () => unnamed.get(request),
      set: (operation?: Operation) => void (operation ? unnamed.set(request, { ...operation, method, path }) : unnamed.delete(request)),
    }
  }
  return {
    get: () => useOperations.getState().named[once],
    set: (operation?: Operation) =>
      useOperations.setState(({ named: { [once]: _, ...others } }) => ({ named: operation ? { ...others, [once]: operation } : others })),
  }
}

/** By path: the latest PUT or DELETE. An earlier one isn't repeated after it, because that would undo it, and has the same result. */
const latestPuts = new Map<string, { request: OnceRequest; reply: Promise<unknown> }>()
// A PATCH may concern other fields.
const isPut = ({ method }: OnceRequest) => method === 'PUT' || method === 'DELETE'

type Send = (idempotencyKey: string, body?: BodyInit | null) => Promise<unknown>

/** Makes a request that the server must execute once. After a lost response, `send` runs again with the same key. */
export function requestOnce(request: OnceRequest, send: Send): Promise<unknown> {
  const reply = sendUntilAnswered(request, send)
  if (isPut(request)) latestPuts.set(request.path, { request, reply })
  return reply
}

/** Pauses in ms before a request is repeated after a lost response. */
const PAUSES = [300, 1500]

async function sendUntilAnswered(request: OnceRequest, send: Send): Promise<unknown> {
  const { path, signal } = request
  const memory = memoryFor(request)
  const known = memory?.get()
  const isContinued = known && isSameOperation(known) && known.key === (request.idempotencyKey ?? known.key)
  const earlier = isContinued ? known : undefined
  const key = request.idempotencyKey ?? earlier?.key ?? newId()
  const body = earlier?.body ?? request.body
  let isRepeated = !!earlier
  const remember = (isPending: boolean) =>
    memory?.set({ key, at: serverNow(), body: typeof body === 'string' ? body : undefined, isPending })
  const forget = () => {
    // After a double tap, the second response may find the next operation here.
    if (memory?.get()?.key === key) memory.set()
  }
  const sessionId = currentSessionId()
  for (let tries = 0; ; tries++) {
    remember(true)
    try {
      const value = await send(key, body)
      forget()
      if (isRepeated) tellRepeated(sessionId)
      return value
    } catch (error) {
      if (error instanceof ApiError || error instanceof UnsentError) error.isRepeated = isRepeated
      // No earlier response was lost, so the request wasn't executed, and repeating it at once would hit the limit again.
      const isPutOff = !isRepeated && isRateLimited(error)
      const isLost = !isRefusal(error) && !isPutOff && !isSessionEnded(error) && !(error instanceof ApiError && error.status === 401)
      const isOver = !isLost || tries === PAUSES.length || signal?.aborted || !hasNetwork()
      if (isRefusal(error) || isPutOff || (error instanceof UnsentError && !isRepeated)) forget()
      else if (isOver && sessionId === currentSessionId()) remember(false)
      if (isOver) throw error
    }
    isRepeated = true
    await pause(PAUSES[tries]!)
    // Otherwise the next user's tap would find this key.
    if (sessionId !== currentSessionId()) throw new SessionEnded()
    const newest = isPut(request) && latestPuts.get(path)
    if (newest && newest.request !== request) return newest.reply
  }
}

const readers = new Set<() => unknown>()
/** Registers a function that refreshes balances. The repetition of a lost response contains outdated balances, so this runs after it. */
export const onResponseLost = (read: () => unknown): void => void readers.add(read)
const tellRepeated = (sessionId: number) => {
  // Runs after the caller has applied the old balances.
  setTimeout(() => {
    if (sessionId === currentSessionId()) for (const read of readers) read()
  })
}
