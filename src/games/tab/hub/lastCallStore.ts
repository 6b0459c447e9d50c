import { create } from 'zustand'
import { persisted } from '#/lib/persistedStore'
import { orNull, shaped, text } from '#/lib/shapes'

interface LastCall {
  /** The week whose reminder has been shown. */
  said: string | null
  mark: (week: string) => void
}

/** The league's reminder in the last hour of a week, shown once a week. */
export const useLastCallStore = create<LastCall>()(
  persisted((set) => ({ said: null, mark: (said) => set({ said }) }), {
    name: 'kv.lastCall',
    whose: 'user',
    read: shaped({ said: orNull(text) }),
  }),
)
