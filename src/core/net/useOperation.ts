import { useState } from 'react'
import { create } from 'zustand'
import { persisted } from '#/lib/persistedStore'
import { listed, mapped, number, record, text, whole } from '#/lib/shapes'
import { newOperation, type Operation, SAME_DEED_MS } from './apiClient'
import { elapsedSince, serverNow } from './serverClock'

/** `unsure`: there was no response, so nobody knows whether it is done. */
interface Asked {
  deed: Operation
  is: 'asking' | 'unsure' | 'done' | 'refused'
  at: number
}

const isOpen = ({ is, at }: Asked) => is === 'asking' || (is === 'unsure' && elapsedSince(at) < SAME_DEED_MS)

/** The stored form, with the keys of its requests by name. If the app has ended meanwhile, there was no response. */
const written = ({ deed, at }: Asked) => ({ at, keys: [...deed.unanswered].map(([name, { key }]) => [name, key]) })
const readAsked = mapped((value): Asked => {
  const { at, keys } = record({ at: number, keys: listed(whole(text)) })(value)
  const deed = newOperation()
  for (const [name = '', key = ''] of keys) deed.unanswered.set(name, { key, at })
  return { deed, is: 'unsure', at }
})

/** Operations by subject. All open sheets with the same subject follow the result, whichever started it. */
const useAsked = create<{ all: Readonly<Record<string, Asked>> }>()(
  persisted((): { all: Readonly<Record<string, Asked>> } => ({ all: {} }), {
    name: 'kv.asked',
    whose: 'account',
    keep: ({ all }) => ({
      all: Object.fromEntries(Object.entries(all).flatMap(([about, one]) => (isOpen(one) ? [[about, written(one)]] : []))),
    }),
    read: ({ all }) => ({ all: readAsked(all) }),
  }),
)

function begin(about: string) {
  const known = useAsked.getState().all[about]
  return { about, deed: known && isOpen(known) ? known.deed : newOperation() }
}

async function ask<T>(about: string, deed: Operation, work: (deed: Operation) => Promise<T>): Promise<T> {
  const note = (is: Asked['is']) => useAsked.setState(({ all }) => ({ all: { ...all, [about]: { deed, is, at: serverNow() } } }))
  const answer = work(deed)
  // By now the request has a key.
  note('asking')
  try {
    return await answer
  } finally {
    // Not after another user has signed in.
    if (useAsked.getState().all[about]?.deed === deed) note(deed.unanswered.size ? 'unsure' : deed.isDone ? 'done' : 'refused')
  }
}

interface HeldDeed {
  /** A response is pending, perhaps from before the sheet was last closed. */
  isAsking: boolean
  /** Nobody knows whether it is done. Repeating it costs nothing more, and the sheet says so. */
  isUnsure: boolean
  /** The server has accepted it while this sheet was open. */
  isDone: boolean
  /** Starts it. Pass the operation to the request's `once`. */
  ask: <T>(work: (deed: Operation) => Promise<T>) => Promise<T>
}

/**
 * The operation of a sheet for something that can be repeated on purpose, such as a gift. Each opening is a new operation, except after a
 * missing response: then the same tap continues the old one for some minutes, even after a restart. `about` must contain everything that
 * distinguishes operations: the sheet, the recipient, the item, the amount.
 */
export function useOperation(open: boolean, about: string): HeldDeed {
  const [held, hold] = useState(() => ({ open, ...begin(about) }))
  if (held.about !== about || (open && !held.open)) hold({ open, ...begin(about) })
  else if (held.open !== open) hold({ ...held, open })
  const { deed } = held
  const asked = useAsked(({ all }) => all[about])
  const is = asked?.deed === deed ? asked.is : null
  return { isAsking: is === 'asking', isUnsure: is === 'unsure', isDone: is === 'done', ask: (work) => ask(about, deed, work) }
}
