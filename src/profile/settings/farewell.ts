import { create } from 'zustand'

export type FarewellKind = 'signOut' | 'guestOut' | 'forget' | 'delete'

/** In ms: how long each lasts, and when the face begins to leave. */
export const FAREWELL_TIMES: Record<FarewellKind, { lasts: number; beat: number }> = {
  signOut: { lasts: 2800, beat: 780 },
  guestOut: { lasts: 2800, beat: 780 },
  forget: { lasts: 2900, beat: 780 },
  delete: { lasts: 2600, beat: 700 },
}
export const FAREWELL_FADE_MS = 280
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

/** Says goodbye over the whole screen. Resolves while that is still to be seen, so that what follows happens behind it. */
export function playFarewell(kind: FarewellKind): Promise<void> {
  return new Promise((release) => {
    useFarewell.getState().shown?.release()
    useFarewell.setState({ shown: { kind, id: ++last, release } })
    setTimeout(release, LONGEST_MS)
  })
}

export function endFarewell(id: number): void {
  const { shown } = useFarewell.getState()
  if (shown?.id !== id) return
  shown.release()
  useFarewell.setState({ shown: null })
}
