/** Minimum number of places for a leap. */
export const RANK_LEAP_PLACES = 5

export type RankMove = { kind: 'new' | 'hold' } | { kind: 'up' | 'down'; places: number; leap: boolean }

/** The change of a rank since midnight. Null if the earlier rank is unknown; a user without an earlier rank is new. */
export function rankMove(rank: number, before: number | null | undefined): RankMove | null {
  if (before === undefined) return null
  if (before === null) return { kind: 'new' }
  if (before === rank) return { kind: 'hold' }
  const places = Math.abs(before - rank)
  return { kind: before > rank ? 'up' : 'down', places, leap: places >= RANK_LEAP_PLACES }
}
