import { create } from 'zustand'

export type FarewellKind = 'signOut' | 'guestOut' | 'forget' | 'delete'

/** In ms: how long each lasts, and when the face begins to leave. */
export const FAREWELL_TIMES: Record<FarewellKind, { lasts: number; beat: number }> = {
  signOut: { lasts: 2800, beat: 780 },
  guestOut: { lasts: 2800, beat: 780 },
  forget: { lasts: 2900, beat: 780 },
  delete: { lasts: 2600, beat: 700 },
}
/** So long before its end, what follows begins. */
export const FAREWELL_LEAD_MS = 280
/** Should its code not arrive, nobody waits longer than that. */
const LONGEST_MS = 4500

interface Farewell {
  kind: FarewellKind
  id: number
  /** Whoever waits for it goes on. */
  release: () => void
}

export const useFarewell = create<{ shown: Farewell | null }>()(() => ({ shown: null }))

let last = 0

/**
 * Says goodbye over the whole screen, and resolves once that was seen. It stays until the app starts anew: nobody sees an account again that
 * they have just left, however long the rest takes.
 */
export function playFarewell(kind: FarewellKind): Promise<void> {
  return new Promise((release) => {
    useFarewell.getState().shown?.release()
    useFarewell.setState({ shown: { kind, id: ++last, release } })
    setTimeout(release, LONGEST_MS)
  })
}
