import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { fields, nullable, number, object, record, string, unknown } from '#/lib/schema'

type DeckAction = { personId: number } & Record<string, unknown>

interface PendingActionState {
  action: DeckAction | null
  route: string | null
  /** The user hadn't signed in or finished the first steps when the link was opened, so it is also for the next one who signs in. */
  isForNext: boolean
  park: (route: string, isForNext?: boolean) => void
  takeAction: () => DeckAction | null
  takeRoute: () => string | null
}

/** A guest's unfinished action or route, stored until they have signed in. */
export const usePendingActionStore = create<PendingActionState>()(
  persisted(
    (set, get) => ({
      action: null,
      route: null,
      isForNext: false,
      park: (route, isForNext = false) => set({ route, isForNext }),
      takeAction: () => {
        const { action } = get()
        set({ action: null })
        return action
      },
      takeRoute: () => {
        const { route } = get()
        set({ route: null })
        return route
      },
    }),
    {
      name: 'kv.pending',
      scope: 'user',
      handOver: ({ route, isForNext }) => isForNext && { route },
      read: fields({
        action: nullable((value) => ({ ...record(unknown)(value), ...object({ personId: number })(value) })),
        route: nullable(string),
      }),
    },
  ),
)
