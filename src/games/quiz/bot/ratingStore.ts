import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { clamp } from '#/lib/clamp'
import { fields, number, record } from '#/lib/schema'

const AT_FIRST = 0.5
const RATE = 0.25
const KNOWN_AFTER = 5

const clampShare = (value: number) => clamp(value, 0, 1)

interface RatingState {
  /** How well the user plays each game, from 0 to 1. */
  rating: Record<string, number>
  played: Record<string, number>
  record: (game: string, score: number) => void
}

/** Used to find a suitable opponent without a server. */
export const useRatingStore = create<RatingState>()(
  persisted(
    (set) => ({
      rating: {},
      played: {},
      record: (game, score) =>
        set(({ rating, played }) => {
          const before = rating[game] ?? AT_FIRST
          return {
            rating: { ...rating, [game]: clampShare(before + RATE * (clampShare(score) - before)) },
            played: { ...played, [game]: (played[game] ?? 0) + 1 },
          }
        }),
    }),
    { name: 'kv.rating', scope: 'user', version: 1, read: fields({ rating: record(number), played: record(number) }) },
  ),
)

export const ratingOf = (game: string): number => useRatingStore.getState().rating[game] ?? AT_FIRST

/** How far an opponent may be from the user's rating, which isn't reliable after only a few games. */
export const ratingSpread = (game: string): number => ((useRatingStore.getState().played[game] ?? 0) >= KNOWN_AFTER ? 0.12 : 0.35)
