import { create } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { useWalletStore } from '#/rewards/walletStore'
import { isRunning } from './boostTime'

interface BoostLiveState {
  open: boolean
  show: () => void
  hide: () => void
}

/** Opens the sheet of the running boost from anywhere. */
export const useBoostLiveStore = create<BoostLiveState>((set) => ({
  open: false,
  show: () => set({ open: true }),
  hide: () => set({ open: false }),
}))

/** Handles a tap on a star: opens the user's boost if one is running. */
export function openBoost(): void {
  haptic('medium')
  if (isRunning(useWalletStore.getState().boostUntil)) useBoostLiveStore.getState().show()
}
