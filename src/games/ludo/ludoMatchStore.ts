import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { flag, maybe, number, oneOf, orNull, record, shaped, text, whole } from '#/lib/shapes'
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

/** With a pawn missing it would be another game. */
const game = record({
  cfg: record({
    pawns: number,
    exitOn: whole(number),
    sixBonus: flag,
    tripleSixBurns: flag,
    captureBonus: oneOf(['extra-roll', 'free-move']),
    homeBonus: flag,
    blocks: flag,
    exactFinish: flag,
  }),
  seats: whole(number),
  turn: number,
  dice: orNull(number),
  sixStreak: number,
  progress: whole(whole(number)),
  ranking: whole(number),
  rng: number,
})

export const useLudoMatchStore = create<LudoMatchState>()(
  kept((set) => ({ saved: null, suspend: (saved) => set({ saved }), clear: () => set({ saved: null }) }), {
    name: 'kv.ludo.match',
    version: 1,
    read: shaped({ saved: orNull(record({ game, kills: whole(number), at: number, cup: maybe(orNull(text)) })) }),
  }),
)

/** Null once it is a day old. */
export const freshSavedMatch = (saved: SavedLudoMatch | null, now: number): SavedLudoMatch | null =>
  saved && now - saved.at < SAVED_MATCH_LIFE_MS ? saved : null
