import { useState } from 'react'
import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { array, number, object, record, strictArray, string } from '#/lib/schema'
import { newOperation, type Operation, SAME_OPERATION_MS } from './requestOnce'

/** `unsure`: there was no response, so nobody knows whether it is done. */
interface Asked {
  operation: Operation
  is: 'asking' | 'unsure' | 'done' | 'refused'
  at: number
}

const isOpen = ({ is, at }: Asked) => is === 'asking' || (is === 'unsure' && elapsedSince(at) < SAME_OPERATION_MS)

/** The stored form, with the keys of its requests by name. If the app has ended meanwhile, there was no response. */
const toStored = ({ operation, at }: Asked) => ({ at, keys: [...operation.unanswered].map(([name, { key }]) => [name, key]) })
const readAsked = record((value): Asked => {
  const { at, keys } = object({ at: number, keys: array(strictArray(string)) })(value)
  const operation = newOperation()
  for (const [name = '', key = ''] of keys) operation.unanswered.set(name, { key, at })
  return { operation, is: 'unsure', at }
})

/** Operations by subject. All open sheets with the same subject follow the result, whichever started it. */
const useOperations = create<{ all: Readonly<Record<string, Asked>> }>()(
  persisted((): { all: Readonly<Record<string, Asked>> } => ({ all: {} }), {
    name: 'kv.asked',
    scope: 'account',
    partialize: ({ all }) => ({
      all: Object.fromEntries(Object.entries(all).flatMap(([about, one]) => (isOpen(one) ? [[about, toStored(one)]] : []))),
    }),
    read: ({ all }) => ({ all: readAsked(all) }),
  }),
)

function openOperation(about: string) {
  const known = useOperations.getState().all[about]
  return { about, operation: known && isOpen(known) ? known.operation : newOperation() }
}

async function runOperation<T>(about: string, operation: Operation, work: (operation: Operation) => Promise<T>): Promise<T> {
  const setStatus = (is: Asked['is']) =>
    useOperations.setState(({ all }) => ({ all: { ...all, [about]: { operation, is, at: serverNow() } } }))
  const answer = work(operation)
  // By now the request has a key.
  setStatus('asking')
  try {
    return await answer
  } finally {
    // Not after another user has signed in.
    if (useOperations.getState().all[about]?.operation === operation)
      setStatus(operation.unanswered.size ? 'unsure' : operation.isDone ? 'done' : 'refused')
  }
}

interface OperationState {
  /** A response is pending, perhaps from before the sheet was last closed. */
  isAsking: boolean
  /** Nobody knows whether it is done. Repeating it costs nothing more, and the sheet says so. */
  isUnsure: boolean
  /** The server has accepted it while this sheet was open. */
  isDone: boolean
  /** Starts it. Pass the operation to the request's `once`. */
  runOperation: <T>(work: (operation: Operation) => Promise<T>) => Promise<T>
}

/**
 * The operation of a sheet for something that can be repeated on purpose, such as a gift. Each opening is a new operation, except after a
 * missing response: then the same tap continues the old one for some minutes, even after a restart. `about` must contain everything that
 * distinguishes operations: the sheet, the recipient, the item, the amount.
 */
export function useOperation(open: boolean, about: string): OperationState {
  const [state, setState] = useState(() => ({ open, ...openOperation(about) }))
  if (state.about !== about || (open && !state.open)) setState({ open, ...openOperation(about) })
  else if (state.open !== open) setState({ ...state, open })
  const { operation } = state
  const stored = useOperations(({ all }) => all[about])
  const is = stored?.operation === operation ? stored.is : null
  return {
    isAsking: is === 'asking',
    isUnsure: is === 'unsure',
    isDone: is === 'done',
    runOperation: (work) => runOperation(about, operation, work),
  }
}
