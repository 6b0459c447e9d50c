import { create } from 'zustand'

/** Where somebody without gold has met its border. */
type GoldSource = 'media' | 'skin' | 'privacy' | 'passed' | 'adRest' | 'nearby' | 'players'

export const useGoldLimit = create<{ source: GoldSource; open: boolean }>()(() => ({ source: 'media', open: false }))

/** Tells that this is for gold members, and what else they have. */
export const showGoldLimit = (source: GoldSource): void => useGoldLimit.setState({ source, open: true })
export const hideGoldLimit = (): void => useGoldLimit.setState({ open: false })
