import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { isSessionEnded, onSessionChange, SessionEnded } from '#/core/session/sessionChange'
import { currentSessionId } from '#/core/session/tokens'
import { newId } from '#/lib/newId'
import { MINUTE, pause } from '#/lib/time'
import { ApiError, isRateLimited, isRefusal, UnsentError } from './apiErrors'
import { hasNetwork } from './reachability'

/** Something that the user wants to do once, however often they tap. */
export interface Operation {
  /** Idempotency keys of its requests without a definite response. */
  readonly unanswered: Map<string, Unanswered>
  /** Whether the server has accepted the last of them. */
  isDone: boolean
}
export const newOperation = (): Operation => ({ unanswered: new Map(), isDone: false })

interface Unanswered {
  key: string
  at: number
}

/** After this time, the same tap is a new operation, also in a sheet that was opened again (`useOperation`). */
export const SAME_OPERATION_MS = 10 * MINUTE
/** Keys of requests with `once: 'ever'`. */
const latest = newOperation()
onSessionChange(() => latest.unanswered.clear())

interface OnceRequest {
  method: string
  path: string
  /** Requests of an operation with the same name are the same. */
  name: string
  once: 'ever' | Operation
  idempotencyKey?: string
  signal?: AbortSignal
}

/** By path: the latest PUT or DELETE. An earlier one isn't repeated after it, because that would undo it, and has the same result. */
const latestPuts = new Map<string, { request: OnceRequest; reply: Promise<unknown> }>()
// A PATCH may concern other fields.
const isPut = ({ method }: OnceRequest) => method === 'PUT' || method === 'DELETE'

/** Makes a request that the server must execute once. After a lost response, `send` runs again with the same key. */
export function requestOnce(request: OnceRequest, send: (idempotencyKey: string) => Promise<unknown>): Promise<unknown> {
  const reply = sendUntilAnswered(request, send)
  if (isPut(request)) latestPuts.set(request.path, { request, reply })
  return reply
}

/** Pauses in ms before a request is repeated after a lost response. */
const PAUSES = [300, 1500]

async function sendUntilAnswered(request: OnceRequest, send: (idempotencyKey: string) => Promise<unknown>): Promise<unknown> {
  const { path, name, once, signal } = request
  const operation = once === 'ever' ? latest : once
  const { unanswered } = operation
  operation.isDone = false
  const known = unanswered.get(name)
  const isSame = known && (once !== 'ever' || elapsedSince(known.at) < SAME_OPERATION_MS)
  const idempotencyKey = request.idempotencyKey ?? (isSame ? known.key : newId())
  let isRepeated = known?.key === idempotencyKey
  const settle = () => {
    // After a double tap, the second response may find the next operation here.
    if (unanswered.get(name)?.key === idempotencyKey) unanswered.delete(name)
  }
  const sessionId = currentSessionId()
  for (let tries = 0; ; tries++) {
    unanswered.set(name, { key: idempotencyKey, at: serverNow() })
    try {
      const value = await send(idempotencyKey)
      settle()
      operation.isDone = true
      if (isRepeated) tellRepeated(sessionId)
      return value
    } catch (error) {
      if (error instanceof ApiError || error instanceof UnsentError) error.isRepeated = isRepeated
      // No earlier response was lost, so the request wasn't executed, and repeating it at once would hit the limit again.
      const isPutOff = !isRepeated && isRateLimited(error)
      if (isRefusal(error) || isPutOff || (error instanceof UnsentError && !isRepeated)) settle()
      const isLost = !isRefusal(error) && !isPutOff && !isSessionEnded(error) && !(error instanceof ApiError && error.status === 401)
      if (!isLost || tries === PAUSES.length || signal?.aborted || !hasNetwork()) throw error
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
