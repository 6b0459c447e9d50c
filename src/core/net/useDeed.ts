import { useState } from 'react'
import { ownMemory } from '#/lib/keptStore'
import { MINUTE } from '#/lib/time'
import { type Deed, newDeed } from './apiClient'
import { elapsedSince } from './serverClock'

/** Who opens the sheet again after that means another deed. */
const SAME_DEED_MS = 10 * MINUTE

const asked = ownMemory(() => new Map<string, Deed>())

function begin(about: string) {
  const known = asked().get(about)
  const isUnsure = !!known && [...known.unanswered.values()].some(({ at }) => elapsedSince(at) < SAME_DEED_MS)
  return { about, deed: isUnsure ? known : newDeed(), isUnsure }
}

interface HeldDeed {
  /** Nobody knows whether it is done. Asked for again it costs nothing more, and the sheet says so. */
  isUnsure: boolean
  /** Asks for it. The deed goes into the call's `once`. */
  ask: <T>(work: (deed: Deed) => Promise<T>) => Promise<T>
}

/**
 * What a sheet does that can be meant twice, such as a gift: each opening is a deed of its own. Only one that has found no answer outlives the
 * closing: for some minutes the same tap is still the same deed, wherever the sheet opens again. `about` names all that makes it another one:
 * the sheet, for whom, which thing, how much.
 */
export function useDeed(open: boolean, about: string): HeldDeed {
  const [held, hold] = useState(() => ({ open, ...begin(about) }))
  if (held.about !== about || (open && !held.open)) hold({ open, ...begin(about) })
  else if (held.open !== open) hold({ ...held, open })
  const { deed, isUnsure } = held
  return {
    isUnsure,
    ask: async (work) => {
      asked().set(about, deed)
      const outcome = await work(deed)
      // Another one may be on screen by now.
      hold((now) => (now.deed === deed ? { ...now, isUnsure: deed.unanswered.size > 0 } : now))
      return outcome
    },
  }
}
