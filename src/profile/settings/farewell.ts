import { create } from 'zustand'

export type FarewellKind = 'signOut' | 'guestOut' | 'forget' | 'delete'

/** In ms: the total duration, and when the photo begins to move away. */
export const FAREWELL_TIMES: Record<FarewellKind, { lasts: number; beat: number }> = {
  signOut: { lasts: 2800, beat: 780 },
  guestOut: { lasts: 2800, beat: 780 },
  forget: { lasts: 2900, beat: 780 },
  delete: { lasts: 2600, beat: 700 },
}
/** The next step begins this many ms before the end. */
export const FAREWELL_LEAD_MS = 280
/** Timeout in ms, in case the component can't be loaded. */
const MAX_MS = 4500

interface Farewell {
  kind: FarewellKind
  id: number
  /** Resolves the promise of `playFarewell`. */
  release: () => void
}

export const useFarewell = create<{ shown: Farewell | null }>()(() => ({ shown: null }))

let last = 0

/**
 * Shows a goodbye on the whole screen, and resolves once the user has seen it. It stays until the app restarts, so that the account that
 * was left doesn't show again, however long the rest takes.
 */
export function playFarewell(kind: FarewellKind): Promise<void> {
  return new Promise((release) => {
    useFarewell.getState().shown?.release()
    useFarewell.setState({ shown: { kind, id: ++last, release } })
    setTimeout(release, MAX_MS)
  })
}
