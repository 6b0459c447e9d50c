/** From so many places on, a move is a leap. */
export const RANK_LEAP_PLACES = 5

export type RankMove = { kind: 'new' | 'hold' } | { kind: 'up' | 'down'; places: number; leap: boolean }

/** How somebody has moved since this morning. Null where nothing is known of then; without a rank then, they are new. */
export function rankMove(rank: number, before: number | null | undefined): RankMove | null {
  if (before === undefined) return null
  if (before === null) return { kind: 'new' }
  if (before === rank) return { kind: 'hold' }
  const places = Math.abs(before - rank)
  return { kind: before > rank ? 'up' : 'down', places, leap: places >= RANK_LEAP_PLACES }
}
