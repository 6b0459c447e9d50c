import { create } from 'zustand'

/** The key of the open bubble. Only one may be open. */
export const useRailSayStore = create<{ holder: string | null }>(() => ({ holder: null }))

export function holdRail(key: string): boolean {
  if (useRailSayStore.getState().holder !== null) return false
  useRailSayStore.setState({ holder: key })
  return true
}

export function releaseRail(key: string): void {
  if (useRailSayStore.getState().holder === key) useRailSayStore.setState({ holder: null })
}

/** Bubbles that were shown in this run. Each one shows at its start and again near its end. */
export const saidOnRail = new Set<string>()
