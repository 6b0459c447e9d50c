import { create } from 'zustand'
import { elapsedSince, isClockConfirmed, serverNow } from '#/core/clock/serverClock'
import { isSessionEnded, onSessionChange } from '#/core/session/sessionChange'
import { persisted } from '#/core/storage/persistedStore'
import { abortable } from '#/lib/abortable'
import { newId } from '#/lib/newId'
import { fields, number, object, optional, record, string } from '#/lib/schema'
import { DAY, MINUTE, pause } from '#/lib/time'
import { hasNetwork } from '../connection/reachability'
import { ApiError, isRefusal, UnsentError } from './apiErrors'
import { mayHaveSucceeded } from './failure'
import { REPEAT_PAUSES } from './repeatPauses'

/*
 * An operation is something that the user wants once, however often they tap. While nobody knows whether the server has executed it, the
 * next tap continues it with the same idempotency key.
 */

const parseOperation = object({
  /** The idempotency key. */
  key: string,
  /** The time of the last tap. With a name: of the first one, because the server forgets the key some time after that. */
  at: number,
  /** The server must get the same request again. */
  body: optional(string),
})

interface Operation extends ReturnType<typeof parseOperation> {
  /** A response may still arrive. Otherwise, nobody knows whether it was executed. */
  isPending?: boolean
}

/** After this time, the same tap is a new operation. */
const SAME_OPERATION_MS = 10 * MINUTE
const isRecent = ({ at }: Operation) => elapsedSince(at) < SAME_OPERATION_MS

/** Operations with a name are mostly payments. Without a response, they continue as long as the server surely knows their key. */
const KEY_KNOWN_MS = 7 * DAY
const isKeyKnown = ({ at }: Operation) => !isClockConfirmed() || elapsedSince(at) < KEY_KNOWN_MS

interface Operations {
  named: Readonly<Record<string, Operation>>
}
/** What is left after a restart or the end of the session, when no response can arrive any more. */
const withoutPending = ({ named }: Operations) => ({
  named: Object.fromEntries(
    Object.entries(named).flatMap(([name, operation]) => {
      const { key, at, body } = operation
      return isKeyKnown(operation) ? [[name, { key, at, body }]] : []
    }),
  ),
})

/** Operations that a sheet tells the user about, by name: see `useOperation`. */
export const useOperations = create(
  persisted((): Operations => ({ named: {} }), {
    name: 'kv.asked',
    scope: 'account',
    version: 1,
    partialize: withoutPending,
    read: fields({ named: record(parseOperation) }),
  }),
)

/** The operations without a name, by request. They aren't stored, because they may contain a password. */
const unnamed = new Map<string, Operation & Pick<Change, 'method' | 'path'>>()
onSessionChange(() => {
  unnamed.clear()
  // If the same user signs in again, they can still continue them.
  useOperations.setState(withoutPending)
})

/** What is the same in all attempts of an operation. */
interface Content {
  idempotencyKey: string
  body?: BodyInit | null
}

interface Change extends Partial<Content> {
  method: string
  path: string
  /** See `WriteOptions`. */
  once?: true | string
  signal?: AbortSignal | null
  /** In ms: after this time, it isn't repeated again. */
  timeout: number
}

/** By path: the latest PUT, PATCH or DELETE. */
const changes = new Map<string, Promise<unknown>>()
onSessionChange(() => changes.clear())

/** Sends a change after the earlier ones at its address, because a late or repeated one would undo it. */
export function afterEarlierChanges({ path, signal }: Change, send: () => Promise<unknown>): Promise<unknown> {
  const sendIfWanted = () => {
    signal?.throwIfAborted()
    return send()
  }
  const reply = (changes.get(path) ?? Promise.resolve()).then(sendIfWanted, sendIfWanted)
  changes.set(path, reply)
  return abortable(reply, signal ?? undefined)
}

const setNamed = (name: string, operation?: Operation) =>
  useOperations.setState(({ named: { [name]: _, ...others } }) => ({ named: operation ? { ...others, [name]: operation } : others }))

/**
 * Call this when a sheet opens. While it stays open, a tap continues the operation however late, because the sheet says so. `isShown`: the
 * sheet itself shows whether the operation was executed, so later sheets continue it only for some minutes.
 */
export function forgetOldOperation(name: string, isShown = false): void {
  const operation = useOperations.getState().named[name]
  if (operation && !(isShown ? isRecent : isKeyKnown)(operation)) setNamed(name)
}

/** Where the operation of a change is remembered. */
function memoryFor({ method, path, body, once }: Change) {
  if (typeof once === 'string')
    return { get: () => useOperations.getState().named[once], set: (operation?: Operation) => setNamed(once, operation) }
  const request = `${method} ${path} ${body ?? ''}`
  // Another choice at the same address ends the earlier one, which would otherwise seem to be done when the user returns to it. Only several
  // POSTs are independent, such as the invitations of two people.
  for (const [other, earlier] of unnamed)
    if (other !== request && earlier.path === path && (method !== 'POST' || earlier.method !== 'POST')) unnamed.delete(other)
  const known = unnamed.get(request)
  if (!once || (known && !isRecent(known))) unnamed.delete(request)
  return {
    get: () => unnamed.get(request),
    set: (operation?: Operation) =>
      void (operation && once ? unnamed.set(request, { ...operation, method, path }) : unnamed.delete(request)),
  }
}

const isUnauthenticated = (error: unknown) => error instanceof ApiError && error.status === 401

/** Sends a change that the server must execute once, and again with the same key if the response was lost. */
export async function repeatUntilAnswered(change: Change, send: (content: Content) => Promise<unknown>): Promise<unknown> {
  const { idempotencyKey, signal, timeout } = change
  const memory = memoryFor(change)
  const known = memory.get()
  const earlier = idempotencyKey && idempotencyKey !== known?.key ? undefined : known
  const { key = idempotencyKey ?? newId(), body = change.body } = earlier ?? {}
  const at = (typeof change.once === 'string' && earlier?.at) || serverNow()
  const operation = { key, body: typeof body === 'string' ? body : undefined, at }
  /** Does nothing if the user has made another choice meanwhile, or has signed out. */
  const remember = (result?: Operation) => {
    if (memory.get()?.key === key) memory.set(result)
  }
  const startedAt = performance.now()
  let isRepeated = !!earlier
  memory.set({ ...operation, isPending: true })
  for (let tries = 0; ; tries++) {
    try {
      const response = await send({ idempotencyKey: key, body })
      remember()
      // After the caller has applied the old balances.
      if (isRepeated) setTimeout(refreshBalances)
      return response
    } catch (error) {
      if (error instanceof ApiError || error instanceof UnsentError) error.isRepeated = isRepeated
      const isUnsure = !isRefusal(error) && mayHaveSucceeded(error)
      const isLast = tries === REPEAT_PAUSES.length || performance.now() - startedAt > timeout || signal?.aborted || !hasNetwork()
      if (!isUnsure || isLast || isSessionEnded(error) || isUnauthenticated(error)) {
        remember(isUnsure ? operation : undefined)
        throw error
      }
    }
    isRepeated = true
    await pause(REPEAT_PAUSES[tries]!)
  }
}

const readers = new Set<() => unknown>()
/** Registers a function that refreshes balances. The repetition of a lost response contains outdated balances, so this runs after it. */
export const onResponseLost = (read: () => unknown): void => void readers.add(read)
function refreshBalances(): void {
  for (const read of readers) read()
}
