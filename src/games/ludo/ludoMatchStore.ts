import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { DAY } from '#/lib/time'
import type { LudoState } from './ludoState'

/** A game against the house that the person has left and may go on with. */
export interface SavedLudoMatch {
  game: LudoState
  /** How many pawns each seat has beaten. */
  kills: readonly number[]
  at: number
  /** The cup for which it is played. */
  cup?: string | null
}

interface LudoMatchState {
  saved: SavedLudoMatch | null
  suspend: (saved: SavedLudoMatch) => void
  clear: () => void
}

export const SAVED_MATCH_LIFE_MS = DAY

export const useLudoMatchStore = create<LudoMatchState>()(
  kept((set) => ({ saved: null, suspend: (saved) => set({ saved }), clear: () => set({ saved: null }) }), {
    name: 'kv.ludo.match',
    version: 1,
  }),
)

/** Null once it is a day old. */
export const freshSavedMatch = (saved: SavedLudoMatch | null, now: number): SavedLudoMatch | null =>
  saved && now - saved.at < SAVED_MATCH_LIFE_MS ? saved : null
