import { useEffect, useEffectEvent } from 'react'
import { create } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { activeSanction, type Sanction, useAccountStore, useActiveSanction } from './accountStore'

interface SanctionSheetState {
  /** What the user wanted to do. The sanction's own scope may be `all`. */
  scope: string | null
  sanction: Sanction | null
  open: (scope: string, sanction: Sanction) => void
  close: () => void
}

/** The sheet that explains the sanction is open while both are set. */
export const useSanctionSheet = create<SanctionSheetState>((set) => ({
  scope: null,
  sanction: null,
  open: (scope, sanction) => set({ scope, sanction }),
  close: () => set({ scope: null, sanction: null }),
}))

export function showSanction(scope: string, sanction: Sanction): void {
  haptic('warning')
  useSanctionSheet.getState().open(scope, sanction)
}

/** Call before sending something. True: it is blocked, and the user has been told. */
export function checkSanction(scope: string): boolean {
  const sanction = activeSanction(useAccountStore.getState().sanctions, scope)
  if (sanction) showSanction(scope, sanction)
  return sanction !== null
}

/** Guards a whole screen: closes it with `leave` if a sanction exists when it opens, or arrives later. */
export function useSanctionGuard(scope: string, leave: () => void): Sanction | null {
  const sanction = useActiveSanction(scope)
  const onBlocked = useEffectEvent(() => {
    if (!sanction) return
    showSanction(scope, sanction)
    leave()
  })
  const id = sanction?.id
  useEffect(() => {
    if (id !== undefined) onBlocked()
  }, [id])
  return sanction
}
