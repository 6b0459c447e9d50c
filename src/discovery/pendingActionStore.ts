import { create } from 'zustand'
import { persisted } from '#/lib/persistedStore'
import { anything, mapped, number, orNull, record, shaped, text } from '#/lib/shapes'

type DeckAction = { personId: number } & Record<string, unknown>

interface PendingActionState {
  action: DeckAction | null
  route: string | null
  /** Stores an action, unless there is one already. */
  hold: (action: DeckAction) => boolean
  park: (route: string) => void
  takeAction: () => DeckAction | null
  takeRoute: () => string | null
  clear: () => void
}

/** What a guest wanted to do, stored until they have signed in. */
export const usePendingActionStore = create<PendingActionState>()(
  persisted(
    (set, get) => ({
      action: null,
      route: null,
      hold: (action) => {
        if (get().action) return false
        set({ action })
        return true
      },
      park: (route) => set({ route }),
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
      clear: () => set({ action: null, route: null }),
    }),
    {
      name: 'kv.pending',
      read: shaped({
        action: orNull((value) => ({ ...mapped(anything)(value), ...record({ personId: number })(value) })),
        route: orNull(text),
      }),
    },
  ),
)
