import { create } from 'zustand'
import { persisted } from '#/lib/persistedStore'
import { flag, maybe, number, oneOf, orNull, record, shaped, text, whole } from '#/lib/shapes'
import { DAY } from '#/lib/time'
import type { LudoState } from './ludoState'

/** An unfinished game against the built-in opponents, which the user can resume. */
export interface SavedLudoMatch {
  game: LudoState
  /** Captured pawns by seat. */
  kills: readonly number[]
  at: number
  /** The cup for which the game counts. */
  cup?: string | null
  /** Ids of the sample people at the table, by seat number. */
  people?: readonly (number | null)[]
}

interface LudoMatchState {
  saved: SavedLudoMatch | null
  suspend: (saved: SavedLudoMatch) => void
  clear: () => void
}

export const SAVED_MATCH_LIFE_MS = DAY

/** Uses `whole` lists, because dropping an invalid pawn would change the game. */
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
  persisted((set) => ({ saved: null, suspend: (saved) => set({ saved }), clear: () => set({ saved: null }) }), {
    name: 'kv.ludo.match',
    whose: 'user',
    version: 1,
    read: shaped({
      saved: orNull(record({ game, kills: whole(number), at: number, cup: maybe(orNull(text)), people: maybe(whole(orNull(number))) })),
    }),
  }),
)

/** Returns null if the game is older than a day. */
export const freshSavedMatch = (saved: SavedLudoMatch | null, now: number): SavedLudoMatch | null =>
  saved && now - saved.at < SAVED_MATCH_LIFE_MS ? saved : null
