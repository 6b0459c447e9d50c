import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { fields, nullable, string } from '#/lib/schema'

interface LastCall {
  /** The week whose reminder has been shown. */
  said: string | null
  mark: (week: string) => void
}

/** The league's reminder in the last hour of a week, shown once a week. */
export const useLastCallStore = create<LastCall>()(
  persisted((set) => ({ said: null, mark: (said) => set({ said }) }), {
    name: 'kv.lastCall',
    scope: 'user',
    read: fields({ said: nullable(string) }),
  }),
)
