import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { boolean, fields, nullable, number, object, oneOf, optional, strictArray, string } from '#/lib/schema'
import { DAY } from '#/lib/time'
import type { LudoState } from '../rules/ludoState'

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

/** Uses `strictArray` lists, because dropping an invalid pawn would change the game. */
const game = object({
  cfg: object({
    pawns: number,
    exitOn: strictArray(number),
    sixBonus: boolean,
    tripleSixBurns: boolean,
    captureBonus: oneOf(['extra-roll', 'free-move']),
    homeBonus: boolean,
    blocks: boolean,
    exactFinish: boolean,
  }),
  seats: strictArray(number),
  turn: number,
  dice: nullable(number),
  sixStreak: number,
  progress: strictArray(strictArray(number)),
  ranking: strictArray(number),
  rng: number,
})

export const useLudoMatchStore = create<LudoMatchState>()(
  persisted((set) => ({ saved: null, suspend: (saved) => set({ saved }), clear: () => set({ saved: null }) }), {
    name: 'kv.ludo.match',
    scope: 'user',
    version: 1,
    read: fields({
      saved: nullable(
        object({
          game,
          kills: strictArray(number),
          at: number,
          cup: optional(nullable(string)),
          people: optional(strictArray(nullable(number))),
        }),
      ),
    }),
  }),
)

/** Returns null if the game is older than a day. */
export const freshSavedMatch = (saved: SavedLudoMatch | null, now: number): SavedLudoMatch | null =>
  saved && now - saved.at < SAVED_MATCH_LIFE_MS ? saved : null
