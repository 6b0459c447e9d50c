import { create } from 'zustand'

/** The one bubble of the rail that may be open, by its key. */
export const useRailSayStore = create<{ holder: string | null }>(() => ({ holder: null }))

export function holdRail(key: string): boolean {
  if (useRailSayStore.getState().holder !== null) return false
  useRailSayStore.setState({ holder: key })
  return true
}

export function releaseRail(key: string): void {
  if (useRailSayStore.getState().holder === key) useRailSayStore.setState({ holder: null })
}

/** Which bubbles have been shown in this run: each when its time begins and once more when it ends. */
export const saidOnRail = new Set<string>()
