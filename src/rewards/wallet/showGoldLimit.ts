import { create } from 'zustand'

/** Features that need gold membership. */
type GoldSource = 'media' | 'skin' | 'privacy' | 'passed' | 'adRest' | 'nearby' | 'players'

export const useGoldLimit = create<{ source: GoldSource; open: boolean }>()(() => ({ source: 'media', open: false }))

/** Explains that this feature needs gold membership, and what else that includes. */
export const showGoldLimit = (source: GoldSource): void => useGoldLimit.setState({ source, open: true })
export const hideGoldLimit = (): void => useGoldLimit.setState({ open: false })
