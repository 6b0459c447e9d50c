import { useEffect, useEffectEvent } from 'react'
import { create } from 'zustand'
import { activeSanction, type Sanction, useAccountStore, useActiveSanction } from './accountStore'

interface SanctionSheetState {
  /** The scope of the blocked action. The sanction's own scope may be `all`. */
  scope: string | null
  sanction: Sanction | null
  /** `user`: they have just tapped for it, so the sheet opens at once. */
  by: 'user' | 'app'
  open: (scope: string, sanction: Sanction, by?: 'user' | 'app') => void
  close: () => void
}

/** The sheet that explains the sanction is open while both are set. */
export const useSanctionSheet = create<SanctionSheetState>((set) => ({
  scope: null,
  sanction: null,
  by: 'app',
  open: (scope, sanction, by = 'user') =>
    // A sheet that the user has opened by a tap isn't replaced by an automatic one.
    set((now) => (by === 'app' && now.by === 'user' && now.sanction ? now : { scope, sanction, by })),
  close: () => set({ scope: null, sanction: null }),
}))

export const showSanction = (scope: string, sanction: Sanction, by?: 'user' | 'app'): void =>
  useSanctionSheet.getState().open(scope, sanction, by)

/** Call before sending something. True: a sanction blocks it, and a sheet informs the user. */
export function checkSanction(scope: string): boolean {
  const sanction = activeSanction(useAccountStore.getState().sanctions, scope)
  if (sanction) showSanction(scope, sanction)
  return sanction !== null
}

/** Guards a whole screen: closes it with `leave` if a sanction exists when it opens, or arrives later. Null as `scope` switches it off. */
export function useSanctionGuard(scope: string | null, leave: () => void): Sanction | null {
  const active = useActiveSanction(scope ?? '')
  const sanction = scope === null ? null : active
  const onBlocked = useEffectEvent(() => {
    if (!sanction || scope === null) return
    showSanction(scope, sanction)
    leave()
  })
  const id = sanction?.id
  useEffect(() => {
    if (id !== undefined) onBlocked()
  }, [id])
  return sanction
}
