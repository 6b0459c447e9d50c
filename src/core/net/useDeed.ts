import { useState } from 'react'
import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { listed, mapped, number, record, text, whole } from '#/lib/shapes'
import { MINUTE } from '#/lib/time'
import { type Deed, newDeed } from './apiClient'
import { elapsedSince, serverNow } from './serverClock'

/** Who opens the sheet again after that means another deed. */
const SAME_DEED_MS = 10 * MINUTE

/** `unsure`: no answer came, and nobody knows whether it is done. */
interface Asked {
  deed: Deed
  is: 'asking' | 'unsure' | 'done' | 'refused'
  at: number
}

const isOpen = ({ is, at }: Asked) => is === 'asking' || (is === 'unsure' && elapsedSince(at) < SAME_DEED_MS)

/** As it is kept: with the keys of its calls, by their names. An app that has ended meanwhile heard no answer. */
const written = ({ deed, at }: Asked) => ({ at, keys: [...deed.unanswered].map(([name, { key }]) => [name, key]) })
const readAsked = mapped((value): Asked => {
  const { at, keys } = record({ at: number, keys: listed(whole(text)) })(value)
  const deed = newDeed()
  for (const [name = '', key = ''] of keys) deed.unanswered.set(name, { key, at })
  return { deed, is: 'unsure', at }
})

/** What was asked for, by what it is about. Every sheet that is open for it hears what became of it, whichever asked. */
const useAsked = create<{ all: Readonly<Record<string, Asked>> }>()(
  kept((): { all: Readonly<Record<string, Asked>> } => ({ all: {} }), {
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
  return { about, deed: known && isOpen(known) ? known.deed : newDeed() }
}

async function ask<T>(about: string, deed: Deed, work: (deed: Deed) => Promise<T>): Promise<T> {
  const note = (is: Asked['is']) => useAsked.setState(({ all }) => ({ all: { ...all, [about]: { deed, is, at: serverNow() } } }))
  const answer = work(deed)
  // By now its call has a key.
  note('asking')
  try {
    return await answer
  } finally {
    // Not for somebody who has come in since.
    if (useAsked.getState().all[about]?.deed === deed) note(deed.unanswered.size ? 'unsure' : deed.isDone ? 'done' : 'refused')
  }
}

interface HeldDeed {
  /** Its answer is awaited, perhaps since the sheet was open before. */
  isAsking: boolean
  /** Nobody knows whether it is done. Asked for again it costs nothing more, and the sheet says so. */
  isUnsure: boolean
  /** The server has taken it, while this sheet was open for it. */
  isDone: boolean
  /** Asks for it. The deed goes into the call's `once`. */
  ask: <T>(work: (deed: Deed) => Promise<T>) => Promise<T>
}

/**
 * What a sheet does that can be meant twice, such as a gift: each opening is a deed of its own. Only one without an answer outlives the
 * closing, and a restart: wherever the sheet opens again meanwhile, and for some minutes after none has come, the same tap is still the same
 * deed. `about` names all that makes it another one: the sheet, for whom, which thing, how much.
 */
export function useDeed(open: boolean, about: string): HeldDeed {
  const [held, hold] = useState(() => ({ open, ...begin(about) }))
  if (held.about !== about || (open && !held.open)) hold({ open, ...begin(about) })
  else if (held.open !== open) hold({ ...held, open })
  const { deed } = held
  const asked = useAsked(({ all }) => all[about])
  const is = asked?.deed === deed ? asked.is : null
  return { isAsking: is === 'asking', isUnsure: is === 'unsure', isDone: is === 'done', ask: (work) => ask(about, deed, work) }
}
