import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { isSessionEnded, onSessionChange, SessionEnded } from '#/core/session/sessionChange'
import { currentSessionId } from '#/core/session/tokens'
import { persisted } from '#/core/storage/persistedStore'
import { abortable } from '#/lib/abortable'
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

interface Operations {
  named: Readonly<Record<string, Operation>>
}
/** After a restart or the end of the session, no response can arrive any more. */
const withoutPending = ({ named }: Operations) => ({
  named: Object.fromEntries(Object.entries(named).map(([name, { key, at, body }]) => [name, { key, at, body }])),
})

/** Requests with `once` that have no definite response, by name. */
export const useOperations = create(
  persisted((): Operations => ({ named: {} }), {
    name: 'kv.asked',
    scope: 'account',
    version: 1,
    partialize: withoutPending,
    read: fields({ named: record(parseOperation) }),
  }),
)
/** The same for those without a name, by request. They aren't stored, because they may contain a password. */
const unnamed = new Map<string, Operation & Pick<OnceRequest, 'method' | 'path'>>()
onSessionChange(() => {
  unnamed.clear()
  // If the same user signs in again, they can still continue them.
  useOperations.setState(withoutPending)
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
  const request = `${method} ${path} ${body ?? ''}`
  // Another choice at the same address replaces the earlier one. Only several POSTs can be independent, such as two purchases.
  for (const [other, { method: earlier, path: address }] of unnamed)
    if (other !== request && address === path && (method !== 'POST' || earlier !== 'POST')) unnamed.delete(other)
  if (!once) return null
  if (once === true)
    return {
      get: () => unnamed.get(request),
      set: (operation?: Operation) => void (operation ? unnamed.set(request, { ...operation, method, path }) : unnamed.delete(request)),
    }
  return {
    get: () => useOperations.getState().named[once],
    set: (operation?: Operation) =>
      useOperations.setState(({ named: { [once]: _, ...others } }) => ({ named: operation ? { ...others, [once]: operation } : others })),
  }
}

type Send = (idempotencyKey: string, body?: BodyInit | null) => Promise<unknown>

/** By path: the latest PUT, PATCH or DELETE. The next one waits for it, because a late or repeated request would undo it. */
const latestChanges = new Map<string, Promise<unknown>>()
onSessionChange(() => latestChanges.clear())

/** Makes a request that the server must execute once. After a lost response, `send` runs again with the same key. */
export function requestOnce(request: OnceRequest, send: Send): Promise<unknown> {
  const { method, path, signal } = request
  if (method === 'POST') return sendUntilAnswered(request, send)
  const earlier = latestChanges.get(path)
  const reply = sendUntilAnswered(request, async (key, body) => {
    if (earlier) await abortable(earlier, signal).catch(() => {})
    return send(key, body)
  })
  latestChanges.set(path, reply)
  return reply
}

/** Pauses in ms before a request is repeated after a lost response. */
const PAUSES = [300, 1500]

async function sendUntilAnswered(request: OnceRequest, send: Send): Promise<unknown> {
  const { signal } = request
  const memory = memoryFor(request)
  const known = memory?.get()
  const isContinued = known && isSameOperation(known) && known.key === (request.idempotencyKey ?? known.key)
  const earlier = isContinued ? known : undefined
  const key = request.idempotencyKey ?? earlier?.key ?? newId()
  const body = earlier?.body ?? request.body
  let isRepeated = !!earlier
  const remember = (isPending: boolean) =>
    memory?.set({ key, at: serverNow(), body: typeof body === 'string' ? body : undefined, isPending })
  // False after another choice, after the response to a second tap, and for the next user.
  const isRemembered = () => memory?.get()?.key === key
  const forget = () => {
    if (isRemembered()) memory?.set()
  }
  const sessionId = currentSessionId()
  remember(true)
  for (let tries = 0; ; tries++) {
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
      else if (isOver && isRemembered()) remember(false)
      if (isOver) throw error
    }
    isRepeated = true
    await pause(PAUSES[tries]!)
    // Otherwise the next user's tap would find this key.
    if (sessionId !== currentSessionId()) throw new SessionEnded()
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
